// Printing the screen, and the printers in the network.

#include "ui/menus/printing.h"

#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "storage/printing/printers.h"
#include "storage/requests/print_request.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/state/menu_state.h"

namespace orvista {
namespace {

using namespace ctrl;
using enum eSoftkey;

// Positions 3 and 4 stay empty, and the action sits on the last one. It calls OnPrint directly
// instead of setting a control, because what it does depends on the menu that is shown.
const cMenu print({.id = menus::print, .title = "Print Menu"},
                  {{0, choice, &printDriver, "Print to"},
                   {1, submenu, menus::printOptions, label::options},
                   {2, submenu, eMenuId::networkPrinter, "Network Setup"},
                   {5, action, OnPrint, "Press to", nullptr, {"Print", "Press to"}}});

const cMenu options({.id = menus::printOptions, .title = "Print Options Menu", .fallback = menus::print},
                    {{0, onOff, &printFactors, "Setup Info"},
                     {1, onOff, &printInvertGrat, "Invert Grid"},
                     {2, onOff, &printFormFeed, "Form Feed"},
                     {3, onOff, &printLandscape, "Landscape"},
                     {4, choice, &printPalette, "Palette"}});

}  // namespace

// Turns the number into a driver id and looks that id up in the list of values. The entry found is
// dereferenced at once, so the number must lead to an id that the list has.
std::string NameOfNetworkPrinter(int number) {
    const ePrintDriverId printer = NetworkPrinter(number);
    return MenuText(FindEntry(Values(printer), int(printer))->text);
}

void OnPrint(const Binding&) {
    const eMenuId shown = menu;
    if (shown != menus::print || !IsPrinterConnected(printDriver)) return void(SendPrintRequest(eWaitForFile::no));
    // The print menu must be gone before the request is sent, or it would be in the picture. The
    // id was copied beforehand because ShowMenu changes menu, and the callback needs the old one
    // to bring the print menu back.
    ShowMenu(MenuBeforeFiles());
    SendPrintRequest(eWaitForFile::no, [shown] { ShowMenu(shown); });
}

}  // namespace orvista
