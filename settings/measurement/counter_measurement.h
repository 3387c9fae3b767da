// The frequency counter as a measurement. It counts what the trigger's comparators see, not samples.
#pragma once

#include "analysis/core/measurement.h"

namespace orvista::ctrl {

// For a measurement that stays installed: shows the last count while the next one goes on. Starts at once.
tMeasCallback CountContinuously(eChanId source);
// Counts once and waits for it. A panel key or a device clear ends that.
eMeasStatus CountOnce(eChanId source, tMeasResult& result);

}  // namespace orvista::ctrl
