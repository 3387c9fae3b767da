#pragma once

// The samples of a record in measurement codes.

#include <cstdint>
#include <span>

#include "analysis/edges/measurement_source.h"

namespace orvista {

// Fills source.codes, one for each sample, and counts the holes. False: there are no samples, or the signal path was
// halted.
bool LoadMeasSamples(tMeasSource& source);

// In peak detect a point of a reduced record holds the lowest and the highest of its samples: two codes a point, in the
// order in which the signal is likely to have taken them. False: the signal path was halted.
bool HasPeaks(const tWaveBuffer& buffer);
bool LoadPeaks(const tMeasSource& source, std::vector<std::int16_t>& codes);

// Holes between two samples get values on the line between them. Gives the samples without the holes at both ends.
std::span<std::int16_t> FillSampleHoles(std::span<std::int16_t> codes);

}  // namespace orvista
