#pragma once

// Where the inputs without a converter switch at 0 V: the external trigger with each of its options, and the pods of
// the logic inputs.

#include "hardware/frontend/calibration_block.h"

namespace orvista {

eCalResult ExtTrigCal(int channel);
eCalResult DigThreshCal(int channel);

}  // namespace orvista
