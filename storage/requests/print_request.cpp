// Where and how the screen is printed.
#include "runtime/hooks/hooks.h"
#include "settings/system/system_controls.h"
#include "storage/requests/request_attributes.h"
#include "storage/spooler.h"

namespace orvista::ctrl {

namespace {

/// Until there are drivers for printers, none can be connected.
void EffPrint(cCtrl&) {
    hooks::showMessage({eMessage::noPrinter});
}

}  // namespace

// clang-format off
cEnumCtrl<ePrintDriverId> printDriver({
    .group = Group::sys, .index = 17, .name = "printDriver", .label = "Print Driver",
    .initial = ePrintDriverId::usbPrinter0, .mayBeEmpty = true, .attributes = userChoice,
    .dependsOn = {&deviceChange},
});
cEnumCtrl<eState> printFactors({
    .group = Group::sys, .index = 21, .name = "printFactors", .label = "Print Factors", .attributes = userChoice,
    .dependsOn = {&printDriver},
});
cEnumCtrl<eDisplayArea> printArea({
    .group = Group::sys, .index = 45, .name = "printArea", .label = "Print Area", .attributes = userChoice,
});
cEnumCtrl<ePalette> printPalette({
    .group = Group::sys, .index = 22, .name = "printPalette", .label = "Print Palette",
    .allowed = {ePalette::colour, ePalette::grey}, .mayBeEmpty = true, .attributes = userChoice,
    .dependsOn = {&printDriver},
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
    .onlyWhenSet = true, .onChange = [](cCtrl&) { abortPrintJob(); },
});
// clang-format on

}  // namespace orvista::ctrl
