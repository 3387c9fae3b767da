/*
 * Applies a function of one number to each sample of source 1. ComputePointFunction picks the
 * function and, where results can't be negative, a floor; ForEachValue reads the samples into the
 * job's values and replaces them in place. Value and sample share an index, so the job's time and
 * limits stay as they were set.
 */
#include "analysis/math/point_functions.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "analysis/math/source_values.h"
#include "hardware/records/signal_path.h"

namespace orvista {
namespace {

// Needs room in job.values for each sample. Work goes in blocks so that a halt is noticed between
// them: 2500 samples make blocks of 1024, 1024 and 452. After a halt the remaining values are
// unwritten though the answer is `none`, so callers check for the halt themselves.
template <class Function>
eMathErrorMsg ForEachValue(tMathJob& job, const Function& function) {
    constexpr int block = 1024;
    const int count = job.source1.time.count;
    for (int first = 0; first < count && !IsSigPathHaltRequested(); first += block) {
        const auto size = static_cast<std::size_t>(std::min(block, count - first));
        const std::span<double> values = std::span(job.values).subspan(static_cast<std::size_t>(first), size);
        ReadValues(job.source1, first, values);
        for (double& value : values) value = function(value);
    }
    return eMathErrorMsg::none;
}

}  // namespace

eMathErrorMsg ComputePointFunction(tMathJob& job) {
    const tMathSetup& setup = job.setup;
    // With a converter step of 0.04 the limit is 0.02, whose common logarithm is about -1.7; 0 and
    // negative values become holes.
    const double smallest = ConverterStep(job.source1) / 2;  // that has a logarithm
    switch (setup.op) {
        case eFiltType::squareRoot:
            // A hole in the source fails the comparison as well and stays a hole.
            return ForEachValue(job, [](double value) { return value >= 0 ? std::sqrt(value) : kNoResult; });
        case eFiltType::square:
            job.floor = 0;
            return ForEachValue(job, [](double value) { return value * value; });
        case eFiltType::absolute:
            job.floor = 0;
            return ForEachValue(job, [](double value) { return std::abs(value); });
        case eFiltType::commonLogarithm:
            return ForEachValue(job, [=](double value) { return value >= smallest ? std::log10(value) : kNoResult; });
        case eFiltType::naturalLogarithm:
            return ForEachValue(job, [=](double value) { return value >= smallest ? std::log(value) : kNoResult; });
        case eFiltType::exponential:
            return ForEachValue(job, [](double value) { return std::exp(value); });
        case eFiltType::tenToThe:
            // Ten to the x is e to the x times ln 10: 2 gives e to the 4.605, which is 100.
            return ForEachValue(job, [](double value) { return std::exp(value * std::numbers::ln10); });
        case eFiltType::linear:
            return ForEachValue(job, [&](double value) { return setup.gain * value + setup.offset; });
        // The numbers stay as they are; the setup's range and reference do the magnifying when
        // codes are made.
        default:  // magnify
            return ForEachValue(job, [](double value) { return value; });
    }
}

}  // namespace orvista
