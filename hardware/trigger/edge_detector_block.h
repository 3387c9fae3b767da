#pragma once

// Two edge detectors. Each gives a pulse at any of the edges that it looks for on the trigger input bus.

#include <array>
#include <span>

#include "hardware/frontend/trigger_inputs.h"
#include "hardware/trigger/trigger_block.h"

namespace orvista {

class cHoskarTrigEdgeBlock : public cHoskarTrigBlock {
public:
    void SetDefaults() override;
    void Write() override;

    // The detectors are 1 and 2. Falling, rising and either edge; an alternating slope adds nothing.
    void ClearDetector(int detector);
    void SetDetectorEdge(int detector, eChanId source, eSlope slope);  // this one alone
    void AddSourceEdge(int detector, eChanId source, eSlope slope, int comparator = 0);
    // Either edge of a source or of any bit of a digital bus, and nothing else.
    void SetAnyEdge(int detector, eChanId source, std::span<const cSourceSet, 2> busBits);
    // The same with a comparator of its own for the falling edge, so that both edges count at the set level.
    void SetAnyEdgeClock(int detector, eChanId source, std::span<const cSourceSet, 2> busBits);
    void SetEdgeDelay(int code) { mDelay = static_cast<std::uint32_t>((code & 3) * 5); }

    std::uint32_t UsedInputs() const;

private:
    struct tDetector {
        std::uint32_t rising = 0, falling = 0;
    };
    std::array<tDetector, 2> mDetectors;
    std::uint32_t mDelay = 0;
};

}  // namespace orvista
