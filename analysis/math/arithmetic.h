#pragma once

// Sums, differences, products and quotients of two signals, point by point.

#include "analysis/math/math_job.h"

namespace orvista {

eMathErrorMsg ComputeArithmetic(tMathJob& job);

}  // namespace orvista
