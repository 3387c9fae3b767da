// Where and how the screen is printed.
#include "storage/requests/print_request.h"

#include "runtime/hooks/hooks.h"
#include "settings/system/system_controls.h"
#include "storage/printing/page_driver.h"
#include "storage/printing/printers.h"
#include "storage/requests/request_attributes.h"
#include "storage/spooler.h"

namespace orvista::ctrl {

namespace {

// One in the network is set up some time after its address is known.
bool IsExpected(ePrintDriverId id) {
    const int number = int(id) - int(ePrintDriverId::networkPrinter0);
    return IsPrinterConnected(id) || (number >= 0 && !networkPrintAddress.Requested(number).empty());
}

}  // namespace

void ChooseUsablePrinter() {
    if (IsExpected(printDriver.Requested())) return;
    for (const ePrintDriverId id : {ePrintDriverId::usbPrinter1, ePrintDriverId::usbPrinter0})
        if (IsPrinterConnected(id)) printDriver.Set(id, quiet);
}

namespace {

// A printer on USB must be there; one in the network may be set up later.
void AdjPrintDriver(cCtrl&) {
    using enum ePrintDriverId;
    printDriver.AllowOnly({networkPrinter0, networkPrinter1});
    for (const ePrintDriverId id : {usbPrinter0, usbPrinter1})
        if (IsPrinterConnected(id)) printDriver.Allow(id);
    printDriver.OfferAllowed();
}

void RclPrintDriver(cCtrl&) {
    ChooseUsablePrinter();
}

// The address and the state of the network printer that was chosen are those that are shown.
void EffPrintDriver(cCtrl&) {
    const int number = int(printDriver.Get()) - int(ePrintDriverId::networkPrinter0);
    if (number >= 0 && networkPrintAddrIndex != number) networkPrintAddrIndex.Set(number);
}

void AdjPrintPalette(cCtrl&) {
    printPalette.AllowOnly(PalettesOf(printDriver));
    printPalette.OfferAllowed();
}

// Once what was changed together with it shows on the screen.
void EffPrint(cCtrl&) {
    hooks::postCall([] { SendPrintRequest(eWaitForFile::no); }, {.resolve = true});
}

}  // namespace

// clang-format off
cEnumCtrl<ePrintDriverId> printDriver({
    .group = Group::sys, .index = 17, .name = "printDriver", .label = "Print Driver",
    .initial = ePrintDriverId::usbPrinter0, .mayBeEmpty = true, .attributes = userChoice,
    .dependsOn = {&deviceChange},
    .recall = RclPrintDriver, .adjustLimits = AdjPrintDriver, .onChange = EffPrintDriver,
});
cEnumCtrl<eState> printFactors({
    .group = Group::sys, .index = 21, .name = "printFactors", .label = "Print Factors", .attributes = userChoice,
    .dependsOn = {&printDriver},
});
cEnumCtrl<eDisplayArea> printArea({
    .group = Group::sys, .index = 45, .name = "printArea", .label = "Print Area",
    .allowed = {eDisplayArea::screen}, .attributes = userChoice,
});
cEnumCtrl<ePalette> printPalette({
    .group = Group::sys, .index = 22, .name = "printPalette", .label = "Print Palette",
    .allowed = {ePalette::colour, ePalette::grey}, .mayBeEmpty = true, .attributes = userChoice,
    .dependsOn = {&printDriver},
    .adjustLimits = AdjPrintPalette,
});
cEnumCtrl<eState> printInvertGrat({
    .group = Group::sys, .index = 9, .name = "printInvertGrat", .label = "Print Invert Grat", .initial = eState::on,
    .values = yesNoValues, .attributes = userChoice, .dependsOn = {&printDriver},
});
cEnumCtrl<eState> printFormFeed({
    .group = Group::sys, .index = 23, .name = "printFormFeed", .label = "Print Form Feed", .attributes = userChoice,
    .dependsOn = {&printDriver},
});
cEnumCtrl<eState> printLandscape({
    .group = Group::sys, .index = 47, .name = "printLandscape", .label = "Print Landscape", .attributes = userChoice,
    .dependsOn = {&printDriver},
});
cMntCtrl print({
    .group = Group::sys, .index = 18, .name = "print", .label = "Print",
    .onlyWhenSet = true, .onChange = EffPrint,
});
cMntCtrl printCancel({
    .group = Group::sys, .index = 19, .name = "printCancel", .label = "Cancel Print",
    .onlyWhenSet = true, .onChange = [](cCtrl&) { AbortPrintJob(); },
});
// clang-format on

}  // namespace orvista::ctrl

namespace orvista {

bool SendPrintRequest(eWaitForFile wait, const std::function<void()>& pictureTaken) {
    using namespace ctrl;
    const ePrintDriverId printer = printDriver;
    if (!IsPrinterConnected(printer)) {
        hooks::showMessage({eMessage::noPrinter});
        return false;
    }
    tPrintJob job{
        .request = {.createWriter = MakePageDriver,
                    .palette = printPalette,
                    .invertGrat = printInvertGrat == eState::on,
                    .factors = printFactors == eState::on,
                    .formFeed = printFormFeed == eState::on,
                    .landscape = printLandscape == eState::on},
        .port = MakePrinterPort(printer),
        .messages = {.working = eMessage::printing, .done = eMessage::printed, .failed = eMessage::printFailed}};
    const eJobResult result = wait == eWaitForFile::yes ? RunPrintJob(std::move(job)) : StartPrintJob(std::move(job));
    if (result == eJobResult::busy) hooks::showMessage({eMessage::printerNotReady});
    if (pictureTaken) pictureTaken();
    if (result == eJobResult::done && wait == eWaitForFile::no) hooks::showCancelMenu(true);  // until spoolDone
    return result == eJobResult::done;
}

}  // namespace orvista
