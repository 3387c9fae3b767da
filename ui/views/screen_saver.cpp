// What spares the screen while nobody is at the panel.

#include "ui/views/screen_saver.h"

#include <algorithm>
#include <atomic>
#include <optional>
#include <random>

#include "controls/engine.h"
#include "hardware/screen/bitmap.h"
#include "hardware/screen/logo.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/clocks.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"
#include "runtime/text_utilities.h"
#include "runtime/timer.h"
#include "settings/demo/demo_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/dialogs/dialogs.h"
#include "ui/input/view_feedback.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/managed_views.h"
#include "ui/views/star_field.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using namespace ctrl;

// RestartScreenSaver may write it on any thread while the timer's Look reads it.
std::atomic<std::int64_t> idleSince = 0;
std::atomic<bool> begins = true;   // a saver that comes starts in the middle
std::atomic<bool> isAway = false;  // though it is on: somebody takes a picture of the screen

// --- Pictures

struct tPicture {
    int width = 0, height = 0;
    std::vector<std::uint8_t> pixels;
};

tPicture Logo() {
    return {kLogoWidth, kLogoHeight, LogoPixels()};
}

tPicture FramedLogo() {
    constexpr int frame = 3;
    tPicture picture = Logo();
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            // The distance to the nearest border: rings 0 and 2 get 73, and ring 1 between them
            // gets 75.
            const int edge = std::min({x, y, picture.width - 1 - x, picture.height - 1 - y});
            if (edge < frame) picture.pixels[std::size_t(y * picture.width + x)] = edge == 1 ? 75 : 73;
        }
    }
    return picture;
}

// As large as it can be and still move.
tPicture TextPicture(const std::string& text) {
    constexpr int mostWidth = kScreenWidth * 4 / 5, largest = 5;
    // At least 1 wide, as the scale below divides by it.
    const int width = std::max(GetTextWidth(boldFont, text), 1), height = GetFontHeight(boldFont);
    cBitmap drawn;
    if (!drawn.Create(width, height, 8)) return {};
    drawn.FillRect({0, width - 1, height - 1, 0}, {colour::background, {}});
    drawn.DrawText(text, 0, height - 1, boldFont, {colour::channel[0], {}});
    // On a screen 800 wide the limit is 640: a text of 200 pixels is enlarged 3 times to 600 and
    // has 200 left to move in; one of 100 would fit 6 times but stops at 5. A text beyond the
    // limit keeps its own size.
    const int scale = std::clamp(mostWidth / width, 1, largest);
    tPicture picture{width * scale, height * scale, {}};
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) picture.pixels.push_back(drawn.Row(y / scale)[x / scale]);
    return picture;
}

// --- What moves

// A picture that turns back at the edges of the screen.
class cBouncer {
public:
    explicit cBouncer(tPicture picture) : mPicture(std::move(picture)) {
        std::random_device random;
        mStepX = random() % 2 ? -1 : 1;
        mStepY = random() % 2 ? -1 : 1;
        mX = (kScreenWidth - mPicture.width) / 2;
        mY = (kScreenHeight - mPicture.height) / 2;
    }
    void Draw() {
        GuiDvr().DrawImage({mPicture.pixels.data(), mPicture.width, mPicture.height}, mX, mY, kDrawingPlane);
        Move(mX, mStepX, kScreenWidth - mPicture.width);
        Move(mY, mStepY, kScreenHeight - mPicture.height);
    }

private:
    // The turn is decided before the step: at 100 of 100 with step 1, the step becomes -1 and the
    // place 99. For a picture larger than the screen `last` is negative; an upper bound of 0 then
    // keeps the clamp valid and the picture at 0.
    static void Move(int& place, int& step, int last) {
        if (place + step < 0 || place + step > last) step = -step;
        place = std::clamp(place + step, 0, std::max(last, 0));
    }

    tPicture mPicture;
    int mX, mY, mStepX, mStepY;
};

// A text of spaces alone counts as empty and gives way to the setting's initial one.
std::string SaverText() {
    std::string text = screenSaverText;
    TrimChar(text, eTrimSide::both, ' ');
    return text.empty() ? screenSaverText.Initial() : text;
}

// Of the store's demonstration: the name comes from the left, then what to do, then an arrow falls to the output that
// has the signal. One frame after another, over and over.
class cDemoTitle {
public:
    void Draw() {
        constexpr int slide = 12, arrowFrames = 12, pause = 40;
        // A round has 64 frames, about 13 seconds at 200 ms each. The name slides until frame 12,
        // the arrow falls until 24, and then everything stands until 63.
        mFrame = (mFrame + 1) % (slide + arrowFrames + pause);
        const std::vector<std::uint8_t> logo = LogoPixels();
        const int home = (kScreenWidth - kLogoWidth) / 2, x = home * std::min(mFrame, slide) / slide;
        GuiDvr().DrawImage({logo.data(), kLogoWidth, kLogoHeight}, x, 120, kDrawingPlane);
        if (mFrame < slide) return;
        DrawBox({200, 599, 260, 216}, MenuText("Press any key to try this instrument."));
        if (PlatformProfile().waveGenerator) DrawOutput(std::min(mFrame - slide, arrowFrames), arrowFrames);
    }

private:
    static void DrawBox(const Rect& box, const std::string& text) {
        DrawFramedBox(box, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::background}, kDrawingPlane, 2);
        DrawCentred(text, box, ink::text, boldFont);
    }
    // It is below the screen's left side.
    static void DrawOutput(int frame, int frames) {
        constexpr int middle = 129, top = 300, bottom = 476, length = 30;
        // The tip goes from 330 to 476: at frame 6 of 12 it is at 330 + 146 * 6 / 12 = 403. Shaft
        // and head are measured upwards from it.
        const int tip = top + length + (bottom - top - length) * frame / frames;
        FillRect({middle - 4, middle + 4, tip - 14, tip - length}, colour::channel[0], kDrawingPlane);
        for (int row = 0; row < 14; ++row)
            FillRect({middle - 13 + row, middle + 13 - row, tip - 13 + row, tip - 13 + row}, colour::channel[0],
                     kDrawingPlane);
        if (frame == frames) DrawBox({40, 218, 440, 412}, MenuText("Wave Gen output"));
    }

    int mFrame = 0;
};

void DrawSaver(View& view) {
    // These outlive the call, since each call draws just one step of the movement. They have no
    // lock of their own: the view manager draws with its lock held.
    static std::optional<cBouncer> bouncer;
    static std::optional<cStarField> stars;
    static cDemoTitle title;
    static eScreenSaverSelection shown{};
    const eScreenSaverSelection selected = screenSaverSelect;
    if (begins.exchange(false) || std::exchange(shown, selected) != selected)
        bouncer.reset(), stars.reset(), title = {};
    // The manager has cleaned this layer's area to transparent, so it is this fill that hides what
    // lies behind the saver.
    FillRect(view.area, colour::background, kDrawingPlane);
    if (selected == eScreenSaverSelection::storeDemo) return title.Draw();
    const std::string text = SaverText();
    if (selected == eScreenSaverSelection::userText && StrCaseCmp(text, "TREK") == 0) {
        if (!stars) stars.emplace();
        stars->Step();
        return stars->Draw();
    }
    // Built once and kept until the reset above, so that place and direction last from frame to
    // frame.
    if (!bouncer) {
        bouncer.emplace(selected == eScreenSaverSelection::userText  ? TextPicture(text)
                        : selected == eScreenSaverSelection::plexara ? FramedLogo()
                                                                     : Logo());
    }
    bouncer->Draw();
}

// `isAway` is no setting, so changing it marks no view; HideScreenSaver therefore draws the saver
// itself.
const cRule isShown =
    rules::When([] { return screenSaverState == ScreenSaverState::shown && !isAway; }, {&screenSaverState});
View saver{.area = kScreen,
           .layer = eLayer::saver,
           .rule = &isShown,
           .draw = DrawSaver,
           .manage = {.mode = eViewMode::periodic, .period = 200ms}};
const cViewList views{&saver};

// --- Its time

void BeginTime() {
    idleSince = GetTimeMs();
    begins = true;
}

// After half of the time it waits, after the other half it comes. Who has a question open, or has locked the panel,
// isn't away.
void Advance(ScreenSaverState wanted) {
    // Look has only seen the time; panel and dialogs are asked here, in the posted call. If one is
    // busy, the time starts again and a saver that was waiting goes back to off.
    const bool isBusy = isFpLockShown() || GetActiveDialog() != eDialog::none;
    if (isBusy) BeginTime();
    screenSaverState.Set(isBusy ? ScreenSaverState::off : wanted, quiet);
}

void Look() {
    if (screenSaverSelect == eScreenSaverSelection::off) return;
    // With a timeout of 10, half is 300,000 ms: the saver waits after 5 minutes and is shown after
    // 10.
    const std::int64_t idle = GetTimeMs() - idleSince, half = std::int64_t{screenSaverTimeout} * 30'000;
    const ScreenSaverState wanted = idle >= 2 * half ? ScreenSaverState::shown
                                    : idle >= half   ? ScreenSaverState::waiting
                                                     : ScreenSaverState::off;
    // Only steps forward are taken here, which needs the order off, waiting, shown in the
    // enumeration. The way back is through Advance or SwitchOff.
    if (wanted > screenSaverState) PostLocalCall([wanted] { Advance(wanted); }, {.skipLock = true});
}

void SwitchOff() {
    PostCtrlMsg(screenSaverState, double(ScreenSaverState::off), {.skipLock = true});
}

Os::cTimer timer("sScreenSaver", 1s, Look);

const cServiceEntry service({.place = eService::userInterface,
                             .name = "screen saver",
                             .start =
                                 [](std::string&) {
                                     // Before the timer starts: from the initial 0, Look would
                                     // take the clock's whole value for idle time.
                                     BeginTime();
                                     isAway = false;
                                     Views().endScreenSaver = BeginTime;
                                     timer.Start();
                                     return true;
                                 },
                             .stop = [] { timer.End(); }});

}  // namespace

void RestartScreenSaver() {
    // The time comes first, so that a Look that runs before the posted message is handled finds
    // hardly any idle time. While the saver is off, input posts nothing.
    BeginTime();
    if (screenSaverState != ScreenSaverState::off) SwitchOff();
}

void HideScreenSaver() {
    if (screenSaverState != ScreenSaverState::shown) return;
    // The posted off state takes effect later, so the view's rule is made false at once and
    // DrawView can remove the saver before this returns.
    isAway = true;
    DrawView(saver);
    RestartScreenSaver();
    // Posted after the off message. If `isAway` were cleared right here, the next drawing could
    // bring the saver back while the setting still says shown.
    PostLocalCall([] { isAway = false; }, {.skipLock = true, .resolve = false});
}

}  // namespace orvista
