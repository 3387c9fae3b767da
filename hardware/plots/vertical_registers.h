#pragma once

// From stored codes to rows of the screen: gain, offset, inversion and the rows that a window ends at, for each channel
// and plot.

#include "hardware/records/column_mapping.h"
#include "hardware/records/plot_registers.h"

namespace orvista {

void ProgramClips(eTimeMode mode, bool zoom);  // the rows of each window
void ProgramVertical(eChanId channel, ePlotIndex plot, const tPlotYScale& scale);

// In XY mode channel 1 moves the point sideways, through 160 positions: 16 a division, the first one at the left edge.
tPlotYScale ScaleToColumns(const tPlotYScale& rows);

}  // namespace orvista
