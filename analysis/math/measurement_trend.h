#pragma once

// Results of a measurement as a curve: one for each cycle of a signal, or one for each acquisition.

#include "analysis/math/math_job.h"

namespace orvista {

eMathErrorMsg ChartTrend(tMathJob& job);

eMathErrorMsg ChartLog(tMathJob& job);
void ClearMeasurementLog();

}  // namespace orvista
