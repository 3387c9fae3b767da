#pragma once

#include <cstdint>
#include <vector>

namespace orvista {

// The waveforms of a moment as a picture, to be shown behind others: a bit a pixel, the panel's whole width, one line
// for each of the grid.
class cWfmTrace {
public:
    static constexpr int kWidth = 800;
    static constexpr int kHeight = 398;
    static constexpr int kWordsPerLine = kWidth / 32;

    bool IsLit(int x, int y) const { return mWords[y * kWordsPerLine + x / 32] >> (31 - x % 32) & 1; }
    std::uint32_t* Line(int y) { return &mWords[y * kWordsPerLine]; }
    const std::uint32_t* Line(int y) const { return &mWords[y * kWordsPerLine]; }

private:
    std::vector<std::uint32_t> mWords = std::vector<std::uint32_t>(kWordsPerLine * kHeight);
};

}  // namespace orvista
