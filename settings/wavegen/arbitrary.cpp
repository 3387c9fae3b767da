#include "settings/wavegen/wavegen_controls.h"

#include "settings/channel/channel_controls.h"
#include "settings/math/math_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eState> arbInterpolate({
    .group = Group::waveGen, .index = 19, .name = "arbInterpolate", .label = "Arb Interpolate",
    .attributes = factoryDefaultOnly,
});
cEnumCtrl<eChanId> arbSrc({
    .group = Group::waveGen, .index = 20, .name = "arbSrc", .label = "Arb Source", .initial = eChanId::none,
    .allowed = kAnalogSources | kReferences | cSourceSet{eChanId::f1}, .mayBeEmpty = true,
    .dependsOn = {&chanOn, {&funcOn, 0}, &wfmMemMasterState, &wfmMemState, &wfmMemLoaded},
});
cMntCtrl arbStore({
    .group = Group::waveGen, .index = 21, .name = "arbStore", .label = "Store To Arb",
});
cI32Ctrl arbInitialPts({
    .group = Group::waveGen, .index = 22, .name = "arbInitialPts", .label = "Arb Initial Pts", .initial = 2,
    .limits = {2, 8192, 1}, .digits = 4, .attributes = factoryDefaultOnly,
});
cI32Ctrl arbCurrentPoint({
    .group = Group::waveGen, .index = 23, .name = "arbCurrentPoint", .label = "Arb Current Point", .initial = 1,
    .limits = {1, 8192, 1}, .digits = 4, .attributes = notRecalled | noLimitMessage | noBounceBack,
    .dependsOn = {&arbTotalPts},
});
cI32Ctrl arbTotalPts({
    .group = Group::waveGen, .index = 24, .name = "arbTotalPts", .label = "Arb Total Pts", .initial = 2,
    .limits = {1, 8192, 1}, .digits = 4, .format = points, .attributes = notRecalled,
});
cMntCtrl arbInit({
    .group = Group::waveGen, .index = 25, .name = "arbInit", .label = "Arb Initialize",
});
cF64Ctrl arbVolt({
    .group = Group::waveGen, .index = 26, .name = "arbVolt", .label = "Arb Volt", .initial = 1e-5,
    .limits = {-5, 5, 1e-4}, .digits = 7, .format = volts, .attributes = notRecalled,
    .dependsOn = {&arbCurrentPoint, &arbRemovePoint, &fgenOffset, &fgenAmplitude},
});
cMntCtrl arbInsertPoint({
    .group = Group::waveGen, .index = 27, .name = "arbInsertPoint", .label = "Arb Insert Point",
});
cMntCtrl arbRemovePoint({
    .group = Group::waveGen, .index = 28, .name = "arbRemovePoint", .label = "Arb Remove Point",
});
cMntCtrl arbPublish({
    .group = Group::waveGen, .index = 29, .name = "arbPublish", .label = "Arb Publish",
    .dependsOn = {&arbStore},
});
cMntCtrl arbReset({
    .group = Group::waveGen, .index = 30, .name = "arbReset", .label = "Arb Reset",
});
cMntCtrl arbSaveInternalMem({
    .group = Group::waveGen, .index = 31, .name = "arbSaveInternalMem", .label = "Arb Save Internal Mem",
    .dependsOn = {&arbPublish, &arbInterpolate, &arbTotalPts},
});
// clang-format on

}  // namespace orvista::ctrl
