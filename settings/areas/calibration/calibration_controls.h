// User calibration.
#pragma once

#include "settings/controls.h"

namespace orvista {
enum class eChanId : int;
enum class eAuxOutSel : int;
}  // namespace orvista

namespace orvista::ctrl {

extern cMntCtrl userCal;
extern cEnumCtrl<eState> calRunningState;
extern cEnumCtrl<eAuxOutSel> auxOutput;
extern cEnumCtrl<eState> calProtect;
extern cEnumCtrl<eChanId> cableCalRefSrc;
extern cEnumCtrl<eChanId> cableCalTestSrc;
extern cStringCtrl cableCal;

}  // namespace orvista::ctrl
