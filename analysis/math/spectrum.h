#pragma once

// The spectrum of a signal, in decibels or as effective values.

#include "analysis/math/math_job.h"

namespace orvista {

eMathErrorMsg ComputeSpectrum(tMathJob& job);

}  // namespace orvista
