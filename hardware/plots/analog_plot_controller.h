#pragma once

// Which analog channels are plotted, how, and in which order they cover each other.

#include "hardware/records/column_mapping.h"

namespace orvista {

class cScopePlotController {
public:
    void SetUp();

    // After a change of sources or modes: what the records hold that the plotters read.
    void ProgramRecords(const cDvrAcqFactors& current, const cDvrAcqFactors& last);
    // Of one plot, after a change of its maps, sources or modes.
    void Program(const cDvrAcqFactors& record, const tPlotXMap& samples, const tPlotXMap& points);
    void ProgramStackingOrder();

private:
    void ProgramPlotModes(const cDvrAcqFactors& record, const tPlotXMap& samples);
    void ProgramStorage(const cDvrAcqFactors& record, ePlotIndex plot);
};

// With the zoom window on, its plots are drawn too.
void SetPlotDelayed(bool zoom);

// A plot shows nothing, whatever its other registers say.
void DisablePlot(ePlotIndex plot);

}  // namespace orvista
