#pragma once

// Sums over samples, from which averages, areas and effective values follow.

#include <cstdint>
#include <span>

#include "analysis/edges/measurement_source.h"

namespace orvista {

// Of samples that aren't holes, in measurement codes.
struct tCodeSums {
    std::int64_t count = 0;
    std::int64_t sum = 0;
    std::int64_t squares = 0;
};
tCodeSums SumCodes(std::span<const std::int16_t> codes);

// The same in the source's unit. Squares are taken from the mean, so that a large offset costs no digits.
struct tMoments {
    double count = 0;
    double mean = 0;
    double squares = 0;

    double Deviation() const;  // the effective value without the mean
    double EffectiveValue() const;
};
tMoments ToVolts(const tCodeSums& sums, const tWaveLevels& levels);
tMoments operator+(const tMoments& a, const tMoments& b);  // of all samples together

}  // namespace orvista
