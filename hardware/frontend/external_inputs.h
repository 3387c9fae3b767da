#pragma once

// The inputs without a preamp: external trigger, and the logic inputs' thresholds.

#include "hardware/frontend/channel_configuration.h"

namespace orvista {

void ApplyExternalTrigger(const tChanFrontEnd& input);  // options, range and level
void ApplyPodThreshold(const tChanFrontEnd& pod);       // of its record chanFrontEnd(d0) or (d8)
void ApplyExternalInputs();

}  // namespace orvista
