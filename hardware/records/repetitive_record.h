#pragma once

// Equivalent time: the ASICs put the samples of many acquisitions into one record, each at the place that its trigger's
// instant gives. Such records have a repetitive store mode; who reads them finds holes until all places are filled.

#include "hardware/setup/acquisition_factors.h"

namespace orvista {

// Before an acquisition: from now on the samples go to an empty record.
void BeginRepetitiveRecord();
void ProgramRepetitiveRecord(const cDvrAcqFactors& record);  // also switches it off, for records in real time

}  // namespace orvista
