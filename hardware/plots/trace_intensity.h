#pragma once

// The brightness of analog traces. Where many samples fall into a column, rarely hit pixels are darker; the more
// samples, the steeper the grading, and the user's intensity flattens it.

#include "hardware/records/column_mapping.h"

namespace orvista {

void ResetTraceIntensity();
// After a change of the intensity (percent), of a plot's maps or of its modes.
void ProgramTraceIntensity(ePlotIndex plot, float percent, double samplesPerColumn);

// The register word: `samples` in a column at intensity `level`.
std::uint32_t PeakDetectCode(int level, double samples);

}  // namespace orvista
