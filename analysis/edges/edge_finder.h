#pragma once

// All edges of a record, into the buffer's edge database and statistics.

#include "analysis/edges/measurement_source.h"

namespace orvista {

// The edges around source.Reference(), from the buffer's database, which is built first unless that is done. Sources
// without a database are searched sample by sample.
void FindSourceEdges(tMeasSource& source);

// Finds the buffer's edges anew. When there are too many, the database keeps those around the time.
void BuildEdgeDb(tWaveBuffer& buffer, double time);

// From the first to the last edge of one direction, so a whole number of cycles. All of the record when there are fewer
// than three edges.
struct tSampleRange {
    int first = 0;
    int end = 0;  // one past the last sample
};
tSampleRange GetEdgeSpan(tMeasSource& source);

}  // namespace orvista
