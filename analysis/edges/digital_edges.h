#pragma once

#include "analysis/edges/measurement_source.h"

namespace orvista {

// What a digital channel does in a sample: its level, and whether it changed within the sample.
struct tLogicState {
    bool present = false;
    bool high = false;
    bool toggled = false;
};
tLogicState LogicStateAt(const tMeasSource& source, int sample);

// The edges of a digital channel around source.Reference(). Its levels read 0 and 1 V, its threshold 0.5 V.
void GetLogicEdges(tMeasSource& source);

inline constexpr int kNoCrossing = -1;
inline constexpr int kSearchHalted = -2;
// The first sample after the n-th edge; n < 0 counts the falling ones. Else one of the two above.
int FindNthDigitalEdge(const tMeasSource& source, int n);

}  // namespace orvista
