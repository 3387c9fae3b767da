#pragma once

// The tables that the generator plays, one for each shape.

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "hardware/generator/generator_settings.h"

namespace orvista {

// A table and how to play it.
struct tWaveformTable {
    std::vector<std::int16_t> codes;
    double step = 0;  // points in 10 ns
    bool interpolate = true;
    std::uint32_t count1 = 1, count2 = 0;  // with a second count, each of the two points is played that many times
};

// `arbitrary` is the user's own table.
tWaveformTable MakeTable(const tWavegenSettings& settings, std::span<const std::int16_t> arbitrary);

// From zero + half a sine; the phase in degrees. The top is half the distance from lowest to highest code above zero.
std::vector<std::int16_t> MakeSineTable(int points, double phase, int max, int zero, int min);

// Which codes a shape uses, and the offset in volts up to which its smaller output ranges have room.
struct tShapeCodes {
    int max, min, zero, span;
    double offsetLimit;
};
const tShapeCodes& ShapeCodes(eFgenSig shape);

// What the output's low-pass takes of the shape at a frequency: its gain grows by this factor.
double FlatnessCorrection(eFgenSig shape, double frequency);

// Edges and the shortest pulses of squares, 5 ns a value. They are steeper than what comes out.
struct tSquareTemplates {
    using tEdge = std::array<std::int16_t, 10>;
    using tPulse = std::array<std::int16_t, 20>;
    tEdge rising{-419, -426, -477, -460, -204, 202, 458, 475, 424, 417};
    tEdge falling{417, 424, 475, 458, 202, -204, -460, -477, -426, -419};
    // 20, 30 and 40 ns; upwards, then downwards.
    // clang-format off
    std::array<tPulse, 3> up{{
        {-417, -426, -468, -468, -209, 203, 509, 509, 203, -209, -468, -468, -426, -417, -426, -426, -426, -426, -426, -426},
        {-417, -426, -468, -468, -205, 203, 467, 467, 467, 467, 203, -205, -468, -468, -426, -417, -426, -426, -426, -426},
        {-417, -426, -468, -468, -205, 203, 467, 467, 416, 416, 467, 467, 203, -205, -468, -468, -426, -417, -426, -426},
    }};
    std::array<tPulse, 3> down{{
        {416, 424, 467, 467, 207, -205, -511, -511, -205, 207, 467, 467, 424, 416, 424, 424, 424, 424, 424, 424},
        {416, 424, 467, 467, 203, -205, -468, -468, -468, -468, -205, 203, 467, 467, 424, 416, 424, 424, 424, 424},
        {416, 424, 467, 467, 203, -205, -468, -468, -417, -417, -468, -468, -205, 203, 467, 467, 424, 416, 424, 424},
    }};
    // clang-format on
};
tSquareTemplates& SquareTemplates();

}  // namespace orvista
