#pragma once

#include "analysis/edges/digital_edges.h"

namespace orvista {

// The place in the record, parts of a sample included, where the signal crosses a level (a measurement code) for the
// n-th time. n < 0 counts the falling ones. The lowest and the highest value of each point count, so that no pulse is
// missed. Else kNoCrossing or kSearchHalted.
double FindNthLevelCrossing(const tMeasSource& source, int n, double level);

}  // namespace orvista
