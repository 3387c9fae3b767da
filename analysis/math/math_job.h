#pragma once

// One computation of a math function in one window, as the pass hands it to the operator. Operators compute with
// numbers in the unit of the result; what isn't a number is a hole. The pass makes codes of them.
//
// A halted signal path ends an operator early; nobody looks at its answer then.

#include <functional>
#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "analysis/math/math_setup.h"
#include "hardware/records/waveform_buffers.h"

namespace orvista {

inline constexpr double kNoResult = std::numeric_limits<double>::quiet_NaN();

struct tMathScale {
    double range = 8;  // spread over 65,536 codes
    double reference = 0;
};

struct tMathJob {
    const tMathSetup& setup;
    tWaveBuffer& source1;
    tWaveBuffer* source2 = nullptr;

    // The answer.
    std::vector<double> values{};
    tWaveTime time{};  // of the values; at first that of source 1, and one value for each of its samples
    int first = 0;   // the record begins with this value
    int end = 0;     // and ends before this one
    std::optional<tMathScale> scale{};  // when setup.chooseScale says so and the operator has a rule of its own
    std::optional<double> cutoff{};     // chosen by a filter
    double floor = -std::numeric_limits<double>::infinity();  // results don't go down to this value's code
};

// none: there are results.
using tMathOperator = eMathErrorMsg (*)(tMathJob& job);

}  // namespace orvista
