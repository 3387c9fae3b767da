#pragma once

// Math functions 1 and 2, computed with each record of their sources.

#include <optional>
#include <vector>

#include "analysis/math/math_setup.h"
#include "hardware/records/waveform_buffers.h"

namespace orvista {

// With the signal path halted; see math_setup.h.
void SetupMath(eChanId function, const tMathSetup& setup);
const tMathSetup& MathSetupOf(eChanId function);

// Computes the functions that are on. Each pass does so. A halt may cut that short: who has halted the path and is
// going to read a function's record has it computed here first.
void ComputeMath();

// The numbers of a function of the main window's records, which a function's own record has only as far as its screen
// reaches. On the signal path. None: no record, or halted.
struct tMathValues {
    std::vector<double> values;
    tWaveTime time;
    bool isOfClipped = false;
};
std::optional<tMathValues> ComputeValues(const tMathSetup& setup);

// Function 2 for a measurement that needs it though function 1 doesn't: computed now, unless that is done already.
void ComputeHiddenFunction();

}  // namespace orvista
