/*
 * Converts between a time on the screen and a frequency on a logarithmic axis. Both directions go
 * through a whole point from 0 to 639, counted from the left edge, so a round trip lands on the
 * point's own value and not on the exact one given.
 */
#include "settings/power/sweep_axis.h"

#include <algorithm>
#include <cmath>

#include "settings/display/display_controls.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

double LeftEdge() {
    return mainDelay - mainRange / 2;
}
// Cuts off the fraction before clamping, so the right edge, 640, becomes the last point, 639.
double Point(double point) {
    return std::clamp(std::trunc(point), 0.0, sweepPoints - 1.0);
}

}  // namespace

bool IsSweepShown() {
    return funcOn[0] && funcOp[0] == eFiltType::measLog && gratType == eGratType::logX;
}

// From 100 Hz to 1 MHz are 4 decades, which makes 640 / 4 = 160 points for each.
double SweepPointsPerDecade() {
    return sweepPoints / std::log10(pwrSweepMaxFreq / pwrSweepMinFreq);
}

double SweepFrequencyAt(double time) {
    const double point = Point((time - LeftEdge()) / mainRange * sweepPoints);
    return pwrSweepMinFreq * std::pow(10, point / SweepPointsPerDecade());
}

double SweepTimeOf(double frequency) {
    // Without it, a product such as 159.9999999999 would be cut to point 159 instead of 160.
    constexpr double rounding = 1e-9;  // a decade is a whole number of points or it isn't
    // The floor of 1 mHz keeps zero and negative frequencies away from the logarithm.
    const double decades = std::log10(std::max(frequency, 1e-3) / pwrSweepMinFreq);
    return Point(decades * SweepPointsPerDecade() + rounding) / sweepPoints * mainRange + LeftEdge();
}

}  // namespace orvista::ctrl
