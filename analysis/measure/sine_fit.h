#pragma once

// The sine of a given frequency, with its mean, that comes nearest to a record.

#include <cstdint>
#include <span>

#include "analysis/core/measurement_support.h"

namespace orvista {

// What it leaves of the samples, as a mean square. Nothing (0, 0) for too few samples or a frequency that no sine fits.
tSineResidual FitSine(std::span<const std::int16_t> codes, double interval, double frequency);

}  // namespace orvista
