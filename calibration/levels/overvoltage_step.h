#pragma once

// The monitors that protect the 50 ohm inputs from too high a voltage.

#include "hardware/frontend/calibration_block.h"

namespace orvista {

eCalResult OvervoltageCal(int channel);

}  // namespace orvista
