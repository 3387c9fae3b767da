#pragma once

#include "analysis/core/measurement.h"
#include "analysis/edges/measurement_source.h"

namespace orvista {

// When the signal passed its middle threshold for the n-th time; n < 0 counts the falling edges. Needs the source's
// samples and levels.
eMeasStatus FindTimeOfEdge(tMeasSource& source, int number, tMeasResult& result);

}  // namespace orvista
