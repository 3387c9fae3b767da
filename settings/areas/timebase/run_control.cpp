/*
 * Defines the controls that decide how the time base works: mode, reference, run state, segments
 * and zoom. The mode comes first; zoomMode lists it, configTimeMode lists both, and runMode lists
 * configTimeMode, so a change of mode passes along in that order. Keep new dependencies pointing
 * the same way, as a link back from timeMode to one of the later controls would close a loop.
 */
#include "settings/areas/timebase/timebase_controls.h"

#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/demo/demo_controls.h"
#include "settings/areas/display/display_controls.h"
#include "settings/areas/mask/mask_controls.h"
#include "settings/areas/power/power_controls.h"
#include "settings/areas/search/search_controls.h"
#include "settings/areas/ui/ui_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eTimeMode> timeMode({
    .group = Group::time, .index = 0, .name = "timeMode", .label = "Time Mode", .initial = eTimeMode::normal,
    .dependsOn = {&maskTestState, &searchMode, &analyzeFeature, &pwrState, &pwrAnalysisMode, &appDemoPower,
                  &pwrHarmonicsDisp, &listerDisplay},
});
cEnumCtrl<eTimeRef> timeRef({
    .group = Group::time, .index = 1, .name = "timeRef", .label = "Time Ref", .initial = eTimeRef::center,
    .dependsOn = {&timeMode, &lockSweep},
});
cEnumCtrl<eState> timeVernier({
    .group = Group::time, .index = 8, .name = "timeVernier", .label = "Time Vernier",
    .dependsOn = {&timeMode},
});
// The run modes are allowed one by one, so a value added to eRunMode is not among the choices
// until it is named here.
cEnumCtrl<eRunMode> runMode({
    .group = Group::time, .index = 11, .name = "runMode", .label = "Run Mode", .initial = eRunMode::running,
    .allowed = {eRunMode::stopped, eRunMode::running, eRunMode::single, eRunMode::digitize, eRunMode::singleDigitize},
    .dependsOn = {&configTimeMode, &pllEvent, &pllEventClear, &acqRefSignalMode},
});
cEnumCtrl<eSegmentedMode> segmentedState({
    .group = Group::time, .index = 12, .name = "segmentedState", .label = "Segmented State",
    .initial = eSegmentedMode::off,
    .dependsOn = {&timeMode, &maskTestState, &pwrState},
});
cEnumCtrl<eState> zoomMode({
    .group = Group::time, .index = 13, .name = "zoomMode", .label = "Zoom Mode",
    .dependsOn = {&timeMode, &maskTestState, &searchMode, &navigateMode, &lockSweep, &gratType, &analyzeFeature,
                  &pwrState, &pwrAnalysisMode, &appDemoPower, &pwrHarmonicsDisp, &listerDisplay},
});
// Gathers timeMode and zoomMode into one dependency. The scales, delays and calculations of the
// time base list this action, and so follow a change of zoom without naming zoomMode themselves.
cMntCtrl configTimeMode({
    .group = Group::time, .index = 14, .name = "configTimeMode", .label = "Config Time Mode",
    .dependsOn = {&timeMode, &zoomMode},
});
// With on as the single allowed value, the lock cannot be released through this control.
cEnumCtrl<eState> wfmMemLockTime({
    .group = Group::time, .index = 15, .name = "wfmMemLockTime", .label = "Wfm Mem Lock Time", .initial = eState::on,
    .allowed = {eState::on},
});
// Depends on the end of a power sweep and on the menu, which are passing conditions, so it is left
// out of a recall. The time reference, the zoom mode and both scales and delays list it.
cEnumCtrl<eState> lockSweep({
    .group = Group::time, .index = 16, .name = "lockSweep", .label = "Lock Sweep", .values = yesNoValues,
    .attributes = notRecalled,
    .dependsOn = {&pwrSweepCompleted, &menu},
});
// clang-format on

}  // namespace orvista::ctrl
