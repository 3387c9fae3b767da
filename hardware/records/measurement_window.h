#pragma once

// Beside the plot the hardware makes a copy of each record for the measurements: the points of the window, written to
// the ASICs' DDR memory. This sets up which sources are copied, how and where to, and tells when the copies are there.
// measurement_readback.h brings them into the waveform buffers.

#include <cstdint>

#include "hardware/records/column_mapping.h"

namespace orvista {

void InitMeasurement();

// After a change of settings, with the plots stopped: what the reducers make and where the copies go, for each plot
// index. `lastOnly`: just those of the record on the screen, after an acquisition.
void ProgramMeasurement(bool lastOnly = false);

// Before an acquisition or a redraw: forgets that an earlier one is done.
void ClearMeasurementDone();
// The record (AcqFactors(), or for a redraw LastAcqFactors()) and the copies of what it measures are complete, on all
// ASICs.
bool IsMeasurementDone(const tAcqFactorSet& record);
// The newest copies are those of the last plots: a record was drawn again.
bool IsLastPlotMeasured();

// Where a source's copy stands in its ASIC's DDR memory: blocks of 64 bytes, 2^shift blocks apart.
struct tMeasCopy {
    std::uint32_t address = 0;  // bytes; 0: it isn't copied
    int shift = 0;
    int format = 0;  // as in the data format registers
};
tMeasCopy GetMeasCopy(eChanId source, ePlotIndex index);

}  // namespace orvista
