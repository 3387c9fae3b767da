#pragma once

#include "settings/numeric_control.h"

namespace orvista {

// The level that the trigger's knob turns: that of the chosen source; null for one without a level of its own.
ctrl::cF64Ctrl* TriggerLevel();

}  // namespace orvista
