// Which channels form a pair on one current-probe module.
#include "settings/channel/channel_controls.h"
#include "settings/channel/current_probe_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eChanId> tesselProbeA1Src({
    .group = Group::chanSystem, .index = 0, .name = "tesselProbeA1Src", .label = "Tessel Probe A1 Src",
    .initial = eChanId::none, .allowed = kAnalogSources, .mayBeEmpty = true, .dependsOn = {&chanProbeId},
});
cEnumCtrl<eChanId> tesselProbeA2Src({
    .group = Group::chanSystem, .index = 1, .name = "tesselProbeA2Src", .label = "Tessel Probe A2 Src",
    .initial = eChanId::none, .allowed = kAnalogSources, .mayBeEmpty = true,
    .dependsOn = {&chanProbeId, &tesselProbeA1Src},
});
cEnumCtrl<eChanId> tesselProbeB1Src({
    .group = Group::chanSystem, .index = 2, .name = "tesselProbeB1Src", .label = "Tessel Probe B1 Src",
    .initial = eChanId::none, .allowed = kAnalogSources, .mayBeEmpty = true,
    .dependsOn = {&chanProbeId, &tesselProbeA1Src},
});
cEnumCtrl<eChanId> tesselProbeB2Src({
    .group = Group::chanSystem, .index = 3, .name = "tesselProbeB2Src", .label = "Tessel Probe B2 Src",
    .initial = eChanId::none, .allowed = kAnalogSources, .mayBeEmpty = true,
    .dependsOn = {&chanProbeId, &tesselProbeB1Src, &tesselProbeA2Src},
});
cMntCtrl tesselProbeConfigPrompt({
    .group = Group::chanSystem, .index = 4, .name = "tesselProbeConfigPrompt", .label = "Tessel Probe Config Prompt",
    .dependsOn = {&tesselProbeA1Src, &tesselProbeA2Src, &tesselProbeB1Src, &tesselProbeB2Src},
});
// clang-format on

}  // namespace orvista::ctrl
