/*
 * Draws the frame that list tables share and tells where their lines lie. The constructor paints
 * the box, the two title bands, the separators and the scroll bar, so it has to run before a table
 * draws its contents. The table then asks for the header, the rows and the last line and writes
 * into those rectangles. The frame itself keeps nothing but its inner area.
 */
#include "ui/readouts/list_frame.h"

#include <algorithm>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"

namespace orvista {
namespace {

constexpr int rowHeight = 18, scrollBar = 9, rows = tListSelection::visibleRows;

void DrawScrollBar(int top, int count, const Rect& area) {
    FillRect(area, ink::darkEdge, kDrawingPlane);
    if (count == 0) return;
    const int shown = std::min(count, rows), height = area.Height();
    // At least 6 pixels, so that the handle stays visible in a very long list.
    const int length = std::max(height * shown / count, 6);
    // The top row counts from 1. With 10 visible rows of 30 and a height of 100 the handle is 33
    // long: top row 1 puts it at 0, top row 21 at 67 * 20 / 20 = 67, flush with the lower end. A
    // list that fits stays at 0, which also avoids dividing by zero.
    const int begin = count > shown ? (height - length) * (top - 1) / (count - shown) : 0;
    FillRect({area.left + 1, area.right - 1, area.top + begin + length - 1, area.top + begin}, ink::dim, kDrawingPlane);
}

}  // namespace

cListFrame::cListFrame(const Rect& area, int top, int count)
    : mInner{area.left + 1, area.right - 1, area.bottom - 1, area.top + 1} {
    DrawFramedBox(area, false, {ink::lightEdge, ink::darkEdge, ink::face, ink::behind}, kDrawingPlane, 0);
    FillRect(Header(), ink::titleBand, kDrawingPlane);
    FillRect(Last(), ink::titleBand, kDrawingPlane);
    for (int place = 0; place < rows; ++place) {
        const Rect row = Row(place);
        GuiDvr().DrawHLine(row.left, row.right, row.bottom + 1, ink::darkEdge, kDrawingPlane);
    }
    DrawScrollBar(top, count, {mInner.right - scrollBar + 1, mInner.right, Row(rows - 1).bottom + 1, Row(0).top});
}

// The line below a row isn't its own.
Rect cListFrame::Line(int number) const {
    // Number 0 is the header, 1 to rows are the rows. From an inner top of 100 the header covers
    // 100 to 116, its separator lies at 117 and the first row starts at 118.
    const int top = mInner.top + number * rowHeight;
    return {mInner.left, mInner.right - scrollBar, top + rowHeight - 2, top};
}

Rect cListFrame::Last() const {
    // Takes what the rows leave, over the full width, since the scroll bar ends above it.
    return {mInner.left, mInner.right, mInner.bottom, Line(rows + 1).top};
}

void cListFrame::DrawChosenSign(const Rect& row, std::uint8_t colour) {
    DrawChar('M', colour, 0, row.left + 1, row.bottom, symbolFont, kDrawingPlane);
}

void DrawListCell(const std::string& text, int left, int right, const Rect& row, std::uint8_t colour) {
    constexpr std::size_t longest = 95;
    const int inset = GetCharWidth('W', fixedFont) / 2;
    DrawLeft(text.substr(0, longest), {left + inset, right, row.bottom + 1, row.top + 1}, colour, fixedFont);
}

}  // namespace orvista
