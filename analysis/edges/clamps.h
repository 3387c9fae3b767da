#pragma once

// A clamping probe shows a large signal's middle in detail. What lies at its limits is not the signal: such samples
// become holes, and a second channel fills them.

#include "hardware/records/waveform_buffers.h"

namespace orvista {

bool HasClamp(eChanId source);
// Once for each record. Levels and edges are to be found anew afterwards. False: there was nothing to do.
bool ClipClampedSamples(tWaveBuffer& buffer);

}  // namespace orvista
