// The current-probe module.
#pragma once

#include "controls/controls.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

extern cEnumCtrl<eChanId> tesselProbeA1Src;
extern cEnumCtrl<eChanId> tesselProbeA2Src;
extern cEnumCtrl<eChanId> tesselProbeB1Src;
extern cEnumCtrl<eChanId> tesselProbeB2Src;
extern cMntCtrl tesselProbeConfigPrompt;  // opens a menu: it stands in ui/menus/

// The channels, from 0, that share a module: those of its first and second output; -1: none.
struct tTesselPair {
    int first = -1, second = -1;
};
tTesselPair GetTesselPair(int unit);

}  // namespace orvista::ctrl
