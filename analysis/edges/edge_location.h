#pragma once

// Single crossings, searched sample by sample.

#include "analysis/edges/measurement_source.h"

namespace orvista {

// Up to three edges around the reference.
void getNormEdges(tMeasSource& source);   // from source.codes and the thresholds
void getLogicEdges(tMeasSource& source);  // of a digital channel

inline constexpr int kNoCrossing = -1;
inline constexpr int kSearchHalted = -2;
// The n-th crossing of a level (a measurement code): it lies between the sample returned and the next one. n < 0 counts
// the falling ones.
int FindNthLevelCrossing(const tMeasSource& source, int n, int level);
// The first sample after the n-th edge of a digital channel.
int FindNthDigitalEdge(const tMeasSource& source, int n);

}  // namespace orvista
