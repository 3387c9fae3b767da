#pragma once

// Texts of several lines: broken at spaces to fit a width, then drawn or measured. They may change fonts
// (text_drawing.h) and hold \n for a new line, \t for the next tab stop.

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "hardware/screen/rect.h"

namespace orvista {

struct tTextPiece {
    int x = 0;  // from the line's start
    int font = 0;
    std::string text;
};
struct tTextLine {
    std::vector<tTextPiece> pieces;
    int width = 0;
};

inline constexpr int textLineHeight = 17, tabWidth = 22;
inline constexpr std::size_t mostTextLines = 128;  // what follows is cut off

std::vector<tTextLine> LayOutText(std::string_view text, int width, int font = 0);
int WidthOfLines(const std::vector<tTextLine>& lines);

// Columns of a table: the first tab stop behind the widest name, and a cell with tabs up to there.
int ColumnBehind(std::span<const std::string> names);
std::string FilledUp(const std::string& cell, int column);

// Into the drawing plane; y is the line's lowest row.
void DrawTextLine(const tTextLine& line, std::uint8_t colour, int x, int y);

}  // namespace orvista
