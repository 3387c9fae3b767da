/*
 * Turns the codes of a record into numbers and prepares these for further math. Code 0 becomes
 * kNoResult on reading, and from then on a hole is known by being unequal to itself. Both the
 * search for extremes and the filling of holes rely on that, so a hole must not be given an
 * ordinary number in between.
 */
#include "analysis/math/source_values.h"

#include <algorithm>
#include <cmath>

#include "analysis/math/math_job.h"

namespace orvista {
namespace {

template <class Sample, class Code>
void Convert(std::span<const Sample> samples, const tWaveScale& scale, std::span<double> values, const Code& codeOf) {
    // Folds the centre into the offset: with step 0.5, offset 1 and centre 128, zero is -63, and
    // code 130 gives 2.
    const double step = scale.scale, zero = scale.offset - scale.centre * step;
    for (std::size_t i = 0; i < values.size(); ++i) {
        const int code = codeOf(samples[i]);
        values[i] = code == 0 ? kNoResult : code * step + zero;
    }
}

}  // namespace

void ReadValues(const tWaveBuffer& source, int first, std::span<double> values) {
    const auto from = static_cast<std::size_t>(first);
    const auto plain = [](int code) { return code; };
    if (source.format == eSampleFormat::codes8) {
        Convert<std::uint8_t>(source.Codes8().subspan(from), source.scale, values, plain);
    } else if (source.format != eSampleFormat::points) {
        Convert<std::uint16_t>(source.Codes16().subspan(from), source.scale, values, plain);
    } else {
        Convert<tWavePoint>(source.Points().subspan(from), source.scale, values,
                            [](const tWavePoint& point) { return int{point.first}; });
    }
}

double ConverterStep(const tWaveBuffer& source) {
    return std::abs(source.scale.scale);
}

tExtremes FindExtremes(std::span<const double> values) {
    constexpr double limit = std::numeric_limits<double>::max();
    double low = limit, high = -limit;
    std::int64_t holes = 0;
    for (const double value : values) {
        // False for infinite values and for NaN. If none counts, low stays above high, which
        // IsEmpty() reports.
        const bool counts = std::abs(value) <= limit;
        low = counts && value < low ? value : low;
        high = counts && value > high ? value : high;
        holes += value != value;
    }
    return {low, high, static_cast<int>(holes)};
}

std::span<double> FillHoles(std::span<double> values) {
    const auto isValue = [](double value) { return value == value; };
    const auto first = std::ranges::find_if(values, isValue);
    auto before = first;
    for (auto at = first; at != values.end(); ++at) {
        if (!isValue(*at)) continue;
        const auto steps = at - before;
        const double slope = (*at - *before) / static_cast<double>(std::max<std::ptrdiff_t>(steps, 1));
        // 1, hole, hole, 4 has 3 steps and a slope of 1, so the holes become 2 and 3.
        for (std::ptrdiff_t i = 1; i < steps; ++i) before[i] = *before + static_cast<double>(i) * slope;
        before = at;
    }
    return first == values.end() ? std::span<double>{} : std::span<double>(first, before + 1);
}

}  // namespace orvista
