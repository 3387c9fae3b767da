#pragma once

#include "hardware/frontend/calibration_block.h"

namespace orvista {

// Samples as the first converter chip gives them, a line each, in the Temp folder's rawData.txt. Its pts.txt may say
// how many.
eCalResult DataAcqCal(int);

}  // namespace orvista
