#pragma once

// The spectrum of a signal, in decibels or as effective values.

#include "analysis/math/math_job.h"

namespace orvista {

eMathErrorMsg ComputeSpectrum(tMathJob& job);

// The effective value of a sine, in decibels, that a spectrum with this setup shows as such a value.
double DecibelsOfSine(double shown, const tMathSetup& setup);

}  // namespace orvista
