#pragma once

// Noise that can be read anywhere and again: a fixed set of rows of 64 values between -1 and 1. A seed and a row's
// number choose the row. Each row knows its extremes and its sum, so that whole rows need not be walked.

#include <array>
#include <cstdint>

namespace board {

constexpr int rowLength = 64;

struct alignas(64) NoiseRow {
    std::array<float, rowLength> values;
    float min, max, sum;
};

enum class NoiseKind { uniform, normal };  // normal: a bell cut off at three sigma

const NoiseRow& NoiseRowAt(NoiseKind kind, std::uint64_t seed, std::int64_t row);

// A well mixed number of two; the board's only source of chance.
std::uint64_t Mix(std::uint64_t seed, std::uint64_t number);

}  // namespace board
