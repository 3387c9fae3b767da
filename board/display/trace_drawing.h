#pragma once

// One analog channel's columns into the graticule: codes to rows, a bar for each column, joined to its neighbour, and
// as bright as its pixels are often hit.

#include <array>
#include <span>
#include <vector>

#include "board/bucket_reducer.h"
#include "board/display/waveform_plane.h"

namespace board {

// Screen codes count from the bottom, 25 a division; each takes two rows of the panel.
constexpr int RowOfCode(int code) {
    return WaveformPlane::top + 2 * (227 - code);
}
constexpr int CodeOfRow(int y) {
    return 227 - (y - WaveformPlane::top) / 2;
}

// Where the register words put each code. Codes outside of the window are just beyond its limits.
class CodeRows {
public:
    static constexpr int hole = -2;

    struct Scale {
        int gain = 128;  // 128 = 1
        int offset = 0;
        int lowest = 0, highest = 255;  // of the window
        bool mirrored = false;
    };
    explicit CodeRows(const Scale& scale);

    int At(std::uint8_t code) const { return mRows[code]; }  // code 0 is a hole
    float Exactly(float code) const;                         // with the fraction that rows have no place for
    int lowest, highest;

private:
    Scale mScale;
    std::array<std::int16_t, 256> mRows;
};

// How brightness follows from the share of a column's samples that hit a pixel.
class Grading {
public:
    explicit Grading(std::uint32_t configuration);
    std::uint8_t Level(float share) const;

private:
    std::array<std::uint8_t, 256> mLevels;
};

// Rows that a trace touches in a column, both inclusive. A column may have several bars.
struct Bar {
    int column, low, high;
};
// All bars of a trace: its picture without the light, in a fraction of the time.
void CollectBars(std::span<const Column> points, const Buckets& columns, const CodeRows& rows, bool joined,
                 std::vector<Bar>& bars);

void DrawTrace(std::span<const Column> points, const Buckets& columns, const CodeRows& rows, const Grading& grading,
               bool joined, int channel, WaveformPlane& plane);

}  // namespace board
