#pragma once

// How rare failures are, in standard deviations of a process that may drift by 1.5 of them.

#include <cstdint>

namespace orvista {

// How many tests without a failure it takes to claim that much. 0.1 to 9.3 in steps of 0.1; 1 for anything else.
std::uint64_t TestsForSigma(double sigma);

// What these tests show, and what they would if none had failed.
double SigmaOf(std::uint64_t failed, std::uint64_t tested);
inline double BestSigma(std::uint64_t tested) {
    return SigmaOf(0, tested);
}

}  // namespace orvista
