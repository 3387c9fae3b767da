/*
 * Combines two signals into job.values and, for a power that may choose its scale, derives that
 * scale from the result. ComputeArithmetic picks the operation and ForEachPair applies it block by
 * block. A halt ends the loop between blocks, and the return value doesn't tell of it.
 */
#include "analysis/math/arithmetic.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "analysis/math/source_values.h"
#include "hardware/records/signal_path.h"
#include "runtime/build_variant.h"
#include "runtime/number_rounding.h"

namespace orvista {
namespace {

// Both signals are read in blocks that stay in the processor's nearest cache.
template <class Combine>
void ForEachPair(tMathJob& job, const Combine& combine) {
    constexpr int block = 1024;
    std::array<double, block> others;
    const int count = std::min(job.source1.time.count, job.source2->time.count);
    for (int first = 0; first < count && !IsSigPathHaltRequested(); first += block) {
        const auto size = static_cast<std::size_t>(std::min(block, count - first));
        // The first signal is read straight into the results and overwritten in place, so only the
        // second one needs an array of its own.
        const std::span<double> values = std::span(job.values).subspan(static_cast<std::size_t>(first), size);
        ReadValues(job.source1, first, values);
        ReadValues(*job.source2, first, std::span(others).first(size));
        for (std::size_t i = 0; i < size; ++i) values[i] = combine(values[i], others[i]);
    }
    // Points past the end of the shorter record have no partner.
    std::fill(job.values.begin() + count, job.values.end(), kNoResult);
}

}  // namespace

eMathErrorMsg ComputeArithmetic(tMathJob& job) {
    switch (job.setup.op) {
        case eFiltType::add:
            ForEachPair(job, [](double a, double b) { return a + b; });
            break;
        case eFiltType::subtract:
            ForEachPair(job, [](double a, double b) { return a - b; });
            break;
        case eFiltType::divide: {
            // What the converter can't tell from 0 divides nothing.
            const double smallest = ConverterStep(*job.source2) / 2;
            // With a converter step of 0.04, a divisor of 0.01 gives no result while 0.03 still
            // divides.
            ForEachPair(job, [smallest](double a, double b) { return std::abs(b) < smallest ? kNoResult : a / b; });
            break;
        }
        // powerMultiply comes here too and gets its scale below.
        default:
            ForEachPair(job, [](double a, double b) { return a * b; });
    }
    if (job.setup.op == eFiltType::powerMultiply && job.setup.chooseScale && BuildVariant().scalesPower) {
        // From a bit below 0 to above the largest power, in either direction.
        const tExtremes span = FindExtremes(job.values);
        const double largest = span.IsEmpty() ? 0 : std::max(std::abs(span.low), std::abs(span.high));
        // A largest power of 10 gives a range of 16 and an offset of 6, or -6 if the negative side
        // prevails. Without any values this is 0, and the clamp makes it the smallest range.
        const double wanted = 8 * RoundToResolution(0.2 * largest, 1e-15, 3);  // a scale has three digits
        const double range = std::clamp(wanted, job.setup.ranges.smallest, job.setup.ranges.largest);
        job.scale = tMathScale{range, (span.low + span.high < 0 ? -0.375 : 0.375) * range};
    }
    return eMathErrorMsg::none;
}

}  // namespace orvista
