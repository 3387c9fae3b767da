#pragma once

// High resolution and averaging show means of samples, not their extremes. A stage in front of the reducers makes the
// points of the window then; the reducers pass them on.

#include <array>

#include "hardware/records/column_mapping.h"

namespace orvista {

class cHrmReducer {
public:
    void Initialize();
    void Program(const cDvrAcqFactors& record, const tPlotXMap& samples);  // of one plot

private:
    std::array<cSourceSet, 4> mChannels;  // that use it, by plot
};

}  // namespace orvista
