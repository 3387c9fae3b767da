#pragma once

// Low pass (fourth order, without overshoot) and high pass (first order). A filtered edge stays where it is.

#include "analysis/math/math_job.h"

namespace orvista {

eMathErrorMsg ComputeFilter(tMathJob& job);

}  // namespace orvista
