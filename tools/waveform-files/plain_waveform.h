#pragma once

// What the instrument and the program that writes and reads its HDF5 files give each other: for each signal a head and
// its samples, one behind the other in a plain file.

#include <cstdint>

namespace orvista {

struct tPlainWaveform {
    static constexpr std::uint32_t mark = 0x31465750;  // "PWF1"
    static constexpr std::uint64_t mostSamples = 65'536;

    std::uint32_t magic = mark;
    std::uint32_t isDigital = 0;  // samples are 16-bit numbers, a bit a channel; else 32-bit floats, NaN for a hole
    char name[32] = {};           // texts end with a zero
    char label[48] = {};
    char xUnit[16] = {};
    char yUnit[16] = {};
    double xOrigin = 0, xIncrement = 1;                  // of the first sample, and from one to the next
    double yOrigin = 0, yIncrement = 1, yReference = 0;  // volts = (code - reference) * increment + origin
    double yScale = 1, yOffset = 0;                      // as it was shown: a division, and the middle of the screen
    double ofClipped = 0;                                // 1: computed of a signal beyond its channel's range
    double isFaster = 0;                                 // 1: than its points, which are an alias of it
    std::uint64_t samples = 0;

    std::uint64_t Bytes() const { return samples * (isDigital ? sizeof(std::uint16_t) : sizeof(float)); }
};

}  // namespace orvista
