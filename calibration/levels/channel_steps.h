#pragma once

// The steps that calibrate a channel's way from the connector to its converter. Each builds on what those before it
// have found.

#include "hardware/frontend/calibration_block.h"

namespace orvista {

eCalResult InitChanDcCal(int channel);
eCalResult OffsetDacGainCal(int channel);
eCalResult OffsetRangeCal(int channel);
eCalResult OffsetDacOffsetCal(int channel);
eCalResult TwoChanOffsetCal(int channel);
eCalResult DcLoopFlatnessCal(int channel);
eCalResult PreampCal(int channel);
eCalResult AttenGainOffsetCal(int channel);
eCalResult FiftyOhmOffsetCal(int channel);

}  // namespace orvista
