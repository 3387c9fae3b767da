// The digital buses at the bottom of the grid: two lines that cross where the value changes, and the value between them
// where there is room.

#include <algorithm>

#include "analysis/digital/bus_values.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/display/display_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace std::chrono_literals;

// Shows each displayed bus as a row of boxes, one for each stretch of columns with the same value.
// DrawBuses goes through the buses, DrawBus turns the list of values and start columns into boxes,
// and DrawValue draws the outline and, if it fits, the text from TextOf. The label is drawn last,
// so that it lies on top of the boxes.
constexpr int slant = 2;  // columns in which the lines come apart

std::string TextOf(std::uint16_t bits, int members, eBusBase base) {
    const int perDigit = base == eBusBase::hex ? 4 : 1;
    std::string text;
    // Rounds the number of digits up, so that a partly filled highest digit still appears: 10
    // members in hex give 3 digits, and 0x2A5 reads "2A5". Without members the text stays empty.
    for (int digit = (members + perDigit - 1) / perDigit - 1; digit >= 0; --digit)
        text += "0123456789ABCDEF"[bits >> digit * perDigit & ((1 << perDigit) - 1)];
    return text;
}

// From the column where a value begins up to the one where the next does.
void DrawValue(const Rect& box, const std::string& text, std::uint8_t colour) {
    const int middle = (box.top + box.bottom) / 2, half = (box.bottom - box.top) / 2;
    // Up to 5 columns there is no room for two slants with a gap between them, so the value
    // becomes a solid bar.
    if (box.Width() <= 2 * slant + 1) return FillRect(box, colour, kDrawingPlane);
    for (const int side : {-1, 1}) {
        const int edge = middle + side * half;
        FillRect({box.left + slant, box.right - slant, edge, edge}, colour, kDrawingPlane);
        for (int i = 0; i < slant; ++i) {
            const int from = middle + side * half * i / slant, to = middle + side * half * (i + 1) / slant;
            // std::minmax returns references, so `from` and `to` have to be named variables that
            // outlive this use. With half = 8 the first column reaches from the middle to 4 rows
            // away, the second from 4 to 8.
            const auto [top, bottom] = std::minmax(from, to);
            FillRect({box.left + i, box.left + i, bottom, top}, colour, kDrawingPlane);
            FillRect({box.right - i, box.right - i, bottom, top}, colour, kDrawingPlane);
        }
    }
    if (GetTextWidth(plainFont, text) <= box.Width() - 2 * slant - 2)
        DrawCentred(text, {box.left, box.right, middle + 8, middle - 7}, colour);
}

void DrawBus(eChanId bus, const Rect& row) {
    const tBusCtrls& settings = GetBusSourceCtrls(bus);
    const int members = BitsOfBus(bus).Count();
    const tBusValues bits = GetBusValues(bus);
    for (std::size_t i = 0; i < bits.values.size(); ++i) {
        const auto& [column, value] = bits.values[i];
        const int end = i + 1 < bits.values.size() ? bits.values[i + 1].column : bits.end;
        // Several values may begin in the same column; just the last of them has any width. Starts
        // at 100, 100 and 140 give one box from 100 to 139, with the second value.
        if (end <= column) continue;
        DrawValue({row.left + column, row.left + end - 1, row.bottom - 2, row.top + 2},
                  TextOf(value, members, settings.base), GetChanLabelStyle(bus));
    }
}

void DrawBuses(View&) {
    for (const eChanId bus : SignalSources().displayed.Get() & kDigitalBuses) {
        const Rect row = AreaOfBus(bus);
        DrawBus(bus, row);
        if (labels) DrawLabel(GetSourceLabel(bus), GroundRow(bus, eWindow::main), row, GetChanLabelStyle(bus));
    }
}

Rect PlaceBuses(const View&) {
    // The limit keeps the top from falling below the grid's lower edge, which would turn the
    // rectangle upside down.
    return {kGraticule.left, kGraticule.right, kGraticule.bottom, std::min(TopOfBuses(), kGraticule.bottom)};
}

const cRule showsBuses =
    rules::All(rules::Is(digitalState, eState::on),
               rules::Any(rules::Is(digitalBus1State, eState::on), rules::Is(digitalBus2State, eState::on)));
// The values themselves aren't among the controls in `reads`, hence the periodic mode besides
// them.
View busView{.place = PlaceBuses,
             .layer = eLayer::grid,
             .floor = eFloor::buses,
             .rule = &showsBuses,
             .draw = DrawBuses,
             .reads = {&digitalBus1Base, &digitalBus2Base, &digitalBus1BitState, &digitalBus2BitState, &labels,
                       &digitalBus1Label, &digitalBus2Label, &zoomMode},
             .manage = {.mode = eViewMode::periodic, .period = 200ms}};
const cViewList views{&busView};

}  // namespace
}  // namespace orvista
