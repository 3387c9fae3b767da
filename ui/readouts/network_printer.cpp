// The network printer that its menu edits: how it is reached, and whether it has answered.

#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"
#include "hardware/screen/text_drawing.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "storage/printing/printers.h"
#include "ui/menus/printing.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr tMenuText domain{"Domain"}, username{"Username"}, password{"Password"}, address{"Address"};
constexpr int lineHeight = 20, margin = 8, labelWidth = 90;

// Only a configured printer is named after its state. The port's name stands in when the printer
// has no name or an empty one.
std::string StateOfPrinter(ePrintDriverId printer) {
    const std::string state = networkPrintStatus.FormatValue();
    if (networkPrintStatus != eNetPrintStatus::configured) return state;
    const std::string name = GetPrinterName(printer).value_or("");
    return state + ": " + (name.empty() ? GetPrinterPortName(printer) : name);
}

// An account belongs to a share.
bool HasAccount() {
    return networkPrintAddress.Get().starts_with(shareStart);
}

Rect Place(const View&) {
    constexpr int left = 60, right = 613, top = 60;
    // Draw asks HasAccount as well, so the height fits the lines it draws: five lines end at row
    // 60 + 100 + 16 - 1 = 175, two at row 115.
    const int lines = HasAccount() ? 5 : 2;
    return {left, right, top + lines * lineHeight + 2 * margin - 1, top};
}

void Draw(View& view) {
    const Rect& area = view.area;
    DrawFramedBox(area, true, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane, 1);
    // The text's rectangle is a little lower than lineHeight, which leaves a gap to the next line.
    Rect line{area.left + margin, area.right - margin, area.top + margin + lineHeight - 4, area.top + margin};
    // Each call moves the line down for the next one, so the order of the calls is the order on
    // the panel. The room is the distance from the label's start to the value's.
    const auto draw = [&](const std::string& label, const std::string& text, int room) {
        DrawLeft(label, line, ink::text);
        DrawLeft(text, {line.left + room, line.right, line.bottom, line.top}, ink::value);
        line.top += lineHeight, line.bottom += lineHeight;
    };
    const int number = networkPrintAddrIndex;
    // The label here is a printer's name, not a short word, so it gets twice the room.
    draw(NameOfNetworkPrinter(number), StateOfPrinter(NetworkPrinter(number)), 2 * labelWidth);
    draw(MenuText(address), networkPrintAddress, labelWidth);
    if (!HasAccount()) return;
    draw(MenuText(domain), networkPrintDomain, labelWidth);
    draw(MenuText(username), networkPrintUsername, labelWidth);
    draw(MenuText(password), networkPrintMaskedPwd, labelWidth);
}

const cRule isShown = rules::Is(menu, eMenuId::networkPrinter);
// The address is read for more than its own line: it also decides whether the account's lines are
// there, and so how high the panel is.
View panel{.place = Place,
           .layer = eLayer::sheet,
           .rule = &isShown,
           .draw = Draw,
           .reads = {&networkPrintAddrIndex, &networkPrintStatus, &networkPrintAddress, &networkPrintDomain,
                     &networkPrintUsername, &networkPrintMaskedPwd}};
const cViewList views{&panel};

}  // namespace
}  // namespace orvista
