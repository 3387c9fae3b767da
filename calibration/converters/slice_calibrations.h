#pragma once

// The parts of the converters' calibration, in their order. Each works on the set of factors that is in use, and leaves
// the chips programmed with what it found.

#include <vector>

#include "calibration/converters/converter_bench.h"

namespace orvista {

using tActiveSlices = std::vector<int>;  // those that see a channel

eCalResult AlignSlices(cConverterBench& bench, tActiveSlices& active);        // and finds out which ones are active
eCalResult DacCal(cConverterBench& bench, const tActiveSlices& active);       // gain and zero
eCalResult PipelineCal(cConverterBench& bench, const tActiveSlices& active);  // weights of the raw bits
eCalResult TimingCal(cConverterBench& bench, const tActiveSlices& active);    // the instants at which they sample

}  // namespace orvista
