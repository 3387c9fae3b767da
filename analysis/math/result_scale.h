#pragma once

// From the results of a math function to the codes of its record, and the scale that shows them well.

#include "analysis/math/math_job.h"
#include "analysis/math/source_values.h"

namespace orvista {

// The smallest scale of 1, 2 or 5 times a power of ten a division that shows all from low to high, within the limits of
// the setup. The reference is the middle, or the one given.
tMathScale FitScale(tExtremes span, const tMathSetup& setup, std::optional<double> reference = {});

// The smallest range of 8 such divisions that isn't below |range|, within the limits.
double RoundRangeUp(double range, const tMathSetup& setup);

// 256 to 65280, 0 for a hole.
void ToCodes(std::span<const double> values, const tMathScale& scale, double floor, std::span<std::uint16_t> codes);

}  // namespace orvista
