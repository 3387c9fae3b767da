/*
 * Keeps a whole BMP file in one byte vector, so the picture can be handed out at any time without
 * a conversion step. Create lays down header, zeroed palette and zeroed pixels; Load checks a
 * foreign file and copies its parts into such a fresh layout. The drawing calls reach pixels
 * through At, which does the turning, the bottom-up row order and the clipping. On an empty bitmap
 * At gives null, so drawing then does nothing.
 */
#include "hardware/screen/bitmap.h"

#include <algorithm>

#include "hardware/screen/fonts.h"

namespace orvista {
namespace {

// Small enough for width times bits to stay within an int: 8192 * 24 = 196608.
constexpr int kLargest = 8192;  // pixels a side
constexpr std::uint32_t kPixelsPerMetre = 3780;

// Lowest byte first, as BMP wants it: 0x4D42 becomes 42 4D, the letters "BM".
void Put(std::span<std::uint8_t> data, std::size_t at, std::uint32_t value, int bytes) {
    for (int i = 0; i < bytes; i++) data[at + i] = static_cast<std::uint8_t>(value >> 8 * i);
}

void PutRgb(std::uint8_t* pixel, Rgb rgb) {
    pixel[0] = rgb.blue;
    pixel[1] = rgb.green;
    pixel[2] = rgb.red;
}

// Doesn't check bounds; Load makes sure of 54 bytes before it reads the first field.
std::uint32_t Number(std::span<const std::uint8_t> data, std::size_t at, int bytes) {
    std::uint32_t value = 0;
    for (int i = 0; i < bytes; i++) value |= std::uint32_t{data[at + i]} << 8 * i;
    return value;
}

}  // namespace

// A failed call leaves the bitmap empty, as Clear comes before the checks. Turned, an upright 800
// x 480 drawing becomes a file 480 wide and 800 high.
bool cBitmap::Create(int width, int height, int bitsPerPixel, bool turned) {
    Clear();
    if (width < 1 || height < 1 || width > kLargest || height > kLargest) return false;
    if (bitsPerPixel != 8 && bitsPerPixel != 24) return false;
    mWidth = turned ? height : width;
    mHeight = turned ? width : height;
    mBits = bitsPerPixel;
    mTurned = turned;
    const std::size_t start = PixelStart();
    // Rows are padded to four bytes: 5 pixels of 24 bits take 15 bytes and occupy 16.
    const std::size_t pixels = RowBytes() * static_cast<std::size_t>(mHeight);
    // The zeros also serve as header fields that the table leaves out, such as "no compression" at
    // 30.
    mData.assign(start + pixels, 0);
    const std::uint32_t colours = mBits == 8 ? 256 : 0;
    const struct {
        std::size_t at;
        std::uint32_t value;
        int bytes;
    } header[] = {
        {0, 0x4D42, 2},
        {2, static_cast<std::uint32_t>(mData.size()), 4},
        {10, static_cast<std::uint32_t>(start), 4},
        {14, 40, 4},
        {18, static_cast<std::uint32_t>(mWidth), 4},
        {22, static_cast<std::uint32_t>(mHeight), 4},
        {26, 1, 2},
        {28, static_cast<std::uint32_t>(mBits), 2},
        {34, static_cast<std::uint32_t>(pixels), 4},
        {38, kPixelsPerMetre, 4},
        {42, kPixelsPerMetre, 4},
        {46, colours, 4},
        {50, colours, 4},
    };
    for (const auto& field : header) Put(mData, field.at, field.value, field.bytes);
    return true;
}

bool cBitmap::Load(std::span<const std::uint8_t> file) {
    Clear();
    // Compression must be 0, and the info header may be longer than the usual 40 bytes.
    if (file.size() < 54 || Number(file, 0, 2) != 0x4D42 || Number(file, 14, 4) < 40 || Number(file, 30, 4) != 0) {
        return false;
    }
    const std::uint32_t start = Number(file, 10, 4);
    const std::uint32_t width = Number(file, 18, 4);
    const std::uint32_t height = Number(file, 22, 4);
    const auto bits = static_cast<int>(Number(file, 28, 2));
    // Compared unsigned, before the cast to int: a negative height, which marks a top-down file,
    // looks huge and is refused here.
    if (width > kLargest || height > kLargest) return false;
    if (!Create(static_cast<int>(width), static_cast<int>(height), bits)) return false;
    const std::size_t pixels = RowBytes() * height;
    const std::size_t palette = bits == 8 ? 1024 : 0;
    // The palette follows the info header, whatever its length: with one of 124 bytes it starts at
    // 138, yet it is stored at 54.
    const std::size_t paletteStart = 14 + std::size_t{Number(file, 14, 4)};
    // The first test keeps the subtraction in the second from wrapping around.
    if (start > file.size() || file.size() - start < pixels || paletteStart + palette > file.size()) {
        Clear();
        return false;
    }
    std::copy_n(file.begin() + static_cast<std::ptrdiff_t>(paletteStart), palette, mData.begin() + 54);
    // Rows can be copied as one block, since both files store them bottom up with the same
    // padding.
    std::copy_n(file.begin() + start, pixels, mData.begin() + static_cast<std::ptrdiff_t>(PixelStart()));
    return true;
}

Rgb cBitmap::GetPixel(int x, int y) const {
    if (x < 0 || y < 0 || x >= mWidth || y >= mHeight) return {};
    const std::uint8_t* row = Row(y);
    // Palette entries take four bytes, so index 3 is found at 54 + 12 = 66. Both kinds store blue
    // first, hence the reversed order below.
    const std::uint8_t* pixel = mBits == 8 ? &mData[54 + std::size_t{4} * row[x]] : row + 3 * x;
    return {pixel[2], pixel[1], pixel[0]};
}

void cBitmap::SetPalette(std::span<const Rgb, 256> palette) {
    if (mBits != 8) return;
    for (std::size_t i = 0; i < palette.size(); i++) {
        // Put writes the lowest byte first, which gives blue, green, red and a zero.
        Put(mData, 54 + 4 * i,
            std::uint32_t{palette[i].red} << 16 | std::uint32_t{palette[i].green} << 8 | palette[i].blue, 4);
    }
}

// Files store their rows from the bottom up.
std::uint8_t* cBitmap::At(int x, int y) {
    // In a turned file 480 wide, the drawing's point (10, 0) lands in column 479, row 10.
    const int column = mTurned ? mWidth - 1 - y : x;
    const int row = mTurned ? x : y;
    if (column < 0 || row < 0 || column >= mWidth || row >= mHeight) return nullptr;
    return &mData[PixelStart() + RowBytes() * static_cast<std::size_t>(mHeight - 1 - row) +
                  static_cast<std::size_t>(column * mBits / 8)];
}

void cBitmap::Set(int x, int y, const tInk& ink) {
    std::uint8_t* pixel = At(x, y);
    if (pixel) mBits == 8 ? void(*pixel = ink.index) : PutRgb(pixel, ink.rgb);
}

// From one pixel of the drawing to the next one on its right.
std::ptrdiff_t cBitmap::Step() const {
    // Turned, a step to the right is one file row down, which lies earlier in memory because of
    // the bottom-up order.
    return mTurned ? -static_cast<std::ptrdiff_t>(RowBytes()) : mBits / 8;
}

void cBitmap::SetIndexRow(int y, std::span<const std::uint8_t> pixels) {
    std::uint8_t* pixel = At(0, y);
    // With both ends inside, the loop needs no check per pixel. A row that is too long is dropped
    // whole, and an empty one fails here because its end is at -1.
    if (!pixel || mBits != 8 || !At(static_cast<int>(pixels.size()) - 1, y)) return;
    const std::ptrdiff_t step = Step();
    for (std::size_t x = 0; x < pixels.size(); x++, pixel += step) *pixel = pixels[x];
}

void cBitmap::SetRgbRow(int y, std::span<const Rgb> pixels) {
    std::uint8_t* pixel = At(0, y);
    if (!pixel || mBits != 24 || !At(static_cast<int>(pixels.size()) - 1, y)) return;
    const std::ptrdiff_t step = Step();
    for (std::size_t x = 0; x < pixels.size(); x++, pixel += step) PutRgb(pixel, pixels[x]);
}

// Right and bottom edges belong to the rectangle; Set drops what lies outside the picture.
void cBitmap::FillRect(const Rect& rect, const tInk& ink) {
    for (int y = rect.top; y <= rect.bottom; y++) {
        for (int x = rect.left; x <= rect.right; x++) Set(x, y, ink);
    }
}

void cBitmap::DrawText(std::string_view text, int x, int y, int font, const tInk& ink) {
    for (const char c : text) {
        const tSign sign = GetSign(static_cast<std::uint8_t>(c), font);
        const tGlyph& glyph = sign.glyph;
        // Puts the glyph's last row at y + baseline - up.
        const int top = y + sign.font.baseline - glyph.height - glyph.up + 1;
        for (int bit = 0; bit < glyph.width * glyph.height; bit++) {
            // Glyph rows follow each other without padding, highest bit first: bit 33 is the
            // second highest bit of the second word.
            if (!(sign.font.bits[glyph.offset + bit / 32] >> (31 - bit % 32) & 1)) continue;
            Set(x + glyph.left + bit % glyph.width, top + bit / glyph.width, ink);
        }
        x += glyph.advance;
    }
}

}  // namespace orvista
