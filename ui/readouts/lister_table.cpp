// The list of decoded packets, above the zoomed waveforms: a row for each packet, its fields in columns. Rows that lie
// in the window are lit. The chosen one has a mark, and its longest field stands in full below the table.

#include <algorithm>

#include "analysis/decode/field_text.h"
#include "analysis/decode/lister_store.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/display/display_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace std::chrono_literals;

constexpr int font = fixedFont, rowHeight = 18, scrollBar = 9, markWidth = 12;
constexpr std::uint8_t marked = 92, inWindow = 122;
constexpr std::uint8_t busColours[] = {26, 35, 16, 14};
constexpr tMenuText segment{"Segment"}, legend{"Legend: "};

struct tColumn {
    int number = 0, left = 0, right = 0;
};

// The time comes first; the other columns share what is left as their widths ask for it.
std::vector<tColumn> Place(const tListerColumns& columns, const Rect& row) {
    const int character = getCharWidth('W', font);
    std::vector<tColumn> places;
    int left = row.left + markWidth, wanted = 0;
    for (int number = 1; number <= columns.Count(); ++number) {
        const tListerColumn& column = columns.Column(number);
        if (column.kind != eListerColumn::shown) continue;
        const int width = std::max(getTextWidth(font, MenuText(column.title)), column.width * character) + character;
        places.push_back({number, wanted, wanted + width});
        wanted += width;
    }
    const double scale = wanted > 0 ? double(row.right - left) / wanted : 1;
    for (tColumn& place : places) {
        place.left = left + int(place.left * scale);
        place.right = left + int(place.right * scale) - 1;
    }
    return places;
}

Rect RowAt(const Rect& table, int number) {
    const int top = table.top + number * rowHeight;
    return {table.left, table.right, top + rowHeight - 1, top};
}

void DrawCell(const std::string& text, const tColumn& column, const Rect& row, std::uint8_t colour) {
    constexpr std::size_t longest = 95;
    const int inset = getCharWidth('W', font) / 2;
    drawLeft(text.substr(0, longest), {column.left + inset, column.right, row.bottom, row.top + 1}, colour, font);
}

void DrawHeader(const Rect& row) {
    fillRect(row, ink::titleBand, kDrawingPlane);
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
    int x = drawText(MenuText(legend), ink::text, 0, row.left + 120, row.bottom, font, kDrawingPlane);
    for (int one = 0; one < PlatformProfile().serialBuses; ++one) {
        if (serialDecodeState.Get(one) != eState::on) continue;
        const eSerialDecodeMode protocol = serialDecodeMode.Get(one);
        const std::string name = "Serial " + std::to_string(one + 1) + " (" + getProtocolShortName(protocol) + ")";
        x = drawText(name, busColours[one], 0, x + 7, row.bottom, font, kDrawingPlane);
    }
}

bool IsInWindow(const tListerRow& row) {
    if (row.segment > 0 && row.segment != indexSegment) return false;
    const double part = timeRef == eTimeRef::left ? 0.1 : timeRef == eTimeRef::right ? 0.9 : 0.5;
    const double start = mainDelay - mainRange * part;
    return row.end >= start && row.start <= start + mainRange;
}

void DrawPacket(const tListerList& list, int number, const Rect& line, bool isChosen) {
    constexpr int digits = 5;
    const tListerRow& row = *list.Row(number);
    const bool isLit = IsInWindow(row);
    if (row.isMarked || isLit) fillRect(line, row.isMarked ? marked : inWindow, kDrawingPlane);
    const bool ofAll = listerDisplay == eListerDisp::all;
    const std::uint8_t colour = ofAll && !row.isMarked ? busColours[row.bus] : ink::text;
    for (const tColumn& column : Place(ListerColumns(row.protocol), line)) {
        const std::string text =
            column.number == listerTime ? list.TimeText(number, listerTimeFormat, digits) : row.Cell(column.number);
        DrawCell(text, column, line, colour);
    }
    if (isChosen) drawChar('M', colour, 0, line.left + 1, line.bottom - 1, symbolFont, kDrawingPlane);
}

void DrawScrollBar(int top, int count, const Rect& area) {
    fillRect(area, ink::darkEdge, kDrawingPlane);
    if (count == 0) return;
    const int shown = std::min(count, cListerResults::visibleRows), height = area.height();
    const int length = std::max(height * shown / count, 6);
    const int begin = count > shown ? (height - length) * (top - 1) / (count - shown) : 0;
    fillRect({area.left + 1, area.right - 1, area.top + begin + length - 1, area.top + begin}, ink::dim, kDrawingPlane);
}

void DrawDetail(const tListerRow& row, const Rect& line) {
    std::string text;
    if (row.segment > 0) text = MenuText(segment) + ": " + std::to_string(row.segment) + " ";
    const tListerColumns& columns = ListerColumns(row.protocol);
    if (columns.detail > 0) text += MenuText(columns.Column(columns.detail).title) + ": " + row.Cell(columns.detail);
    drawLeft(text, {line.left + markWidth, line.right, line.bottom, line.top + 1}, ink::text, font);
}

void DrawTable(View& view) {
    const tListerListPtr list = ListerResults().List();
    const int top = ListerResults().GetTopRow(), chosen = ListerResults().GetSelectedRow();
    drawFramedBox(view.area, false, {ink::lightEdge, ink::darkEdge, ink::face, ink::behind}, kDrawingPlane, 0);
    const Rect inner{view.area.left + 1, view.area.right - 1, view.area.bottom - 1, view.area.top + 1};
    const Rect table{inner.left, inner.right - scrollBar, inner.bottom, inner.top};
    DrawHeader(RowAt(table, 0));
    constexpr int rows = cListerResults::visibleRows;
    for (int i = 0; i < rows; ++i) {
        const Rect line = RowAt(table, i + 1);
        if (top > 0 && list->Row(top + i)) DrawPacket(*list, top + i, line, top + i == chosen);
        fillRect({line.left, line.right, line.bottom, line.bottom}, ink::darkEdge, kDrawingPlane);
    }
    DrawScrollBar(top, list->Count(), {table.right + 1, inner.right, RowAt(table, rows).bottom, RowAt(table, 1).top});
    const Rect last{inner.left, inner.right, inner.bottom, RowAt(table, rows + 1).top};
    fillRect(last, ink::titleBand, kDrawingPlane);
    if (const tListerRow* row = list->Row(chosen)) DrawDetail(*row, last);
}

const cRule showsLister = rules::IsNot(listerDisplay, eListerDisp::off);
View listerView{.area = layout::lister,
                .layer = eLayer::grid,
                .rule = &showsLister,
                .draw = DrawTable,
                .reads = {&serialDecodeMode, &serialDecodeState, &listerTimeFormat, &mainDelay, &mainRange, &timeRef,
                          &indexSegment},
                .manage = {.mode = eViewMode::periodic, .period = 200ms}};
const cViewList views{&listerView};

}  // namespace
}  // namespace orvista
