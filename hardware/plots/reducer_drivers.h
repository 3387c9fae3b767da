#pragma once

// What stands between a record and the columns of a plot: the start in memory, filters, reducers and their switches.
// Run it for each plot whose map, record or modes changed, before ProgramMeasurement, whose copies use the same
// filters.

#include "hardware/plots/high_resolution.h"
#include "hardware/plots/sinx_interpolator.h"

namespace orvista {

class cScopeReducerDriver {
public:
    void SetUp();
    // `samples` maps the record to the points of the window, `points` these to columns.
    void Program(const cDvrAcqFactors& record, const tPlotXMap& samples, const tPlotXMap& points);

private:
    cHrmReducer mHrmReducer;
    cSinxInterp mSinxInterp;
};

class cLogicReducerDriver {
public:
    void SetUp();
    void Program(const cDvrAcqFactors& record, const tPlotXMap& samples, const tPlotXMap& points);
};

// Displayed channels that a record has.
cSourceSet ShownChannels(const cDvrAcqFactors& record);
// Whether a plot of many samples in a column looks at their extremes too, not at single ones only.
bool PlotsPeaks(const cDvrAcqFactors& record, const tPlotXMap& samples, const tPlotXMap& points);

}  // namespace orvista
