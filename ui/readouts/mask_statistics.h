#pragma once

// The mask test's counts in words.

#include <cstdint>
#include <string>

#include "applications/mask_test/mask_test.h"

namespace orvista {

std::string FormatMaskCount(std::uint64_t count);                         // "999,999", "1.00000M"
std::string FormatMaskRate(std::uint64_t failed, std::uint64_t tested);   // "0.0250%"
std::string FormatMaskSigma(std::uint64_t failed, std::uint64_t tested);  // as it is, and if none had failed: "4.5:5.0"
std::string FormatMaskTime(double seconds);                               // "00:01:00.0"
// Nothing has passed where no region could be compared.
const char* MaskStatusText(const tMaskStatistics& counts, eMaskReach reach);

// Those that are tested and on.
cSourceSet TestedChannels();

}  // namespace orvista
