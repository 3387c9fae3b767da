#pragma once

// What the panels tell of an analog channel beside its scale.

#include <cstdint>
#include <string>

namespace orvista {

struct tChannelSummary {
    bool bwLimit = false;
    bool fiftyOhm = false;
    std::uint8_t colour = 0;
    std::string offset;
    std::string probeRatio;  // "10.0:1"
    std::string coupling;    // "DC"
};
tChannelSummary FillChannelSummary(int channel);

}  // namespace orvista
