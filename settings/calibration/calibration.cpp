#include "settings/calibration/calibration_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

constexpr unsigned kept = notRecalled | recalledAtPowerOn | factoryDefaultOnly;

}  // namespace

// clang-format off
cEnumCtrl<eState> calRunningState({
    .group = Group::cal, .index = 1, .name = "calRunningState", .label = "Cal Running", .attributes = notRecalled,
});
cEnumCtrl<eAuxOutSel> auxOutput({
    .group = Group::cal, .index = 2, .name = "auxOutput", .label = "Aux Output",
    .initial = eAuxOutSel::triggerOutput, .dependsOn = {&wavegenMode, &trigMode, &edgeSrc, &edgeSlope, &fgenSignal},
});
cEnumCtrl<eState> calProtect({
    .group = Group::cal, .index = 3, .name = "calProtect", .label = "Cal Protect", .attributes = notRecalled,
});
cEnumCtrl<eChanId> cableCalRefSrc({
    .group = Group::cal, .index = 4, .name = "cableCalRefSrc", .label = "Cable Cal Ref Source",
    .initial = eChanId::ch1, .allowed = kAnalogSources, .attributes = kept,
});
cEnumCtrl<eChanId> cableCalTestSrc({
    .group = Group::cal, .index = 5, .name = "cableCalTestSrc", .label = "Cable Cal Test Source",
    .initial = eChanId::ch2, .allowed = kAnalogSources, .attributes = kept, .dependsOn = {&cableCalRefSrc},
});
cEnumCtrl<eCableCal> cableCal({
    .group = Group::cal, .index = 6, .name = "cableCal", .label = "Cable Calibration",
    .initial = eCableCal::idle, .count = 4, .attributes = notRecalled,
});
// clang-format on

}  // namespace orvista::ctrl
