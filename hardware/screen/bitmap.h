#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "hardware/screen/drawing.h"

namespace orvista {

// A picture as a complete BMP file in memory: 8 bits a pixel with a palette, or 24 bits.
class cBitmap {
public:
    // What is drawn may be turned by 90 degrees: the drawing's top then lies at the file's right edge. Sizes and places
    // of all drawing are the upright ones.
    bool Create(int width, int height, int bitsPerPixel, bool turned = false);
    bool Load(std::span<const std::uint8_t> file);  // an uncompressed BMP file; false, and empty, for anything else
    void Clear() { *this = cBitmap(); }

    bool IsValid() const { return !mData.empty(); }
    std::span<const std::uint8_t> Data() const { return mData; }
    int Width() const { return mWidth; }  // of the file
    int Height() const { return mHeight; }
    int GetBitsPerPixel() const { return mBits; }
    Rgb GetPixel(int x, int y) const;  // of the file, from its top left
    // A line from the top, as the file holds it: palette numbers, or blue, green and red.
    const std::uint8_t* Row(int y) const {
        return &mData[PixelStart() + RowBytes() * static_cast<std::size_t>(mHeight - 1 - y)];
    }

    void SetPalette(std::span<const Rgb, 256> palette);
    void SetIndexRow(int y, std::span<const std::uint8_t> pixels);
    void SetRgbRow(int y, std::span<const Rgb> pixels);

    // A colour for both kinds of pictures.
    struct tInk {
        std::uint8_t index;
        Rgb rgb;
    };
    void FillRect(const Rect& rect, const tInk& ink);
    void DrawText(std::string_view text, int x, int y, int font,
                  const tInk& ink);  // without escape codes; y = lowest row

private:
    std::uint8_t* At(int x, int y);  // of the drawing; null outside
    void Set(int x, int y, const tInk& ink);
    std::ptrdiff_t Step() const;
    std::size_t RowBytes() const { return static_cast<std::size_t>(mWidth * mBits + 31) / 32 * 4; }
    std::size_t PixelStart() const { return mBits == 8 ? 54 + 1024 : 54; }

    std::vector<std::uint8_t> mData;
    int mWidth = 0;
    int mHeight = 0;
    int mBits = 0;
    bool mTurned = false;
};

}  // namespace orvista
