#pragma once

// Where a window has more points than samples, the ASICs compute what lies between them: a sin(x)/x filter in front of
// the reducers, with coefficients that suit the front end's bandwidth.

#include <array>

#include "hardware/records/column_mapping.h"
#include "hardware/records/plot_registers.h"

namespace orvista {

class cSinxInterp {
public:
    void Initialize();
    // Switches the filter on for a plot that needs it; in others samples pass it.
    void Program(const cDvrAcqFactors& record, const tPlotXMap& samples);

private:
    void SelectSinxCoefficients(eStoreMode mode, bool last);

    std::array<cSourceSet, 4> mChannels;  // interpolated ones, by plot
    std::array<int, 2> mLoaded{-1, -1};   // coefficients for the running and for the last acquisition
};

// Which of the coefficient sets suits an instrument and how its channels share converters.
int ChooseSinxSet(eStoreMode mode);

}  // namespace orvista
