#pragma once

#include "controls/signal_sources.h"

namespace orvista::ctrl {

// A channel was inverted: what the trigger looks for on it turns round, so that it stays at the same point of the
// signal.
void invertSourceSlopes(eChanId source);

}  // namespace orvista::ctrl
