#pragma once

// The trigger input bus: 25 lines that the edge and pattern detectors look at. D0 to D15, two comparators of each
// channel (ScopeInputOf) and the external input.

#include <cstdint>

#include "controls/enumerations/slope.h"
#include "controls/signal_sources.h"
#include "registers/trigger_network.h"

namespace orvista {

inline constexpr std::uint32_t kAllInputs = reg::allTriggerInputs;
inline constexpr int kFirstScopeInput = reg::firstComparator;

// The line of a source; 0 when it has none.
std::uint32_t InputOf(eChanId source, int comparator = 0);

// The line is high while the signal is below its level: always for digital inputs, else while a channel is inverted.
bool IsInvertedInput(eChanId source);

// The edge of the line that belongs to an edge of the signal.
eSlope EffectiveSlope(eChanId source, eSlope slope);

constexpr eSlope Opposite(eSlope slope) {
    return slope == eSlope::positive ? eSlope::negative : slope == eSlope::negative ? eSlope::positive : slope;
}

}  // namespace orvista
