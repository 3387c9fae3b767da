#pragma once

// Where edges begin and end. Each source has a lower, a middle and an upper threshold: parts of the span from base to
// top, or absolute levels.

#include "analysis/edges/measurement_source.h"
#include "controls/enumerations/threshold_def.h"

namespace orvista {

// lower <= middle <= upper
struct tMeasThresholds {
    eThresholdDef type = eThresholdDef::percent;
    double lower = 0.1;  // 0 = base, 1 = top; or levels in the source's unit
    double middle = 0.5;
    double upper = 0.9;
};

tMeasThresholds ThresholdsOf(eChanId source);
// With the signal path halted. Edges that were found with the old ones are forgotten.
void SetThresholds(eChanId source, const tMeasThresholds& thresholds);

// They follow from the record's levels. In measurement codes, for one who measures:
struct tThresholdCodes {
    int lower, middle, upper;
};
tThresholdCodes ThresholdCodesOf(const tMeasSource& source);
// and in volts and sample codes, in the buffer's levels.
void ComputeCodeThresholds(tWaveBuffer& buffer);

// A low signal has edges only where somebody chose their levels.
bool IsTooLowForEdges(const tMeasSource& source);

}  // namespace orvista
