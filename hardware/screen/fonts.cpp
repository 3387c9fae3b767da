/*
 * Finds the font and glyph for a character code, and manages the slots for language fonts.
 * InstallFont has Parse turn a block of bytes into glyphs and bits, then keeps them in the first
 * free slot; GetFont and GetSign read from there or from the built-in fonts. Nothing here locks,
 * so installing and removing must not overlap with drawing.
 */
#include "hardware/screen/fonts.h"

#include <array>
#include <string_view>
#include <vector>

namespace orvista {
namespace {

// A letter's place is its font's number: 's' is 3, '1' is 5, 'A' is 14. The order must not change.
constexpr std::string_view kLetters = "vlgsf123456789A";
constexpr std::size_t kHeaderSize = 20;
constexpr std::size_t kGlyphSize = 12;
constexpr std::uint32_t kNoPicture = 0xFFFFFFFF;
constexpr int kMissingSign = 144;  // of font 1

// Owns the storage that the font's glyph and bit pointers refer to.
struct tLanguageFont {
    tFont font;
    std::vector<tGlyph> glyphs;
    std::vector<std::uint32_t> bits;
};

std::array<tLanguageFont, kFonts - kFirstLanguageFont>& LanguageFonts() {
    static std::array<tLanguageFont, kFonts - kFirstLanguageFont> fonts;
    return fonts;
}

// Doesn't check the range: callers make sure that at + bytes lies within the block. The bytes 34
// 12 (hex) give 0x1234.
std::uint32_t Number(std::span<const std::uint8_t> block, std::size_t at, int bytes) {
    std::uint32_t value = 0;
    for (int i = 0; i < bytes; i++) value |= std::uint32_t{block[at + i]} << 8 * i;
    return value;
}

bool Parse(std::span<const std::uint8_t> block, tLanguageFont& result) {
    if (block.size() < kHeaderSize) return false;
    tFont& font = result.font;
    font.count = static_cast<std::uint16_t>(Number(block, 0, 2));
    font.first = static_cast<std::uint16_t>(Number(block, 2, 2));
    font.widest = block[4];
    font.height = static_cast<std::int8_t>(block[5]);
    font.bias = static_cast<std::int8_t>(block[6]);
    font.baseline = static_cast<std::int8_t>(block[7]);
    const std::size_t pictures = kHeaderSize + kGlyphSize * font.count;
    // A count of zero must be refused, because InstallFont takes it as the mark of a free slot.
    if (font.count == 0 || font.height <= 0 || pictures > block.size()) return false;

    result.bits.resize((block.size() - pictures) / 4);
    for (std::size_t i = 0; i < result.bits.size(); i++) result.bits[i] = Number(block, pictures + 4 * i, 4);
    for (std::size_t i = 0; i < font.count; i++) {
        const std::size_t at = kHeaderSize + kGlyphSize * i;
        const std::uint32_t offset = Number(block, at, 4);
        tGlyph glyph{offset / 4,
                     block[at + 4],
                     block[at + 5],
                     static_cast<std::int8_t>(block[at + 6]),
                     static_cast<std::int8_t>(block[at + 7]),
                     static_cast<std::int8_t>(block[at + 8])};
        // A sign without a picture, such as a space, keeps only its advance. Offset and size
        // become zero so that the range check below passes.
        if (offset == kNoPicture) glyph = {0, 0, 0, 0, 0, glyph.advance};
        // Rounded up to whole words: 10 x 13 pixels are 130 bits and take 5 words.
        const std::size_t words = (std::size_t{glyph.width} * glyph.height + 31) / 32;
        if (glyph.advance < 0 || glyph.offset + words > result.bits.size()) return false;
        result.glyphs.push_back(glyph);
    }
    return true;
}

}  // namespace

const tFont& GetFont(int font) {
    static const tFont none;
    if (font < 0 || font >= kFonts) return none;
    return font < kFirstLanguageFont ? kBuiltInFonts[font] : LanguageFonts()[font - kFirstLanguageFont].font;
}

tSign GetSign(int code, int font) {
    // A negative char arrives sign-extended: 0xFFFFFFE4 becomes 0xE4 again.
    if ((code & 0xFF00) == 0xFF00) code &= 0xFF;
    const tFont& wanted = GetFont(font);
    const int index = code - wanted.first;
    // The result refers into the font itself, so it must not be kept beyond UninstallFont.
    if (index >= 0 && index < wanted.count && wanted.glyphs[index].advance != 0) return {wanted, wanted.glyphs[index]};
    const tFont& fixed = kBuiltInFonts[1];
    return {fixed, fixed.glyphs[kMissingSign - fixed.first]};
}

int FontFromLetter(char letter) {
    if (letter == 'x') return 1;
    const std::size_t font = kLetters.find(letter);
    return letter == '\0' || font == kLetters.npos ? kNoFont : static_cast<int>(font);
}

std::string FontEscape(int font) {
    if (font < 0 || font >= kFonts) return {};
    return {'\x1b', 'f', kLetters[font]};
}

int InstallFont(std::span<const std::uint8_t> block) {
    auto& fonts = LanguageFonts();
    for (std::size_t slot = 0; slot < fonts.size(); slot++) {
        if (fonts[slot].font.count != 0) continue;
        tLanguageFont font;
        if (!Parse(block, font)) return kNoFont;
        // Only a font that parsed completely reaches the slot. Parse leaves both pointers null;
        // they are set once the vectors are in their final place.
        fonts[slot] = std::move(font);
        fonts[slot].font.glyphs = fonts[slot].glyphs.data();
        fonts[slot].font.bits = fonts[slot].bits.data();
        return kFirstLanguageFont + static_cast<int>(slot);
    }
    return kNoFont;
}

void UninstallFont(int font) {
    // Frees the storage and sets the count to zero, which makes the slot available again. Built-in
    // fonts are left alone.
    if (font >= kFirstLanguageFont && font < kFonts) LanguageFonts()[font - kFirstLanguageFont] = {};
}

}  // namespace orvista
