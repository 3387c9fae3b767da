#pragma once

// A framed box with a text, as large as the text needs.

#include <string_view>

#include "hardware/screen/text_drawing.h"
#include "ui/messages/text_layout.h"

namespace orvista {

struct tMessageBox {
    std::vector<tTextLine> lines;
    int first = 0;  // visible line of a text that is longer than its place

    explicit tMessageBox(std::string_view text = {}, int widest = 0);

    bool IsEmpty() const { return lines.empty(); }
    Rect FitInto(const Rect& place, Align down, int extraHeight = 0, int narrowest = 0) const;
    int VisibleLines(const Rect& rect) const;
    bool Scroll(int steps, const Rect& rect);  // false: there is nothing to scroll

    void Draw(const Rect& rect) const;
};

}  // namespace orvista
