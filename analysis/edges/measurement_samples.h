#pragma once

// The samples of a record in measurement codes.

#include <cstdint>
#include <span>

#include "analysis/edges/measurement_source.h"

namespace orvista {

// Fills source.codes, one for each sample, and counts the holes. False: there are no samples, or the signal path was
// halted.
bool LoadMeasSamples(tMeasSource& source);

// Holes between two samples get values on the line between them. Gives the samples without the holes at both ends.
std::span<std::int16_t> FillSampleHoles(std::span<std::int16_t> codes);

}  // namespace orvista
