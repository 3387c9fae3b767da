#pragma once

// By how much the hardware triggers before (-) or after the event itself, in counts of 312.5 fs: calibration factors by
// the way that a trigger takes.

#include <cstdint>

#include "hardware/frontend/trigger_inputs.h"

namespace orvista {

struct tTrigDelay {
    std::int32_t counts = 0;
    std::int32_t found = 0;  // of them: what a calibration found beyond the way's own latency

    bool operator==(const tTrigDelay&) const = default;
    friend tTrigDelay operator+(tTrigDelay a, tTrigDelay b) { return {a.counts + b.counts, a.found + b.found}; }
    friend tTrigDelay operator-(tTrigDelay a, tTrigDelay b) { return {a.counts - b.counts, a.found - b.found}; }
    friend tTrigDelay operator+(tTrigDelay a, std::int32_t latency) { return {a.counts + latency, a.found}; }
    friend tTrigDelay operator-(tTrigDelay a, std::int32_t latency) { return a + -latency; }
};

tTrigDelay EdgeDelay(eChanId source, eSlope slope);
tTrigDelay TimeoutDelay(eChanId source, eSlope slope);
tTrigDelay RuntDelay(eChanId source, eSlope slope);

// Only measured on channel 1; the other sources differ from it as their edges do.
enum class ePatternPath : std::uint8_t { pattern, mixed, edgeInPattern, timedMixed };
tTrigDelay PatternDelay(ePatternPath path, eChanId source, eSlope slope);
// Delay lines make channels as late as the digital inputs beside them. So they must take away what a channel is late by
// itself, in seconds, and any of them triggers as these do.
double LatenessBesideDigital(eChanId channel, eSlope slope);
tTrigDelay MixedDelay(ePatternPath path, eChanId channel, eSlope slope);
tTrigDelay TransitionDelay(eChanId source, eSlope slope);
// The clock of setup and hold is delayed by a known time.
tTrigDelay ClockDelay(eChanId clock, eSlope slope, double seconds);

}  // namespace orvista
