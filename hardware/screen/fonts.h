#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace orvista {

// Where a sign's picture lies among the font's bits, and how it stands on the line.
struct tGlyph {
    std::uint32_t offset = 0;  // first word of the picture: one bit a pixel, highest first, rows without padding
    std::uint8_t width = 0;
    std::uint8_t height = 0;
    std::int8_t left = 0;     // columns from the pen to the picture; negative reaches back into the sign before
    std::int8_t up = 0;       // rows from the baseline up to the picture's lowest row
    std::int8_t advance = 0;  // 0 = the font has no such sign
};

struct tFont {
    std::uint16_t count = 0;
    std::uint16_t first = 0;  // character code of the first glyph
    std::uint8_t widest = 0;
    std::int8_t height = 0;
    std::int8_t bias = 0;      // taken off every glyph's left
    std::int8_t baseline = 0;  // rows from the line's lowest row down to the baseline
    const tGlyph* glyphs = nullptr;
    const std::uint32_t* bits = nullptr;
};

// 0 plain, 1 fixed width, 2 bold with badges, 3 symbols, 4 Far East; 5 to 14 are for languages with other scripts,
// which bring them.
inline constexpr int kFonts = 15;
inline constexpr int kFirstLanguageFont = 5;
inline constexpr int kNoFont = 17;

extern const tFont kBuiltInFonts[5];

const tFont& GetFont(int font);  // an empty font for a number that doesn't exist

struct tSign {
    const tFont& font;
    const tGlyph& glyph;
};
// A code that the font lacks gives the box that stands for missing signs.
tSign GetSign(int code, int font);

// The letter after ESC f: v l x g s f for the built-in fonts, 1 to 9 and A for the others; anything else is kNoFont.
int FontFromLetter(char letter);
std::string FontEscape(int font);  // ESC f and that letter; empty for a font that doesn't exist

// Takes a language's font and answers its number, or kNoFont when none is free or the block isn't a sound font.
// Little-endian: u16 count, u16 first code, u8 widest, i8 height, i8 bias, i8 baseline, 12 unused bytes; then for each
// glyph u32 byte offset of its picture, u8 width, u8 height, i8 left, i8 up, i8 advance, 3 unused bytes; then the
// pictures in whole 32-bit words. Callers hold the lock of all drawing, here and when they take the font out.
int InstallFont(std::span<const std::uint8_t> block);
void UninstallFont(int font);

}  // namespace orvista
