// Which way the navigation keys travel.
#pragma once

#include "controls/enumerations/navigate_mode.h"

namespace orvista::ctrl {

// Search or segments were switched on: the keys follow. Switched off, they go back to what they did before, unless the
// user has chosen something else meanwhile.
void SyncNavigateMode(eNavigateMode mode, bool on);

// To the event before or after the place that is shown, however close.
void StepSearchEvent(int direction);
// Of packets, people choose events themselves: the row that is chosen in the list becomes one, or isn't one any more.
void ToggleSearchEvent();
// From 1; 0: the chosen row isn't one.
int ChosenSearchEvent();

}  // namespace orvista::ctrl
