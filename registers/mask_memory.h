#pragma once

// The mask that the ASICs compare waveforms with, at hwm_base. Each column has a word with its limits, and from
// maskBlocksAt on a word with two blocks in the middle of the screen. A waveform fails above the upper limit, below the
// lower one, and between the rows of a block: never at them.

#include <cstdint>

#include "registers/bit_field.h"

namespace reg {

constexpr int maskColumns = 1024;  // of which the screen shows 640
constexpr std::uint32_t maskBlocksAt = 0x2000;

constexpr Field<> lowerLimit{0, 8}, upperLimit{8, 8};
constexpr std::uint32_t MaskLimits(int upper, int lower) {
    return upperLimit(upper) | lowerLimit(lower);
}
constexpr Field<> firstBlockLower{0, 8}, firstBlockUpper{8, 8}, secondBlockLower{16, 8}, secondBlockUpper{24, 8};
constexpr std::uint32_t MaskBlocks(int lower1, int upper1, int lower2, int upper2) {
    return firstBlockLower(lower1) | firstBlockUpper(upper1) | secondBlockLower(lower2) | secondBlockUpper(upper2);
}

// cx_hwm_test_enab
constexpr std::uint32_t maskOfPeaks = 1, maskCompares = 4;

// mask_config, of all channels or of those whose bits follow
constexpr std::uint32_t maskShown = 1;

}  // namespace reg
