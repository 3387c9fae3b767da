#pragma once

// The tables that the generator plays, one for each shape.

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

}  // namespace orvista
