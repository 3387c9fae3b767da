#pragma once

// Slope and integral of a signal over time.

#include "analysis/math/math_job.h"

namespace orvista {

eMathErrorMsg Differentiate(tMathJob& job);  // over nine samples, which keeps noise low
eMathErrorMsg Integrate(tMathJob& job);      // its middle lies at 0

}  // namespace orvista
