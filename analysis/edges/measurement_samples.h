#pragma once

// The samples of a record in measurement codes.

#include <cstdint>
#include <span>

#include "analysis/edges/measurement_source.h"

namespace orvista {

// Fills source.codes, and counts the holes. False: there are no samples, or the signal path was halted.
bool LoadMeasSamples(tMeasSource& source);

// The loaded samples for sums. Where a point holds several, it is any one of them: the others may lie in step with the
// signal, and then show a part of it alone.
std::span<const std::int16_t> CodesForSums(tMeasSource& source);

// A point of a reduced record knows the lowest and the highest of its samples: two codes a point, in the order in which
// the signal crosses a level, and the band of noise around it, the least often. False: the signal path was halted.
bool LoadPeaks(const tMeasSource& source, double level, int band, std::vector<std::int16_t>& codes);

// Holes between two samples get values on the line between them. Gives the samples without the holes at both ends.
std::span<std::int16_t> FillSampleHoles(std::span<std::int16_t> codes);

}  // namespace orvista
