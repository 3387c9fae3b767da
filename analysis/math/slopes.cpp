/*
 * Turns a source's samples into their slope or their running sum over time, in job.values; only
 * the slope chooses a scale here, and only if the setup asks for one.
 */
#include "analysis/math/slopes.h"

#include <algorithm>
#include <cmath>

#include "analysis/math/result_scale.h"
#include "analysis/math/source_values.h"

namespace orvista {

eMathErrorMsg Differentiate(tMathJob& job) {
    std::vector<double> volts(job.values.size());
    ReadValues(job.source1, 0, volts);
    std::ranges::fill(job.values, kNoResult);
    // For a ramp of 1 per sample, twice the difference over 4 samples and the one over 8 give 8
    // each, so 16 intervals divide their sum.
    const double part = 1 / (16 * job.time.interval);
    for (std::size_t i = 4; i + 4 < volts.size(); ++i)
        job.values[i] = (2 * (volts[i + 2] - volts[i - 2]) + volts[i + 4] - volts[i - 4]) * part;
    if (job.setup.chooseScale) {
        const tExtremes span = FindExtremes(job.values);
        if (!span.IsEmpty()) {
            const double largest = std::max(std::abs(span.low), std::abs(span.high));
            job.scale = FitScale({-largest, largest}, job.setup, 0);
        }
    }
    return eMathErrorMsg::none;
}

eMathErrorMsg Integrate(tMathJob& job) {
    ReadValues(job.source1, 0, job.values);
    double sum = 0, low = HUGE_VAL, high = -HUGE_VAL;
    for (double& value : job.values) {
        if (std::isnan(value)) continue;
        sum += (value + job.setup.offsetCorrection) * job.time.interval;
        low = std::min(low, sum);
        high = std::max(high, sum);
        value = sum;
    }
    // With nothing but holes this is NaN, and the holes stay holes.
    const double middle = (low + high) / 2;
    for (double& value : job.values) value -= middle;
    return eMathErrorMsg::none;
}

}  // namespace orvista
