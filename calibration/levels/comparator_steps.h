#pragma once

// The two trigger comparators of a channel: their levels, what the trigger path's filters, couplings and the gain
// vernier add to them, and their hysteresis. They need the channel's own factors.

#include "hardware/frontend/calibration_block.h"

namespace orvista {

eCalResult TriggerDacGainCal(int channel);
eCalResult TriggerBwGainCal(int channel);
eCalResult TriggerBwOffsetCal(int channel);
eCalResult TriggerCoupCal(int channel);
eCalResult TriggerVernOffsetCal(int channel);
eCalResult TriggerHysteresisCal(int channel);

}  // namespace orvista
