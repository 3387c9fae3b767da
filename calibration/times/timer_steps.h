/*
 * Declares three calibration steps that take a channel number and return an eCalResult.
 */
#pragma once

#include "hardware/frontend/calibration_block.h"

namespace orvista {

eCalResult InterpolatorCal(int channel);
eCalResult TrigTimeQualCal(int channel);
eCalResult SetupAndHoldCal(int channel);

}  // namespace orvista
