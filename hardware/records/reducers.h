#pragma once

// The hardware's reducers: buckets of samples become points, these become columns. Each reducer has its registers four
// times, one set for each plot index.

#include "hardware/records/column_mapping.h"

namespace orvista {

enum class eReducer : std::uint8_t {
    points,      // samples to the points of the window, for the plot
    columns,     // points to columns of the screen: takes the second map
    measurement  // samples to points once more, for the copy that is measured
};

void InitReducers();  // nothing stands in front of them
void ProgramReducer(eReducer reducer, const tPlotXMap& map);
// Passes on what the sin(x)/x or high-resolution path in front of it has made: a point for each bucket.
void ProgramUnitBuckets(eReducer reducer, const tPlotXMap& map);

}  // namespace orvista
