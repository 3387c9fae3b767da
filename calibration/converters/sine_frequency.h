#pragma once

// The frequency of a sine in a converter's samples.

#include <cstdint>
#include <optional>
#include <span>

namespace orvista {

struct tSineFrequency {
    double frequency;                      // Hz
    double shortestPeriod, longestPeriod;  // seconds
    int lowest, highest;                   // codes
};
// Nothing without two periods.
std::optional<tSineFrequency> EstimateSineFrequency(std::span<const std::uint8_t> codes, double sampleRate);

}  // namespace orvista
