// Which way the navigation keys travel.
#pragma once

#include "controls/enumerations/navigate_mode.h"

namespace orvista::ctrl {

/// Search or segments were switched on: the keys follow. Switched off, they go back to what they did before, unless the
/// user has chosen something else meanwhile.
void SyncNavigateMode(eNavigateMode mode, bool on);

/// To the event before or after the place that is shown, however close.
void StepSearchEvent(int direction);

}  // namespace orvista::ctrl
