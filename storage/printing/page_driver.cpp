// The screen on a printer's page, with the instrument's settings below it or on the next one.

#include "storage/printing/page_driver.h"

#include "runtime/clocks.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/secure_store.h"
#include "runtime/version_info.h"
#include "storage/printing/page.h"
#include "storage/screen_image.h"

namespace orvista {
namespace {

// Write draws from what Prepare and TakeSettings have left in the members, so it comes last.
class cPageDriver final : public cPrintDvr {
public:
    explicit cPageDriver(const tPrintRequest& request)
        : mPalette(request.palette),
          mOnWhite(request.invertGrat),
          mFormFeed(request.formFeed),
          mLandscape(request.landscape),
          mMayWait(request.mayWait) {}

    bool Prepare() override {
        using enum eMessage;  // of jobs and printers, not of what is on the screen
        for (const eMessage told : {printed, printFailed, configuringPrinter, printerReady, printerSetupRuns})
            hooks::clearMessage(MessageType::line, told);
        const tImageChoice choice{
            .format = eImageFormat::bitmap24, .palette = mPalette, .onWhite = mOnWhite, .mayWait = mMayWait};
        if (CaptureScreen(mPicture, choice)) return true;
        SetLastFileError(eFileError::noImage);
        return false;
    }

    bool TakeSettings(const std::string& settings) override {
        // The header makes this non-empty even for empty settings. If it is never called, Write
        // prints the picture alone.
        mSettings = PageHeader() + settings;
        return true;
    }

    bool Write(cPrintIo& port) override {
        if (!port.Open()) return false;
        // The page kind is asked for after Open, because a port such as cPrinterPort knows its
        // printer only from then on.
        cPage page(port.PageKind(), mLandscape);
        bool isPrinted = page.PrintPicture(mPicture);
        if (!mSettings.empty()) {
            // The result doesn't matter: false means that the sheet is still empty and the
            // settings can go there.
            if (mFormFeed) page.NewPage();
            // PrintText stands before the &&, so that the settings are printed even when the
            // picture has failed.
            isPrinted = page.PrintText(mSettings) && isPrinted;
        }
        const std::string document = page.Finish();
        // The port gets the document in one piece, and nothing at all if any part of it failed.
        return isPrinted && !document.empty() && port.Write(document);
    }

private:
    static std::string PageHeader() {
        return "Vantrel " + GetModelNumber() + "   System " + GetSoftwareVersion() + "     " +
               FormatDateTime("%a %b %d %X %Y", ReadClock()) + "\n\n";
    }

    // Copies, so the request needn't outlive the driver.
    const ePalette mPalette;
    const bool mOnWhite, mFormFeed, mLandscape, mMayWait;
    cBitmap mPicture;
    std::string mSettings;
};

}  // namespace

std::unique_ptr<cPrintDvr> MakePageDriver(const tPrintRequest& request) {
    return std::make_unique<cPageDriver>(request);
}

}  // namespace orvista
