#pragma once

// The level of an input at rest, as the mean of its converter's codes. It needs no acquisition: the converters run all
// the time.

#include "controls/signal_sources.h"

namespace orvista {

// Seconds that a level is measured for. A whole mains period keeps hum out of it.
constexpr double kQuarterMainsPeriod = 4167e-6, kMainsPeriod = 16666e-6;

// Settles the settings in roll mode, where the trigger does nothing but watch the edge trigger's source; sees that the
// instrument acquires, and halts it. False when nothing came in.
bool ConfigMeasDcLevel();

// Once everything has settled that was switched.
double MeasDcLevel(eChanId channel, double seconds = kQuarterMainsPeriod);

}  // namespace orvista
