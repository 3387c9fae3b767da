#pragma once

// The inner loops of the sampler: a row of levels of each shape, levels to codes, extremes of codes.

#include <cstddef>
#include <cstdint>

#include "board/noise_rows.h"

namespace board {

// For each sample of a row a number by chance, from 0 to just below `count`.
struct Chances {
    const float* row;
    float half;

    Chances(const NoiseRow& random, std::int64_t count)
        : row(random.values.data()), half(static_cast<float>(count) * 0.4999999f) {}
    std::int64_t Of(int k) const { return static_cast<std::int64_t>((row[k] + 1) * half); }
};

// Samples of a periodic shape: the distance of the first one from the shape's peak and that between two of them, as
// parts of the period, 2^32 being all of it. Each one may come later by a number of units.
struct Phases {
    std::uint32_t first, step, unit = 0;
    const Chances* late = nullptr;
};

// offset + amplitude x cosine, to 1/9000 of the amplitude: a hundredth of a code on a full screen.
void CosineRow(const Phases& places, float offset, float amplitude, float* levels);

// low + swing x (top - slope x distance), the bracket kept between 0 and 1.
void TrapezoidRow(const Phases& places, float top, float slope, float low, float swing, float* levels);

// A straight line: it rises from sample to sample, and for each unit that one comes later.
void LineRow(float start, float rise, float riseOfUnit, const Chances* late, float* levels);

// offset + gain x what stands in a table of 2^bits levels, the first sample's place counted from its start.
void TableRow(const Phases& places, const float* table, int bits, float offset, float gain, float* levels);

// codes[k] = zero + gain x levels[k] + noise[k], to the nearest code of 1 to 255.
void DigitiseRow(const float* levels, const float* noise, float zero, float gain, std::uint8_t* codes);
void DigitiseLevel(float level, const float* noise, std::uint8_t* codes);  // the same for a constant one, in codes

// Successive approximation: the twelve raw bits of zero + gain x levels[k] + noise x noises[k]. From the highest bit
// down, each one whose weight is reached is set, and its weight taken off.
void ApproximateRow(const float* levels, const float* noises, float zero, float gain, float noise, const float* weights,
                    std::uint32_t* bits);

struct CodeRange {
    std::uint8_t min = 255, max = 0;
};
CodeRange ExtremeCodes(const std::uint8_t* codes, std::size_t count);
// Those of the `run` codes from each one on, a power of two, as far as they reach.
void ExtremesOfRuns(const std::uint8_t* codes, std::size_t count, std::size_t run, std::uint8_t* lows,
                    std::uint8_t* highs);

}  // namespace board
