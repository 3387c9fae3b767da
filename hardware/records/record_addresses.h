#pragma once

// Where in acquisition memory a plot's reducers begin to read.

#include "hardware/records/column_mapping.h"

namespace orvista {

void InitRecordAddresses();
// The place of the first bucket's first sample, counted from the trigger's.
void ProgramRecordStart(const tPlotXMap& map, const cDvrAcqFactors& record);

}  // namespace orvista
