#pragma once

// The samples of a screen record as numbers.

#include <span>

#include "hardware/records/waveform_buffers.h"

namespace orvista {

// In the source's unit, kNoResult for holes. Of a point that holds several samples one counts, the same of all
// channels: the middle between its extremes would say nothing of a fast signal.
void ReadValues(const tWaveBuffer& source, int first, std::span<double> values);

// Volts of one code of the converter.
double ConverterStep(const tWaveBuffer& source);

struct tExtremes {
    double low = 0;
    double high = 0;
    int holes = 0;
    bool IsEmpty() const { return low > high; }
};
tExtremes FindExtremes(std::span<const double> values);  // without the infinite ones

// Holes between two values get those on the line between them. Gives the values without the holes at both ends.
std::span<double> FillHoles(std::span<double> values);

}  // namespace orvista
