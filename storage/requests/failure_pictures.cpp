// What a mask test and its sequences save and print.
#include "applications/mask_test/failure_pictures.h"

#include "runtime/services.h"
#include "settings/system/system_controls.h"
#include "storage/printing/printers.h"
#include "storage/requests/print_request.h"
#include "storage/requests/save_and_recall.h"

namespace orvista {
namespace {

class cSavedFailures final : public cFailurePictures {
public:
    bool CanSave() override { return CanSavePicture(); }
    bool CanPrint() override { return IsPrinterConnected(ctrl::printDriver); }
    bool IsBusy() override { return IsSpoolerBusy(); }
    void Save() override { SavePicture(); }
    void Print() override { SendPrintRequest(eWaitForFile::no); }
    eSaveFormatId LogFormat() override { return FormatOfLog(); }
    void Log(eSaveFormatId format) override { SaveNewFile(format); }
};

const cServiceEntry service({
    .place = eService::spooler,
    .name = "failure pictures",
    .start =
        [](std::string&) {
            static cSavedFailures pictures;
            Install<cFailurePictures>(&pictures);
            return true;
        },
    .stop = [] { Install<cFailurePictures>(nullptr); },
});

}  // namespace
}  // namespace orvista
