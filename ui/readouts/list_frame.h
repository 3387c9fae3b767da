#pragma once

// What the tables over the grid share: a header, the rows of a list, a last line, and a scroll bar beside the rows.

#include <cstdint>
#include <string>

#include "analysis/decode/list_selection.h"
#include "hardware/screen/rect.h"

namespace orvista {

class cListFrame {
public:
    static constexpr int markWidth = 12;  // at the left, for the chosen row's sign

    // Draws it, without a row yet.
    cListFrame(const Rect& area, int top, int count);

    Rect Header() const { return Line(0); }
    Rect Row(int place) const { return Line(place + 1); }  // from 0
    Rect Last() const;

    static void DrawChosenSign(const Rect& row, std::uint8_t colour);

private:
    Rect Line(int number) const;

    Rect mInner;
};

// What doesn't fit into the column is shortened.
void DrawListCell(const std::string& text, int left, int right, const Rect& row, std::uint8_t colour);

}  // namespace orvista
