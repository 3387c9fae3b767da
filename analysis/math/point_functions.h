#pragma once

// Functions of one signal, point by point: roots, squares, logarithms, exponentials, Ax + B.

#include "analysis/math/math_job.h"

namespace orvista {

eMathErrorMsg ComputePointFunction(tMathJob& job);

}  // namespace orvista
