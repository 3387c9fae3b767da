// Run control, time modes, horizontal scale and delay.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/run_mode.h"
#include "controls/enumerations/segmented_mode.h"
#include "controls/enumerations/time_mode.h"
#include "controls/enumerations/time_ref.h"

namespace orvista::ctrl {

extern cEnumCtrl<eTimeMode> timeMode;
extern cEnumCtrl<eTimeRef> timeRef;
extern cF64Ctrl mainScale;
extern cF64Ctrl mainDelay;
extern cMntCtrl calcMain;
extern cF64Ctrl dlydScale;
extern cF64Ctrl dlydDelay;
extern cMntCtrl calcDlyd;
extern cEnumCtrl<eState> timeVernier;
extern cF64Ctrl mainRange;
extern cF64Ctrl dlydRange;
// Several modes acquire, so ask IsAcqRunning() instead of comparing with eRunMode::running.
extern cEnumCtrl<eRunMode> runMode;
extern cEnumCtrl<eSegmentedMode> segmentedState;
extern cEnumCtrl<eState> zoomMode;
extern cMntCtrl configTimeMode;
// Derived from the power sweep and the graticule, not chosen by the user. While it is on, timeRef
// keeps its value and timeVernier stays free.
extern cEnumCtrl<eState> lockSweep;

}  // namespace orvista::ctrl
