// User calibration.
#pragma once

#include "controls/controls.h"
#include "controls/enumerations/aux_out_sel.h"
#include "controls/signal_sources.h"
#include "settings/calibration/cable_cal.h"

namespace orvista::ctrl {

extern cMntCtrl userCal;
extern cEnumCtrl<eState> calRunningState;
extern cEnumCtrl<eAuxOutSel> auxOutput;
// Changing this one can move cableCalTestSrc, which may be any channel allowed here except the one
// chosen here.
extern cEnumCtrl<eChanId> cableCalRefSrc;
extern cEnumCtrl<eChanId> cableCalTestSrc;
extern cEnumCtrl<eCableCal> cableCal;

}  // namespace orvista::ctrl
