#pragma once

#include "analysis/edges/digital_edges.h"

namespace orvista {

// The n-th crossing of a level (a measurement code) in source.codes: it lies between the sample returned and the next
// one. n < 0 counts the falling ones. Else kNoCrossing or kSearchHalted.
int FindNthLevelCrossing(const tMeasSource& source, int n, int level);

}  // namespace orvista
