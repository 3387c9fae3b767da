// Boxes whose corners follow a small picture.

#include <algorithm>
#include <string_view>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"

namespace orvista {
namespace {

// The top right corner, row by row; the others mirror it. ' ' outside, '-' face, '1' the edge that lies, '0' the edge
// that stands, 'B' and 'D' the bend between them.
struct tFrameStyle {
    int size;  // rows and columns of the picture
    int insetX;
    int insetY;
    std::string_view corner;
};

constexpr tFrameStyle kFrameStyles[] = {
    {0, 2, 2, ""},
    {3, 4, 2,
     "1  "
     "-B "
     "--0"},
    {5, 4, 2,
     "1    "
     "-11  "
     "---0 "
     "---0 "
     "----0"},
    {7, 6, 2,
     "1      "
     "-11    "
     "---1   "
     "----0  "
     "-----0 "
     "-----0 "
     "------0"},
};

const tFrameStyle& Style(int style) {
    return kFrameStyles[style >= 1 && style <= 3 ? style : 0];
}

// Draws the four corners; colourOf gives the colour of a sign of the picture on the left or right, at top or bottom.
template <class ColourOf>
void DrawCorners(const Rect& rect, const tFrameStyle& style, int plane, ColourOf colourOf) {
    for (int row = 0; row < style.size; row++) {
        const std::string_view line = style.corner.substr(row * style.size, style.size);
        for (int from = 0, to = 0; from < style.size; from = to) {
            while (to < style.size && line[to] == line[from]) to++;
            const int inner = rect.right - style.size + 1;
            const int outer = rect.left + style.size - 1;
            for (const bool bottom : {false, true}) {
                const int y = bottom ? rect.bottom - row : rect.top + row;
                GuiDvr().DrawHLine(inner + from, inner + to - 1, y, colourOf(line[from], false, bottom), plane);
                GuiDvr().DrawHLine(outer - to + 1, outer - from, y, colourOf(line[from], true, bottom), plane);
            }
        }
    }
}

// A box that has no room for its corners gets square ones.
const tFrameStyle& Fitting(const Rect& rect, int style) {
    const tFrameStyle& wanted = Style(style);
    return std::min(rect.Width(), rect.Height()) < 2 * wanted.size ? kFrameStyles[0] : wanted;
}

void DrawEdges(const Rect& rect, int corner, std::uint8_t topLeft, std::uint8_t bottomRight, int plane) {
    cGuiDvr& gui = GuiDvr();
    gui.DrawHLine(rect.left + corner, rect.right - corner, rect.top, topLeft, plane);
    gui.DrawVLine(rect.left, rect.bottom - corner, rect.top + corner, topLeft, plane);
    gui.DrawHLine(rect.left + corner, rect.right - corner, rect.bottom, bottomRight, plane);
    gui.DrawVLine(rect.right, rect.bottom - corner, rect.top + corner, bottomRight, plane);
}

}  // namespace

int GetFrameCornerWidth(int style) {
    return Style(style).insetX;
}
int GetFrameCornerHeight(int style) {
    return Style(style).insetY;
}

void DrawFramedBox(const Rect& rect, bool pressed, const tBoxColours& colours, int plane, int style) {
    if (rect.empty()) return;
    const std::uint8_t light = pressed ? colours.dark : colours.light;
    const std::uint8_t dark = pressed ? colours.light : colours.dark;
    const tFrameStyle& frame = Fitting(rect, style);
    const int size = frame.size;
    cGuiDvr& gui = GuiDvr();
    gui.FillRect({rect.left, rect.right, rect.bottom - size, rect.top + size}, colours.face, plane);
    if (size > 0) {
        gui.FillRect({rect.left + size, rect.right - size, rect.top + size - 1, rect.top}, colours.face, plane);
        gui.FillRect({rect.left + size, rect.right - size, rect.bottom, rect.bottom - size + 1}, colours.face, plane);
    }
    DrawEdges(rect, size, light, dark, plane);
    DrawCorners(rect, frame, plane, [&](char sign, bool left, bool bottom) {
        switch (sign) {
            case '-':
                return colours.face;
            case '0':
                return left ? light : dark;
            case '1':
                return bottom ? dark : light;
            case 'B':
                return bottom && !left ? dark : light;
            case 'D':
                return !bottom && left ? light : dark;
            default:
                return colours.background;
        }
    });
}

}  // namespace orvista
