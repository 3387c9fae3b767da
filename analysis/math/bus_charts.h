#pragma once

// The numbers of a digital bus as a curve: all of them, or those at the edges of a clock.

#include "analysis/math/math_job.h"

namespace orvista {

eMathErrorMsg ChartBusTiming(tMathJob& job);
eMathErrorMsg ChartBusStates(tMathJob& job);  // source 2 is the record of the clock

}  // namespace orvista
