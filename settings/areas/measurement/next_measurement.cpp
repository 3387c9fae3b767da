// The measurement that the user puts together, the actions that install and clear, and statistics.
#include <cfloat>

#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/channel/channel_controls.h"
#include "settings/areas/channel/current_probe_controls.h"
#include "settings/areas/digital/digital_controls.h"
#include "settings/areas/math/math_controls.h"
#include "settings/areas/measurement/measurement_controls.h"
#include "settings/areas/power/power_controls.h"
#include "settings/areas/preferences/preference_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/trigger/trigger_controls.h"
#include "settings/areas/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eMeasMode> measMode({
    .group = Group::meas, .index = 0, .name = "measMode", .label = "Meas Mode", .dependsOn = {&measEnable},
});
// Its dependencies all lie outside the next measurement, so no other nextMeas control can affect
// it through this list. The algorithm lists this source and the second source lists both, so a
// change here reaches nextMeasSrc2 by two routes.
cEnumCtrl<eChanId> nextMeasSrc1({
    .group = Group::meas, .index = 1, .name = "nextMeasSrc1", .label = "Next Meas Source 1", .initial = eChanId::ch1,
    .mayBeEmpty = true,
    .dependsOn = {&chanOn, &digitalYScale, {&funcOn, 0}, &wfmMemMasterState, &wfmMemState},
});
// Comes last of three: source 1, then algorithm, then source 2. Neither of the others lists this
// control, which keeps the chain free of a loop. The initial ch2 differs from the ch1 of source 1,
// so the pair starts out as two channels.
cEnumCtrl<eChanId> nextMeasSrc2({
    .group = Group::meas, .index = 2, .name = "nextMeasSrc2", .label = "Next Meas Source 2", .initial = eChanId::ch2,
    .mayBeEmpty = true,
    .dependsOn = {&chanOn, &digitalYScale, {&funcOn, 0}, &wfmMemMasterState, &wfmMemState, {&funcOp, 0}, &nextMeasAlg,
                  &nextMeasSrc1, &tesselProbeA1Src, &tesselProbeA2Src, &tesselProbeB1Src, &tesselProbeB2Src},
});
// Time mode, trigger mode and the power state are dependencies too, so the choice can be affected
// while the source stays the same.
cEnumCtrl<eMeasType> nextMeasAlg({
    .group = Group::meas, .index = 3, .name = "nextMeasAlg", .label = "Next Meas Algorithm",
    .initial = eMeasType::frequency, .mayBeEmpty = true,
    .dependsOn = {&nextMeasSrc1, {&funcOp, 0}, &timeMode, &configTimeMode, &trigMode, &measEnable, &pwrState,
                  &tesselProbeA1Src, &tesselProbeB1Src},
});
// Follows the algorithm and not the source. The allowed list leaves out eSlope::either, so the
// edge always has one definite direction.
cEnumCtrl<eSlope> nextMeasSrc1Slope({
    .group = Group::meas, .index = 19, .name = "nextMeasSrc1Slope", .label = "Next Meas Source 1 Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive}, .dependsOn = {&nextMeasAlg},
});
cEnumCtrl<eSlope> nextMeasSrc2Slope({
    .group = Group::meas, .index = 20, .name = "nextMeasSrc2Slope", .label = "Next Meas Source 2 Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive}, .dependsOn = {&nextMeasAlg},
});
// Zero is within the limits, so code that reads the count must cope with 0 as well as with 1 to
// 1000.
cUi32Ctrl nextMeasSrc1Count({
    .group = Group::meas, .index = 21, .name = "nextMeasSrc1Count", .label = "Next Meas Src 1 Count",
    .limits = {0, 1000, 1}, .digits = 4,
});
cUi32Ctrl nextMeasSrc2Count({
    .group = Group::meas, .index = 22, .name = "nextMeasSrc2Count", .label = "Next Meas Src 2 Count",
    .limits = {0, 1000, 1}, .digits = 4,
});
cMntCtrl newMeas({
    .group = Group::meas, .index = 24, .name = "newMeas", .label = "New Meas",
});
// Lists newMeas but none of the nextMeas controls, so picking a source or algorithm is not by
// itself a change that this action depends on. The algorithms of measurements 1 to 4 are listed as
// well, which ties installing to what is already there.
cMntCtrl installMeas({
    .group = Group::meas, .index = 15, .name = "installMeas", .label = "Install Meas",
    .dependsOn = {&measMode, &newMeas, &chanOn, &digitalYScale, {&funcOn, 0}, {&funcOp, 0}, &timeMode, &trigMode,
                  &trigCoup, &wfmMemMasterState, &wfmMemState, &meas1Alg, &meas2Alg, &meas3Alg, &meas4Alg},
});
cMntCtrl defaultQuickMeas({
    .group = Group::meas, .index = 23, .name = "defaultQuickMeas", .label = "Default Quick Meas",
});
cMntCtrl measAll({
    .group = Group::meas, .index = 58, .name = "measAll", .label = "Meas All",
});
cMntCtrl clearMeas({
    .group = Group::meas, .index = 16, .name = "clearMeas", .label = "Clear Meas",
});
cMntCtrl clearMeas1({
    .group = Group::meas, .index = 52, .name = "clearMeas1", .label = "Clear Meas 1",
});
cMntCtrl clearMeas2({
    .group = Group::meas, .index = 53, .name = "clearMeas2", .label = "Clear Meas 2",
});
cMntCtrl clearMeas3({
    .group = Group::meas, .index = 54, .name = "clearMeas3", .label = "Clear Meas 3",
});
cMntCtrl clearMeas4({
    .group = Group::meas, .index = 55, .name = "clearMeas4", .label = "Clear Meas 4",
});
// The single allowed value is on, so the control cannot be set to off.
cEnumCtrl<eState> showMeas({
    .group = Group::meas, .index = 17, .name = "showMeas", .label = "Show Meas",
    .initial = eState::on, .allowed = {eState::on},
});
cEnumCtrl<eMeasWindow> measWindow({
    .group = Group::meas, .index = 59, .name = "measWindow", .label = "Meas Window",
    .initial = eMeasWindow::automatic, .dependsOn = {&zoomMode},
});

cMntCtrl resetMeasStats({
    .group = Group::meas, .index = 56, .name = "resetMeasStats", .label = "Reset Meas Statistics",
});
cMntCtrl incrementMeasStats({
    .group = Group::meas, .index = 57, .name = "incrementMeasStats", .label = "Increment Meas Statistics",
});
cEnumCtrl<eState> relativeStdDev({
    .group = Group::meas, .index = 60, .name = "relativeStdDev", .label = "Relative Standard Deviation",
});
// The top value is a marker and not a length: 2 to 2000 are real counts. Raising the upper limit
// would make 2001 look like an ordinary count.
cI32Ctrl statisticsLength({  // 2001: of all values
    .group = Group::meas, .index = 61, .name = "statisticsLength", .label = "Statistics Length",
    .initial = 2001, .limits = {2, 2001, 1}, .digits = 4,
});

// The lower limit is -DBL_MAX because DBL_MIN is the smallest positive normal double, not the most
// negative one. Fifteen decimal digits are what a double is sure to keep.
cF64Ctrl immedMeasResult({
    .group = Group::meas, .index = 13, .name = "immedMeasResult", .label = "Immed Meas Result",
    .limits = {-DBL_MAX, DBL_MAX}, .digits = 15, .attributes = notRecalled,
});
// Starts at incomplete, so the result's initial value can be told from a measured one. Result and
// status both carry notRecalled and so stay matched.
cEnumCtrl<eMeasStatus> immedMeasStatus({
    .group = Group::meas, .index = 14, .name = "immedMeasStatus", .label = "Immed Meas Status",
    .initial = eMeasStatus::incomplete, .attributes = notRecalled,
});
// clang-format on

}  // namespace orvista::ctrl
