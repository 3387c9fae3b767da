#pragma once

// How far from the trigger a window can lie.

#include "hardware/setup/horizontal_axis.h"

namespace orvista {

// Seconds from the trigger to the reference point.
struct tDelayRange {
    double min, max;
};

// For the next acquisition: before the trigger as far as memory reaches at this time base.
tDelayRange AcquirableDelays(const cDvrXAxis& axis);
// For the record on the screen: the reference point can stand on each of its samples.
tDelayRange RecordedDelays();

}  // namespace orvista
