#pragma once

#include "controls/signal_sources.h"

namespace orvista::ctrl {

// A channel was inverted: what the trigger looks for on it turns round, so that it stays at the same point of the
// signal.
void InvertSourceSlopes(eChanId source, bool isInverted);
// The trigger looks at other sources: a slope that an inversion turned belongs to the inverted channel alone.
void TurnSlopesWithSources();

}  // namespace orvista::ctrl
