// What the display driver shows until the user interface takes over the screen.

#include <array>

#include "hardware/screen/display_driver.h"
#include "hardware/screen/logo.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"

namespace orvista {
namespace {

constexpr int kPlane = 3;
constexpr int kFont = 0;
constexpr Rect kNoticeBand{0, kScreenWidth - 1, 477, 460};
constexpr Rect kMessageBand{0, kScreenWidth - 1, 383, 366};
constexpr const char* kNotice = "All signals come from a simulated instrument board.";
constexpr const char* kUpdating = "Finishing update. Please wait.";

std::uint8_t ColourOf(char letter) {
    constexpr std::uint8_t kGreys[] = {54, 61, 7, 73, 75, colour::text};
    if (letter >= 'a' && letter <= 'f') return kGreys[letter - 'a'];
    if (letter == 'y') return colour::autostore;
    if (letter == 'Y') return colour::channel[0];
    return letter == 'g' ? 64 : colour::background;
}

void DrawLogo() {
    std::array<std::uint8_t, kLogoWidth * kLogoHeight> pixels;
    for (std::size_t i = 0; i < pixels.size(); i++) pixels[i] = ColourOf(kLogo[i]);
    Rect place;
    centerRect(kLogoWidth, kLogoHeight, kScreen, place);
    GuiDvr().DrawImage({pixels.data(), kLogoWidth, kLogoHeight}, place.left, place.top, kPlane);
}

}  // namespace

void cHoskarDispDvr::ShowSplashScreen() {
    cGuiDvr& gui = GuiDvr();
    gui.SetRgbConfigBit0(true);
    gui.FillPlane(kPlane, colour::background);
    gui.FillPlane(2, colour::background);
    DrawLogo();
    drawTextInRect(kNotice, kNoticeBand, {}, 73, colour::none, kFont, kPlane);
    {
        const tGuard guard(mLock);
        mSplashShown = true;
    }
    ShowUpdateMessage(true);
}

void cHoskarDispDvr::ShowUpdateMessage(bool keepText) {
    std::string message;
    {
        const tGuard guard(mLock);
        if (!keepText) mMessage = kUpdating;
        if (!mSplashShown) return;
        message = mMessage;
    }
    fillRect(kMessageBand, colour::background, kPlane);
    drawTextInRect(message, kMessageBand, {}, colour::text, colour::none, kFont, kPlane);
}

void cHoskarDispDvr::EndSplashScreen() {
    const tGuard guard(mLock);
    mSplashShown = false;
}

}  // namespace orvista
