/*
 * Builds lines from the inside out: signs of one font form a piece, pieces a word, words a line. A
 * word waits in mWord until a separator, the text's end or a full width closes it, since only then
 * is it known whether it still fits the line. Drawing and measuring use the finished pieces, and
 * the table functions count on the same tab stops as Separate.
 */
#include "ui/messages/text_layout.h"

#include <algorithm>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"

namespace orvista {
namespace {

constexpr char escape = '\x1b';

class cLayout {
public:
    cLayout(int width, int font) : mWidth(width), mFonts{font} {}

    std::vector<tTextLine> Take(std::string_view text) {
        for (std::size_t at = 0; at < text.size() && text[at] != '\0'; ++at) {
            if (text[at] == escape) {
                // Ends on the sequence's last character, and the loop steps past it. One cut off
                // by the text's end fails both bounds tests and is dropped.
                at += 2;  // a font's letter follows, or a sign of the plain font
                if (at < text.size() && text[at - 1] == 'f') ChangeFont(text[at]);
                if (at < text.size() && text[at - 1] == 'h') {
                    mFonts.push_back(0);
                    AddSign(text[at]);
                    mFonts.pop_back();
                }
            } else if (text[at] == ' ' || text[at] == '\t' || text[at] == '\n') {
                EndWord();
                Separate(text[at]);
            } else {
                AddSign(text[at]);
            }
        }
        EndWord();
        EndLine();
        return std::move(mLines);
    }

private:
    void ChangeFont(char letter) {
        const int font = FontFromLetter(letter);
        if (font != kNoFont) {
            mFonts.push_back(font);
        } else if (mFonts.size() > 1) {
            // The font given at the start stays at the bottom, so back() is always valid.
            mFonts.pop_back();
        }
    }

    // A word may change its font on the way; it stays together all the same, unless it is wider than a whole line.
    void AddSign(char sign) {
        const int font = mFonts.back(), width = GetCharWidth(static_cast<unsigned char>(sign), font);
        // A word too wide for a line is cut here: at width 100, a word of 96 is closed before a
        // sign of 8. A single sign wider than the line still goes in.
        if (mWordWidth + width > mWidth && !mWord.empty()) EndWord();
        // x counts from the word's start until EndWord adds mX.
        if (mWord.empty() || mWord.back().font != font) mWord.push_back({mWordWidth, font, {}});
        mWord.back().text += sign;
        mWordWidth += width;
    }

    void EndWord() {
        if (mWord.empty()) return;
        if (mX > 0 && mX + mWordWidth > mWidth) EndLine();
        for (tTextPiece& piece : mWord) {
            piece.x += mX;
            mLine.pieces.push_back(std::move(piece));
        }
        // Set at words only, so blanks at a line's end don't widen it.
        mLine.width = mX += mWordWidth;
        mWord.clear();
        mWordWidth = 0;
    }

    void Separate(char separator) {
        if (separator == '\n') return EndLine();
        // Moves on even from a stop: 22 becomes 44, as does 30.
        if (separator == '\t') mX = (mX / tabWidth + 1) * tabWidth;
        if (separator == ' ' && mX > 0) mX += GetCharWidth(' ', mFonts.back());
    }

    void EndLine() {
        if (mLines.size() < mostTextLines) mLines.push_back(std::move(mLine));
        mLine = {};
        mX = 0;
    }

    int mWidth;
    std::vector<int> mFonts;
    std::vector<tTextLine> mLines;
    tTextLine mLine;
    int mX = 0;
    std::vector<tTextPiece> mWord;
    int mWordWidth = 0;
};

}  // namespace

std::vector<tTextLine> LayOutText(std::string_view text, int width, int font) {
    return cLayout(width, font).Take(text);
}

int WidthOfLines(const std::vector<tTextLine>& lines) {
    int width = 0;
    for (const tTextLine& line : lines) width = std::max(width, line.width);
    return width;
}

int ColumnBehind(std::span<const std::string> names) {
    int widest = 0;
    for (const std::string& name : names) widest = std::max(widest, GetTextWidth(0, name));
    constexpr int gap = 6;
    return ((widest + gap) / tabWidth + 1) * tabWidth;
}

std::string FilledUp(const std::string& cell, int column) {
    // For a cell of 30 and a column of 66 this is 3 - 1 = 2 tabs, by way of 44.
    const int tabs = column / tabWidth - GetTextWidth(0, cell) / tabWidth;
    return cell + std::string(static_cast<std::size_t>(std::max(tabs, 1)), '\t');
}

void DrawTextLine(const tTextLine& line, std::uint8_t colour, int x, int y) {
    for (const tTextPiece& piece : line.pieces) {
        DrawText(piece.text, colour, 0, x + piece.x, y, piece.font, kDrawingPlane);
    }
}

}  // namespace orvista
