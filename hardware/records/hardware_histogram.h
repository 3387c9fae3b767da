#pragma once

#include "hardware/records/waveform_buffers.h"

namespace orvista {

// Counts the codes of an analog record in acquisition memory and finds its extremes, for the levels of its buffer.
// False when there is nothing to count, or `stop` ended it.
bool ReadHistogram(tWaveBuffer& buffer, bool (*stop)() = nullptr);

}  // namespace orvista
