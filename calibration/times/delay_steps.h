#pragma once

#include "hardware/frontend/calibration_block.h"

namespace orvista {

// Of all channels at once, when the last one's turn has come; for the others they pass.
eCalResult ChannelDelaysCal(int channel);
eCalResult ChannelSkewsCal(int channel);
eCalResult DigitalDelaysCal(int channel);

// Whether it has. If not, the log says so for the step's subject: "delay", "skew".
bool IsLastCalChannel(int channel, const char* subject);

}  // namespace orvista
