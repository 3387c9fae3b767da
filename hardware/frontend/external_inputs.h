#pragma once

// The inputs without a preamp: external trigger, and the logic inputs' thresholds.

#include "hardware/chips/asic_peripherals.h"
#include "hardware/frontend/channel_configuration.h"

namespace orvista {

void ApplyExternalTrigger(const tChanFrontEnd& input);  // options, range and level
void ApplyPodThreshold(const tChanFrontEnd& pod);       // of its record ChanFrontEnd(d0) or (d8)
void ApplyExternalInputs();

// For their calibration, one by one
struct tExternalPath {
    bool quiet, noHigh, noLow, dc;  // noise, high and low frequencies rejected
};
void SetExternalPath(const tExternalPath& path);
void SetExternalRange(bool sensitive);
void SetInputDacAndSettle(eDac dac, int code);

}  // namespace orvista
