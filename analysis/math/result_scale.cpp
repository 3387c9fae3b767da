#include "analysis/math/result_scale.h"

#include <algorithm>
#include <cmath>

#include "runtime/number_rounding.h"

namespace orvista {
namespace {

constexpr int kDivisions = 8;
constexpr double kCodes = 65536, kCentre = 32768, kLowest = 256, kHighest = 65280;

// A result at the very first or last code counts as clipped, and noise takes the next one further: by a step of the
// converter, which may be one of 25.
bool Shows(const tMathScale& scale, tExtremes span) {
    constexpr double spare = kCodes / 25;
    const double perCode = scale.range / kCodes;
    return span.high < scale.reference + (kHighest - spare - kCentre) * perCode &&
           span.low > scale.reference + (kLowest + spare - kCentre) * perCode;
}

// What an eighth of a division can tell, in the digits that the setting has: so 0 lies on a step of the measurements,
// and results that stay at 0 have no mean.
double TidyReference(double value, double range, const tMathLimits& limits) {
    constexpr int digits = 6;
    const double tidy = RoundToResolution(value, range / kDivisions / 8, digits);
    return std::clamp(tidy, limits.smallest, limits.largest);
}

}  // namespace

double RoundRangeUp(double range, const tMathSetup& setup) {
    const double wanted = std::clamp(std::abs(range), setup.ranges.smallest, setup.ranges.largest);
    const double step = TableStep(TableStepAtOrAbove(wanted / kDivisions * (1 - 1e-9)));
    return std::clamp(kDivisions * step, setup.ranges.smallest, setup.ranges.largest);
}

tMathScale FitScale(tExtremes span, const tMathSetup& setup, std::optional<double> reference) {
    if (span.IsEmpty()) return {setup.range, setup.reference};
    tMathScale scale{RoundRangeUp(span.high - span.low, setup), 0};
    for (;;) {
        scale.reference =
            reference ? *reference : TidyReference(span.low / 2 + span.high / 2, scale.range, setup.references);
        if (Shows(scale, span)) return scale;
        const double next = RoundRangeUp(scale.range * 1.5, setup);
        if (next <= scale.range) return scale;
        scale.range = next;
    }
}

void ToCodes(std::span<const double> values, const tMathScale& scale, double floor, std::span<std::uint16_t> codes) {
    const double perUnit = kCodes / scale.range, zero = kCentre - scale.reference * perUnit;
    const double floorCode = std::floor(floor * perUnit + zero) + 1;
    const double lowest = floorCode > kLowest && floorCode < kHighest ? floorCode : kLowest;
    for (std::size_t i = 0; i < codes.size(); ++i) {
        const double value = values[i];
        double code = value * perUnit + zero;
        code = code > lowest ? code : lowest;
        code = code < kHighest ? code : kHighest;
        codes[i] = static_cast<std::uint16_t>(value == value ? static_cast<std::int32_t>(code + 0.5) : 0);
    }
}

}  // namespace orvista
