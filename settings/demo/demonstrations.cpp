// Demonstrations that set the instrument up.
#include "controls/engine.h"
#include "settings/channel/channel_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

void RclDemoModeWarning(cCtrl&) {
    if (CtrlSys().poweringOn || CtrlSys().recallingDefault) demoModeWarning.Set(eState::off);
}

void EffDemoModeWarning(cCtrl&) {
    if (demoModeWarning) return;
    serialConfig.Mark();
    demoUpdateRate.SetToDefault();
    for (int channel = 0; channel < 4; ++channel) {
        // The probe that a demonstration has made up leaves with it.
        if (chanUnitsOverride[channel] != chanUnitsOverride[channel].Initial()) chanUnits[channel].SetToDefault();
        if (chanProbeAttenOverride[channel] != chanProbeAttenOverride[channel].Initial())
            chanProbeAtten[channel].SetToDefault();
        chanUnitsOverride[channel].SetToDefault();
        chanProbeAttenOverride[channel].SetToDefault();
    }
    chanExtUnitsOverride.SetToDefault();
    chanExtProbeAttenOverride.SetToDefault();
}

}  // namespace

// clang-format off
// Makes the user know that a default setup ends the demonstration.
cEnumCtrl<eState> demoModeWarning({
    .group = Group::demo, .index = 7, .name = "demoModeWarning", .label = "Demo Mode Warning",
    .values = yesNoValues, .attributes = notRecalled,
    .recall = RclDemoModeWarning, .onChange = EffDemoModeWarning,
});
// clang-format on

}  // namespace orvista::ctrl
