#pragma once

// Texts, boxes and lines on the GUI planes. Texts carry escape codes (ESC = 0x1B):
//   ESC f c   the font of that letter (fonts.h); d returns to the font before
//   ESC h c   the one character c from font 0
//   ESC M, P or V, digits, one more character: what the text database puts in; nothing is drawn for it
//   ESC NUL   end of the text
// In the language fonts a byte of 128 or more is the first of a two-byte code; smaller ones come from font 0.
// y is always the lowest row of the text's line. Background colour 0 leaves what lies behind the text.

#include <cstdint>
#include <string>
#include <string_view>

#include "hardware/screen/fonts.h"
#include "hardware/screen/rect.h"

namespace orvista {

// --- Characters ---

int GetFontHeight(int font);
int GetCharWidth(int code, int font);
int GetCharBitmapWidth(int code, int font);
int GetCharBitmapHeight(int code, int font);

// Both return the x behind the sign. A symbol is drawn by its picture alone, which stands on row y.
int DrawChar(int code, std::uint8_t colour, std::uint8_t background, int x, int y, int font, int plane);
int DrawSymbol(int code, std::uint8_t colour, std::uint8_t background, int x, int y, int font, int plane);

// --- Texts ---

int DrawText(std::string_view text, std::uint8_t colour, std::uint8_t background, int x, int y, int font, int plane);
int GetTextWidth(int font, std::string_view text);

// Where a text stands in its rectangle. "given" takes x or y as they are, "startFrom" counts them from left or top.
enum class Align : std::uint8_t { start = 0, centre = 2, end = 3, given = 5, startFrom = 6 };

struct tTextPlace {
    Align across = Align::centre;
    Align down = Align::centre;
    int frameStyle = 0;  // whose corners the text keeps clear of, where asked to:
    bool insetX = false;
    bool insetY = false;
    int x = 0;
    int y = 0;
};

// Returns the x behind the text. What doesn't fit into the rectangle is cut off, unless its place was given.
int DrawTextInRect(std::string_view text, const Rect& rect, const tTextPlace& place, std::uint8_t colour,
                   std::uint8_t background, int font, int plane);

// Shortens a text that is wider than that and ends it with an ellipsis; keeps at least so many characters.
// Returns its new width.
int FitTextToWidth(std::string& text, int font, int maximumWidth, int minimumCharacters = 0);

// --- Lines and boxes ---

void FillRect(const Rect& rect, std::uint8_t colour, int plane);
void DrawLine(int x1, int y1, int x2, int y2, std::uint8_t colour, int plane);

// Frame styles 1 to 3 have round corners, each larger than the one before; 0 has square ones.
int GetFrameCornerWidth(int style);
int GetFrameCornerHeight(int style);

struct tBoxColours {
    std::uint8_t light;
    std::uint8_t dark;
    std::uint8_t face;
    std::uint8_t background;  // outside the round corners
};
void DrawFramedBox(const Rect& rect, bool pressed, const tBoxColours& colours, int plane, int style);

}  // namespace orvista
