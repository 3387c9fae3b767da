#pragma once

// All edges of an analog or computed record, into the buffer's edge database and statistics.

#include "analysis/edges/measurement_source.h"

namespace orvista {

// A period of fewer samples has no frequency but a limit.
inline constexpr int kFewestSamples = 9;

// The edges around source.Reference(). They come from the buffer's database, which is built first unless that is done.
void FindSourceEdges(tMeasSource& source);

// Three edges of the buffer's database take the place of those around the reference, until edgeCount is -1 again.
// False: it has no three from this entry on.
bool LoadEdges(tMeasSource& source, int first);

// Finds the buffer's edges anew. When there are too many, the database keeps those around the time.
void BuildEdgeDb(tWaveBuffer& buffer, double time);

// A whole number of cycles: from the first to the last edge of one direction. All of the record when there are fewer
// than three edges. Ask for the source's edges before.
struct tSampleRange {
    int first = 0;
    int end = 0;     // one past the last sample
    int cycles = 0;  // 0: not known to be whole
    bool operator==(const tSampleRange&) const = default;
};
tSampleRange GetEdgeSpan(const tMeasSource& source);

}  // namespace orvista
