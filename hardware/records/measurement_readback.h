#pragma once

// Brings the points that the hardware copied for the measurements into the sample arrays of the screen buffers. Run it
// before FillScreenBuffers, which describes them.

#include "hardware/records/waveform_fill.h"

namespace orvista {

void ReadMeasurementCopies(eFill fill);

}  // namespace orvista
