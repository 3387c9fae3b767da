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

using NoiseRows = std::array<NoiseRow, 256>;  // chosen by the top eight bits of a product
extern const std::array<NoiseRows, 2> noiseRows;

inline const NoiseRow& NoiseRowAt(NoiseKind kind, std::uint64_t seed, std::int64_t row) {
    const std::uint64_t mixed = (seed + static_cast<std::uint64_t>(row) * 0x9E3779B97F4A7C15u) * 0xBF58476D1CE4E5B9u;
    return noiseRows[kind == NoiseKind::normal][mixed >> 56];
}

// A well mixed number of two; the board's only source of chance.
std::uint64_t Mix(std::uint64_t seed, std::uint64_t number);

}  // namespace board
