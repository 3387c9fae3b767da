/*
 * Declares the step that calibrates the pattern detectors' delay lines.
 */
#pragma once

#include "hardware/frontend/calibration_block.h"

namespace orvista {

eCalResult PatternTrigCal(int channel);

}  // namespace orvista
