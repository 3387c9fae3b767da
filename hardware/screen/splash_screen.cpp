// What the display driver shows until the user interface takes over the screen.

#include <vector>

#include "hardware/screen/bitmap.h"
#include "hardware/screen/display_driver.h"
#include "hardware/screen/logo.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/start_picture_file.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/file_system.h"
#include "runtime/secure_store.h"

namespace orvista {
namespace {

constexpr int kPlane = 3;
constexpr int kFont = 0;
constexpr Rect kNoticeBand{0, kScreenWidth - 1, 477, 460};
constexpr Rect kMessageBand{0, kScreenWidth - 1, 383, 366};
constexpr const char* kNotice = "All signals come from a simulated instrument board.";
constexpr const char* kUpdating = "Finishing update. Please wait.";

void DrawInTheMiddle(const tIndexImage& image) {
    Rect place;
    CenterRect(image.width, image.height, kScreen, place);
    GuiDvr().DrawImage(image, place.left, place.top, kPlane);
}

void DrawLogo() {
    const std::vector<std::uint8_t> pixels = LogoPixels();
    DrawInTheMiddle({pixels.data(), kLogoWidth, kLogoHeight});
}

// The user's, where there is one.
bool DrawOwnPicture() {
    constexpr std::size_t largestPicture = 1 << 20;
    if (!FileExists(startPictureFile) || ReadSecureValue("customSplashScreen") == "false") return false;
    const auto file = ReadWholeFile(startPictureFile, largestPicture);
    cBitmap picture;
    if (!file || !picture.Load({reinterpret_cast<const std::uint8_t*>(file->data()), file->size()})) return false;
    if (picture.GetBitsPerPixel() != 8) return false;
    std::vector<std::uint8_t> pixels;
    for (int y = 0; y < picture.Height(); ++y)
        pixels.insert(pixels.end(), picture.Row(y), picture.Row(y) + picture.Width());
    DrawInTheMiddle({pixels.data(), picture.Width(), picture.Height()});
    return true;
}

}  // namespace

void cHoskarDispDvr::ShowSplashScreen() {
    cGuiDvr& gui = GuiDvr();
    gui.SetRgbConfigBit0(true);
    gui.FillPlane(kPlane, colour::background);
    gui.FillPlane(2, colour::background);
    if (!DrawOwnPicture()) DrawLogo();
    DrawTextInRect(kNotice, kNoticeBand, {}, 73, colour::none, kFont, kPlane);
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
    FillRect(kMessageBand, colour::background, kPlane);
    DrawTextInRect(message, kMessageBand, {}, colour::text, colour::none, kFont, kPlane);
}

void cHoskarDispDvr::EndSplashScreen() {
    const tGuard guard(mLock);
    mSplashShown = false;
}

}  // namespace orvista
