#pragma once

// By how much the hardware triggers before (-) or after the event itself, in counts of 312.5 fs: calibration factors by
// the way that a trigger takes.

#include <cstdint>

#include "hardware/frontend/trigger_inputs.h"

namespace orvista {

std::int32_t EdgeDelay(eChanId source, eSlope slope);
std::int32_t TimeoutDelay(eChanId source, eSlope slope);
std::int32_t RuntDelay(eChanId source, eSlope slope);

// Only measured on channel 1; the other sources differ from it as their edges do.
enum class ePatternPath : std::uint8_t { pattern, mixed, edgeInPattern, timedMixed };
std::int32_t PatternDelay(ePatternPath path, eChanId source, eSlope slope);
std::int32_t TransitionDelay(eChanId source, eSlope slope);
// The clock of setup and hold is delayed by a known time.
std::int32_t ClockDelay(eChanId clock, eSlope slope, double seconds);

}  // namespace orvista
