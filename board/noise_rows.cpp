#include "board/noise_rows.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace board {

namespace {

double Uniform(std::uint64_t number) {
    return static_cast<double>(number >> 11) * 0x1p-52 - 1;
}

// Twelve uniform values make a good bell; one in three hundred lies beyond three sigma and is drawn anew.
double Normal(std::uint64_t number) {
    for (std::uint64_t attempt = 0;; ++attempt) {
        double sum = 0;
        for (std::uint64_t i = 0; i < 12; ++i) sum += Uniform(Mix(number, attempt * 12 + i));
        const double value = sum / 2 / 3;  // the sum's sigma is 2
        if (std::abs(value) <= 1) return value;
    }
}

NoiseRows MakeRows(NoiseKind kind) {
    NoiseRows rows;
    std::uint64_t number = 0;
    for (NoiseRow& row : rows) {
        for (float& value : row.values) {
            const std::uint64_t random = Mix(kind == NoiseKind::normal ? 1 : 2, number++);
            value = static_cast<float>(kind == NoiseKind::normal ? Normal(random) : Uniform(random));
        }
        // Without a mean of its own a row can't pull the average of a level.
        const float mean = std::accumulate(row.values.begin(), row.values.end(), 0.0f) / rowLength;
        for (float& value : row.values) value = std::clamp(value - mean, -1.0f, 1.0f);
        const auto [min, max] = std::minmax_element(row.values.begin(), row.values.end());
        row.min = *min;
        row.max = *max;
        row.sum = std::accumulate(row.values.begin(), row.values.end(), 0.0f);
    }
    return rows;
}

}  // namespace

// Made before there are threads, so that none has to ask for each row whether they are.
const std::array<NoiseRows, 2> noiseRows{MakeRows(NoiseKind::uniform), MakeRows(NoiseKind::normal)};

std::uint64_t Mix(std::uint64_t seed, std::uint64_t number) {
    std::uint64_t x = seed * 0x9E3779B97F4A7C15u + number + 0x632BE59BD9B4E019u;
    x = (x ^ (x >> 30)) * 0xBF58476D1CE4E5B9u;
    x = (x ^ (x >> 27)) * 0x94D049BB133111EBu;
    return x ^ (x >> 31);
}

}  // namespace board
