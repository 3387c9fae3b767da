#pragma once

// The lug on the front panel that probes are compensated and calibrated at.

#include "registers/preamp.h"

namespace orvista {

void SetCompensationOutput(reg::Lug mode);  // its square wave, 0 V, or a level behind a resistor

}  // namespace orvista
