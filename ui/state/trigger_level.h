#pragma once

#include "controls/numeric_control.h"
#include "controls/signal_sources.h"

namespace orvista {

// The one that the panel shows and adjusts, of those that the trigger looks at.
eChanId TriggerSource();

// The level that the trigger's knob turns: that of this source; null for one without a level of its own.
ctrl::cF64Ctrl* TriggerLevel();

}  // namespace orvista
