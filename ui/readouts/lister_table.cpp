// The list of decoded packets, above the zoomed waveforms: a row for each packet, its fields in columns. Rows that lie
// in the window are lit. The chosen one has a mark, and its longest field and its errors stand in full below the table.

#include <algorithm>

#include "analysis/decode/lister_store.h"
#include "analysis/decode/packet_reader.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/display/display_controls.h"
#include "settings/display/lister.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/messages/message_catalogue.h"
#include "ui/readouts/list_frame.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace std::chrono_literals;

constexpr int font = fixedFont, markWidth = cListFrame::markWidth;
constexpr std::uint8_t marked = 92, inWindow = 122;
// Indexed by the bus from 0, so a platform with more than four serial buses needs more colours
// here.
constexpr std::uint8_t busColours[] = {26, 35, 16, 14}, onBusColour = colour::background;
constexpr tMenuText segment{"Segment"}, legend{"Legend: "};

// The number counts from 1, as tListerColumns does; left and right are screen positions, both
// inside the column.
struct tColumn {
    int number = 0, left = 0, right = 0;
};

// The time comes first; the other columns share what is left as their widths ask for it.
std::vector<tColumn> Place(const tListerColumns& columns, const Rect& row) {
    const int character = GetCharWidth('W', font);
    std::vector<tColumn> places;
    int left = row.left + markWidth, wanted = 0;
    for (int number = 1; number <= columns.Count(); ++number) {
        const tListerColumn& column = columns.Column(number);
        if (column.kind != eListerColumn::shown) continue;
        // Wide enough for the title and for the column's own count of characters, whichever is
        // more, with one character added as a gap.
        const int width = std::max(GetTextWidth(font, MenuText(column.title)), column.width * character) + character;
        if (number == listerTime) {
            places.push_back({number, left, left + width - 1});
            left += width;
            continue;
        }
        places.push_back({number, wanted, wanted + width});
        wanted += width;
    }
    // With nothing but the time column there is no wanted width to divide by, and the scale isn't
    // used.
    const double scale = wanted > 0 ? double(row.right - left) / wanted : 1;
    for (tColumn& place : places) {
        if (place.number == listerTime) continue;
        // If 400 pixels are left and 500 are wanted, the scale is 0.8, and a column wanted at 100
        // to 200 comes to lie at 80 to 159 behind the time. The 1 taken off at the right keeps
        // neighbours from sharing a pixel.
        place.left = left + int(place.left * scale);
        place.right = left + int(place.right * scale) - 1;
    }
    return places;
}

void DrawCell(const std::string& text, const tColumn& column, const Rect& row, std::uint8_t colour) {
    DrawListCell(text, column.left, column.right, row, colour);
}

void DrawHeader(const Rect& row) {
    // With a single bus listed the header has that protocol's titles, placed by the same function
    // as the cells, so both line up.
    if (listerDisplay != eListerDisp::all) {
        const int bus = ListerResults().ShownBus();
        const tListerColumns& columns = ListerColumns(serialDecodeMode.Get(bus));
        for (const tColumn& column : Place(columns, row))
            DrawCell(MenuText(columns.Column(column.number).title), column, row, ink::text);
        return;
    }
    // Each bus has columns of its own behind the time.
    DrawCell(MenuText(ListerColumns(eSerialDecodeMode::can).Column(listerTime).title),
             {listerTime, row.left + markWidth, row.left + 119}, row, ink::text);
    // The legend starts right behind the time's cell, which ends at 119, and gives the x at which
    // the first bus box may follow.
    int x = DrawText(MenuText(legend), ink::text, 0, row.left + 120, row.bottom + 1, font, kDrawingPlane);
    for (int one = 0; one < PlatformProfile().serialBuses; ++one) {
        // A bus that is off gets no box and takes no room. Names count from 1, the controls and
        // colours from 0.
        if (serialDecodeState.Get(one) != eState::on) continue;
        const eSerialDecodeMode protocol = serialDecodeMode.Get(one);
        const std::string name =
            MenuText("Serial") + " " + std::to_string(one + 1) + " (" + GetProtocolShortName(protocol) + ")";
        constexpr int gap = 7, inset = 3;
        const int width = GetTextWidth(font, name);
        FillRect({x + gap, x + gap + width + 2 * inset, row.bottom, row.top}, busColours[one], kDrawingPlane);
        DrawText(name, onBusColour, 0, x + gap + inset, row.bottom + 1, font, kDrawingPlane);
        // Moves to the right edge of the box just drawn: a name 80 wide has its box from x + 7 to
        // x + 93, and 93 is added.
        x += gap + width + 2 * inset;
    }
}

// A row with a segment number counts just while that segment is the one on the screen. Segment 0
// passes this test and is judged by its time alone.
bool IsInWindow(const tListerRow& row) {
    if (row.segment > 0 && row.segment != indexSegment) return false;
    // The share of the window that lies before the reference. With a range of 10 ms, no delay and
    // the reference at the left, the window goes from -1 ms to 9 ms; in the centre it goes from -5
    // ms to 5 ms.
    const double part = timeRef == eTimeRef::left ? 0.1 : timeRef == eTimeRef::right ? 0.9 : 0.5;
    const double start = mainDelay - mainRange * part;
    // Overlapping is enough: a packet that begins before the window and ends in it is lit too.
    return row.end >= start && row.start <= start + mainRange;
}

// The row must exist, as its pointer is followed without a test. DrawTable() asks for that first.
void DrawPacket(const tListerList& list, int number, const Rect& line, bool isChosen) {
    constexpr int digits = 5;
    const tListerRow& row = *list.Row(number);
    const bool isLit = IsInWindow(row);
    // A marked row keeps the mark's colour even when it also lies in the window.
    if (row.isMarked || isLit) FillRect(line, row.isMarked ? marked : inWindow, kDrawingPlane);
    const bool ofAll = listerDisplay == eListerDisp::all;
    // Placed anew for each row, since with all buses listed neighbouring rows can have different
    // protocols and so different columns.
    for (const tColumn& column : Place(ListerColumns(row.protocol), line)) {
        const std::string text =
            column.number == listerTime ? list.TimeText(number, listerTimeFormat, digits) : row.Cell(column.number);
        // The time tells whose packet it is.
        const bool isOfBus = ofAll && column.number == listerTime;
        // Drawn over the row's own fill and under the text, so it has to stand between the two.
        if (isOfBus) FillRect({column.left, column.right, line.bottom, line.top}, busColours[row.bus], kDrawingPlane);
        DrawCell(text, column, line, isOfBus ? onBusColour : ink::text);
    }
    if (isChosen) cListFrame::DrawChosenSign(line, ink::text);
}

void DrawDetail(const tListerRow& row, const Rect& line) {
    std::string text;
    if (row.segment > 0) text = MenuText(segment) + ": " + std::to_string(row.segment) + " ";
    const tListerColumns& columns = ListerColumns(row.protocol);
    // A column number of 0 or less means that the protocol has none. The detail is written even
    // when its cell is empty, the errors just when there are some.
    for (const int column : {columns.detail, columns.Find("Errors")})
        if (column > 0 && (column == columns.detail || !row.Cell(column).empty()))
            text += MenuText(columns.Column(column).title) + ": " + row.Cell(column) + "  ";
    DrawLeft(text, {line.left + markWidth, line.right, line.bottom, line.top + 1}, ink::text, font);
}

void DrawTable(View& view) {
    const tListerListPtr list = ListerResults().List();
    const int top = ListerResults().GetTopRow(), chosen = ListerResults().GetSelectedRow();
    const cListFrame frame(view.area, top, list->Count());
    DrawHeader(frame.Header());
    // Rows count from 1, and a top row of 0 means that there is nothing to list. The frame takes
    // its number of rows from tListSelection, so the count used here must not be greater or rows
    // would run into the last line.
    for (int i = 0; i < cListerResults::visibleRows; ++i)
        if (top > 0 && list->Row(top + i)) DrawPacket(*list, top + i, frame.Row(i), top + i == chosen);
    // Takes the place of the first row, and waits until acquisition has stopped.
    if (!IsAcqRunning() && IsListedBusMissing()) {
        const Rect line = frame.Row(0);
        DrawLeft(GetLocalText(eMessage::busNotInRecord), {line.left + markWidth, line.right, line.bottom, line.top},
                 ink::text);
    }
    // Without a chosen row the last line stays an empty band.
    if (const tListerRow* row = list->Row(chosen)) DrawDetail(*row, frame.Last());
}

const cRule showsLister = rules::IsNot(listerDisplay, eListerDisp::off);
// Decoded packets arrive without a change of the controls under reads, so the view is also drawn
// every 200 ms.
View listerView{.area = layout::lister,
                .layer = eLayer::grid,
                .rule = &showsLister,
                .draw = DrawTable,
                .reads = {&serialDecodeMode, &serialDecodeState, &listerTimeFormat, &mainDelay, &mainRange, &timeRef,
                          &indexSegment, &runMode},
                .manage = {.mode = eViewMode::periodic, .period = 200ms}};
const cViewList views{&listerView};

}  // namespace
}  // namespace orvista
