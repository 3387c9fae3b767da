// Earlier plots that stay behind the live one.
#include "hardware/records/signal_path.h"
#include "hardware/screen/display_controller.h"
#include "hardware/setup/display_settings.h"
#include "settings/display/display_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

// Time and fade are passed at each call, before the comparison, as they can change while
// persistence stays on: from infinite to variable, only the fade differs and the routine ends
// there.
void EffConfigPersist(cCtrl&) {
    const bool on = persistMode != ePersistMode::off;
    HaltSigPath();
    DispDvr().SetPersistenceTime(persistTime);
    DispDvr().SetFadeEnable(persistMode == ePersistMode::variable);
    if (GetDisplaySettings().persistence == on) return;
    ChangeDisplaySettings([on](tDisplaySettings& settings) { settings.persistence = on; });
    DispDvr().SetAutostore(on);  // what was collected stays until it is cleared
}

// Keeps the waveforms as they are now, to compare with what comes.
void EffCaptureWfmPersist(cCtrl&) {
    // With persistence on, autostore is in use already, and the last step below would switch it
    // off.
    if (persistMode != ePersistMode::off) return;
    HaltSigPath();
    // With the fade still enabled, the captured waveforms would not stay.
    DispDvr().SetFadeEnable(false);
    // On and at once off again: what is on the screen gets stored, and nothing that comes later is
    // added to it.
    DispDvr().SetAutostore(true);
    DispDvr().SetAutostore(false);
}

void EffDispClearPersist(cCtrl&) {
    HaltSigPath();
    DispDvr().ClearPersistence();
}

}  // namespace

// clang-format off
cEnumCtrl<ePersistMode> persistMode({
    .group = Group::disp, .index = 3, .name = "persistMode", .label = "Persist Mode",
});
cF64Ctrl persistTime({
    .group = Group::disp, .index = 4, .name = "persistTime", .label = "Persist Time",
    .initial = 1.0, .limits = {0.1, 60, 0.1, 0.1}, .digits = 3, .format = seconds,
});
// persistMode and persistTime have no routines of their own; they reach the display through this
// action, which depends on both.
cMntCtrl configPersist({
    .group = Group::disp, .index = 14, .name = "configPersist", .label = "Config Persist",
    .dependsOn = {&persistMode, &persistTime, &segmentedState},
    .onChange = EffConfigPersist,
});
cMntCtrl captureWfmPersist({
    .group = Group::disp, .index = 15, .name = "captureWfmPersist", .label = "Capture Wfm Persist",
    .onChange = EffCaptureWfmPersist,
});
cMntCtrl dispClearPersist({
    .group = Group::disp, .index = 17, .name = "dispClearPersist", .label = "Clear Persistence",
    .onChange = EffDispClearPersist,
});
// clang-format on

}  // namespace orvista::ctrl
