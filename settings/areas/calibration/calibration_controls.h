// User calibration.
#pragma once

#include "hardware/frontend/signal_sources.h"
#include "settings/areas/calibration/cable_cal.h"
#include "settings/controls.h"
#include "settings/enumerations/aux_out_sel.h"

namespace orvista::ctrl {

// Being extern, these may have their addresses put in dependsOn lists before they are constructed;
// their values must not be read until then.
extern cMntCtrl userCal;
extern cEnumCtrl<eState> calRunningState;
extern cEnumCtrl<eAuxOutSel> auxOutput;
extern cEnumCtrl<eState> calProtect;
extern cEnumCtrl<eChanId> cableCalRefSrc;
extern cEnumCtrl<eChanId> cableCalTestSrc;
extern cEnumCtrl<eCableCal> cableCal;

}  // namespace orvista::ctrl
