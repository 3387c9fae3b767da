/*
 * Declares the wave generator's calibration step, which ignores its channel.
 */
#pragma once

#include "hardware/frontend/calibration_block.h"

namespace orvista {

eCalResult WaveGenCal(int channel);

}  // namespace orvista
