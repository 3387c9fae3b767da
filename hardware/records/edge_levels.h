#pragma once

#include <cstdint>

#include "hardware/records/waveform_buffers.h"

namespace orvista {

// The sample codes that an edge finder compares with: the thresholds, kept apart and inside the converter's range, and
// the hysteresis around the outer two.
struct tEdgeLevelCodes {
    int low = 0;
    int middle = 0;
    int high = 0;
    int lowBelow = 0;
    int lowAbove = 0;
    int highBelow = 0;
    int highAbove = 0;
    bool operator==(const tEdgeLevelCodes&) const = default;
};
tEdgeLevelCodes GetEdgeLevelCodes(const tWaveBuffer& buffer);

}  // namespace orvista
