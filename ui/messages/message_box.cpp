/*
 * Breaks a text into lines once, on construction, then sizes, scrolls and draws them. FitInto
 * turns the lines' size into a rectangle; Scroll and Draw take one and both get the number of
 * visible lines from its height, so they agree only when given the same one.
 */
#include "ui/messages/message_box.h"

#include <algorithm>

#include "hardware/screen/drawing.h"
#include "ui/views/layout.h"

namespace orvista {
namespace {

constexpr int frameStyle = 2, marginX = 12, marginY = 6, scrollBarWidth = 8;

// Its thumb shows which part of the text is visible.
void DrawScrollBar(const Rect& bar, int first, int visible, int all) {
    const int height = bar.Height();
    FillRect(bar, ink::behind, kDrawingPlane);
    // Bounds are inclusive, hence the - 1. With height 100, first 10, visible 10 and all 40 the
    // thumb covers rows 25 to 49 of the bar.
    FillRect({bar.left, bar.right, bar.top + height * std::min(first + visible, all) / all - 1,
              bar.top + height * first / all},
             ink::lightEdge, kDrawingPlane);
}

}  // namespace

tMessageBox::tMessageBox(std::string_view text, int widest) {
    // LayOutText gives one line even for an empty text, so without this test IsEmpty would never
    // be true.
    if (!text.empty()) lines = LayOutText(text, widest - 2 * marginX);
}

Rect tMessageBox::FitInto(const Rect& place, Align down, int extraHeight, int narrowest) const {
    const int width = std::min(std::max(WidthOfLines(lines) + 2 * marginX, narrowest), place.Width());
    const int height =
        std::min(static_cast<int>(lines.size()) * textLineHeight + 2 * marginY + extraHeight, place.Height());
    Rect box;
    CenterRect(width, height, place, box);
    if (down == Align::end) box.top = place.bottom - height + 1;
    if (down == Align::start) box.top = place.top;
    box.bottom = box.top + height - 1;
    return box;
}

int tMessageBox::VisibleLines(const Rect& rect) const {
    return std::min(static_cast<int>(lines.size()), (rect.Height() - 2 * marginY) / textLineHeight);
}

bool tMessageBox::Scroll(int steps, const Rect& rect) {
    // Not below 0, as VisibleLines is capped at the number of lines; std::clamp needs that. With
    // 20 lines and 8 visible, last is 12, and a step of 5 from 10 stops there.
    const int last = static_cast<int>(lines.size()) - VisibleLines(rect);
    first = std::clamp(first + steps, 0, last);
    return last > 0;
}

void tMessageBox::Draw(const Rect& rect) const {
    DrawFramedBox(rect, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane,
                  frameStyle);
    const int visible = VisibleLines(rect), all = static_cast<int>(lines.size());
    const int textWidth = WidthOfLines(lines);
    const int left = rect.left + (rect.Width() - textWidth) / 2;
    for (int i = 0; i < visible; ++i) {
        DrawTextLine(lines[static_cast<std::size_t>(first + i)], ink::text, left,
                     rect.top + marginY + (i + 1) * textLineHeight - 2);
    }
    if (visible < all) {
        const int right = rect.right - 4;
        DrawScrollBar({right - scrollBarWidth + 1, right, rect.bottom - marginY, rect.top + marginY}, first, visible,
                      all);
    }
}

}  // namespace orvista
