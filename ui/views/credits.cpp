/*
 * Plays a short show in which single letters start at random places, fly to their lines, wait and
 * fall away. ShowCredits sets the first phase and starts a timer, which posts Step to the local
 * thread at 40 ms. Step moves the letters with Gather or Fall, as the phase demands, and draws the
 * stage. TakeInput turns a key press into the fall, or into End when they fall already. Phase,
 * letters and frame count are shared in show under the lock of all drawing, and the view's rule
 * reads the phase, so setting it to none also takes the stage's reason to be shown.
 */
#include "ui/views/credits.h"

#include <algorithm>
#include <cstdlib>
#include <random>
#include <string_view>
#include <vector>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/timer.h"
#include "ui/input/dispatcher.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr std::string_view lines[] = {
    "REGISTERS", "RUNTIME",      "CONTROLS",    "HARDWARE", "ANALYSIS", "SETTINGS",
    "BOARD",     "APPLICATIONS", "CALIBRATION", "STORAGE",  "UI & WEB", "REMOTE",
};

// Motion along one direction, so that x and y run through the same code. FlyHome needs target;
// Fall uses place and speed alone.
struct tAxis {
    int place = 0, speed = 0, push = 0, target = 0;

    // Faster and faster towards the target, slower as time goes by.
    void FlyHome(int fastest) {
        const int way = target - place;
        // Past the target the push would still point away from it. Dropping it to 0 lets the
        // letter turn round at once instead of first working off what it gathered.
        if (push * way < 0) push = 0;
        push += (way > 0) - (way < 0);
        // The push grows by 1 a step, so the speed grows ever quicker: from rest at 0 with the
        // target at 100, the speed is 1, 3, 6 and the place 1, 4, 10, until fastest caps it.
        speed = std::clamp(speed + push, -fastest, fastest);
        place += speed;
    }
    void Bounce(int last) {
        if (place >= 0 && place <= last) return;
        place = std::clamp(place, 0, last);
        speed = -speed;
    }
};

struct tLetter {
    char character;
    tAxis x, y;
    bool moves = true;
    int life = 0;
};

enum class ePhase : std::uint8_t { none, gathers, waits, falls };

// Changed on tLocal, with the lock of all drawing.
struct tShow {
    ePhase phase = ePhase::none;
    int frame = 0;
    std::vector<tLetter> letters{};
    std::mt19937 random{std::random_device{}()};

    // Yields 0 to count - 1. The count has to be at least 1, or the range would be empty.
    int Random(int count) { return std::uniform_int_distribution(0, count - 1)(random); }
};
tShow show;

// Adds one letter for each character that isn't a space. Only the target is in line; place and
// speed are random, the speed from -11 to 12. A space still moves x on, so "UI & WEB" keeps its
// gaps.
void PlaceLine(std::string_view text, int middle, int bottom, int height) {
    int x = middle - GetTextWidth(boldFont, text) / 2;
    for (const char character : text) {
        const int width = GetCharWidth(character, boldFont);
        if (character != ' ') {
            show.letters.push_back(
                {.character = character,
                 .x = {.place = show.Random(kScreenWidth - width), .speed = show.Random(24) - 11, .target = x},
                 .y = {.place = height + show.Random(kScreenHeight - height),
                       .speed = show.Random(24) - 11,
                       .target = bottom}});
        }
        x += width;
    }
}

void PlaceLetters() {
    constexpr int rows = (std::size(lines) + 1) / 2, middleOfColumn[] = {200, 599};
    const int height = GetFontHeight(boldFont) + 8, first = kScreenHeight / 2 - height * rows / 2;
    show.letters.clear();
    for (int n = 0; n < int(std::size(lines)); ++n)
        PlaceLine(lines[n], middleOfColumn[n / rows], first + n % rows * height, height);
}

// Moves the letters that aren't home yet and returns false once a call finds none left to move.
bool Gather() {
    constexpr int fast = 18, near = 9;
    bool anyMoves = false;
    for (tLetter& letter : show.letters) {
        if (!letter.moves) continue;
        anyMoves = true;
        // The limit sinks from 18 to 1 by frame 136, about five and a half seconds, so letters
        // that keep overshooting settle in the end.
        const int fastest = std::max(fast - show.frame / 8, 1);
        letter.x.FlyHome(fastest), letter.x.Bounce(kScreenWidth - 1);
        letter.y.FlyHome(fastest), letter.y.Bounce(kScreenHeight - 1);
        // The window of 9 to each side is 19 places wide, so even a step of 18 can't jump across
        // it. Both directions have to be inside at the same time; then the letter snaps to its
        // exact place.
        const auto isHome = [](const tAxis& axis) { return std::abs(axis.target - axis.place) <= near; };
        if (!isHome(letter.x) || !isHome(letter.y)) continue;
        letter.x.place = letter.x.target, letter.y.place = letter.y.target;
        letter.moves = false;
    }
    return anyMoves;
}

// Works from gathers as well as from waits, so a key needn't wait until the letters are home. The
// lives of 40 to 167 frames make them vanish one by one, the last within about seven seconds.
void BeginToFall() {
    for (tLetter& letter : show.letters) {
        letter.x.speed = show.Random(61) - 30;
        letter.y.speed = show.Random(61) - 30;
        letter.life = show.Random(128) + 40;
    }
    show.phase = ePhase::falls;
}

bool Fall() {
    std::erase_if(show.letters, [](tLetter& letter) { return --letter.life <= 0; });
    for (tLetter& letter : show.letters) {
        letter.x.place += letter.x.speed, letter.x.Bounce(kScreenWidth - 1);
        // The growing speed is the gravity. There is no stop at the top: a letter may leave the
        // screen there and come back.
        letter.y.place += ++letter.y.speed;
        if (letter.y.place < kScreenHeight) continue;
        letter.y.place = kScreenHeight - 1;
        // Each bounce keeps three quarters of the speed: 20 downwards becomes 15 upwards.
        letter.y.speed = -letter.y.speed * 3 / 4;
    }
    return !show.letters.empty();
}

void Draw(View& view) {
    FillRect(view.area, colour::background, kDrawingPlane);
    for (const tLetter& letter : show.letters)
        DrawChar(letter.character, ink::value, colour::none, letter.x.place, letter.y.place, boldFont, kDrawingPlane);
    // The box stands on softkey 0, but TakeInput accepts the press of other keys too.
    if (show.phase != ePhase::waits) return;
    const Rect ok = layout::Softkey(0);
    DrawFramedBox(ok, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::background}, kDrawingPlane, 2);
    DrawCentred("OK", ok, ink::text);
}

const cRule isPlaying = rules::When([] { return show.phase != ePhase::none; }, {});
View stage{.area = kScreen, .layer = eLayer::saver, .rule = &isPlaying, .draw = Draw};
const cViewList views{&stage};

void Step();
// The timer's own callback touches nothing in show; it only posts Step, which takes the drawing
// lock itself.
Os::cTimer timer("sCredits", 40ms, [] { PostLocalCall(Step, {.skipLock = true, .resolve = false}); });

// Needs the drawing lock held by the caller. A Step posted before the timer stops may still come;
// with phase none it only counts a frame and draws.
void End() {
    show.phase = ePhase::none;
    TakeAllInput({});
    SmUpdateView(stage);
    timer.Stop();
}

void Step() {
    const std::scoped_lock lock(ScreenMgrLock());
    ++show.frame;
    if (show.phase == ePhase::gathers && !Gather()) show.phase = ePhase::waits;
    if (show.phase == ePhase::falls && !Fall()) End();
    DrawView(stage);
}

void TakeInput(const FpInputMsg& message) {
    if (message.type != eFpMsg::keyPress && message.type != eFpMsg::character) return;
    const std::scoped_lock lock(ScreenMgrLock());
    if (show.phase == ePhase::falls) return End();
    BeginToFall();
}

}  // namespace

// May be called while a show runs: the letters are built anew, with moves set again, and the
// frames count from 0, which brings back the full speed.
void ShowCredits() {
    const std::scoped_lock lock(ScreenMgrLock());
    show.frame = 0;
    show.phase = ePhase::gathers;
    PlaceLetters();
    TakeAllInput(TakeInput);
    timer.Start();
    DrawView(stage);
}

}  // namespace orvista
