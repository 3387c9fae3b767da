#pragma once

// How an ASIC lays its channels out in display memory and draws them, by the channels that are shown.

#include <array>
#include <cstdint>

namespace orvista {

struct tPlotMode {
    std::uint16_t memoryA, memoryB;        // four fields of 3 bits
    std::array<std::uint8_t, 4> channels;  // plot mode of each; 0 draws nothing
    std::uint8_t sumShifts;                // four fields of 2 bits
};

// `shown` has a bit for each of the ASIC's channels; `sharing` is how many of them share a converter: 1, 2 or 4.
const tPlotMode& FindPlotMode(unsigned shown, int sharing);

}  // namespace orvista
