// The current-probe module.
#pragma once

#include "controls/controls.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

extern cEnumCtrl<eChanId> tesselProbeA1Src;
extern cEnumCtrl<eChanId> tesselProbeA2Src;
extern cEnumCtrl<eChanId> tesselProbeB1Src;
extern cEnumCtrl<eChanId> tesselProbeB2Src;
extern cMntCtrl tesselProbeConfigPrompt;

}  // namespace orvista::ctrl
