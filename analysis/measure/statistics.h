#pragma once

#include "analysis/core/measurement.h"

namespace orvista {

// Takes a new result into its statistics. Only valid ones count, and references don't change.
void UpdateMeasStatistics(tMeasResult& result);

}  // namespace orvista
