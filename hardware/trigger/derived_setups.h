#pragma once

// Triggers that are another one in truth: conditions of a USB bus are patterns or sequences, a pattern of one edge
// alone is an edge.

#include "hardware/trigger/trigger_setup.h"

namespace orvista {

// Patterns get their full length, too.
tTrigSetup DeriveSetup(tTrigSetup setup);

}  // namespace orvista
