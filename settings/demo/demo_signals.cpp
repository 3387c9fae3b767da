// The signals for training, and what stands in for a probe while one of them is shown.
#include "settings/demo/demo_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eDemoSig> demoSignal({
    .group = Group::demo, .index = 0, .name = "demoSignal", .label = "Demo Signal",
    .initial = eDemoSig::sine, .dependsOn = {&menu},
});
cF32Ctrl demoPhase({
    .group = Group::demo, .index = 1, .name = "demoPhase", .label = "Demo Phase",
    .initial = 90, .limits = {0, 360, 1, 1}, .format = degrees,
});
cUi32Ctrl demoWfmGlitchRate({
    .group = Group::demo, .index = 2, .name = "demoWfmGlitchRate", .label = "Demo Wfm Glitch Rate",
    .initial = 1'000'000, .limits = {0, 0xFFFFFFFF, 1, 1}, .digits = 10,
});
cF64Ctrl demoWfmClkRate({
    .group = Group::demo, .index = 3, .name = "demoWfmClkRate", .label = "Demo Wfm Clk Rate",
    .initial = 3.5e6, .limits = {0.1, 20e6, 0.1, 0.1}, .digits = 9, .format = hertz,
});
cF64Ctrl demoPsrrFreq({
    .group = Group::demo, .index = 4, .name = "demoPsrrFreq", .label = "Demo PSRR Freq",
    .initial = 1000, .limits = {0.1, 20e6, 0.1, 0.1}, .digits = 9, .format = hertz,
});
cF64Ctrl demoPsrrAmpGain({
    .group = Group::demo, .index = 5, .name = "demoPsrrAmpGain", .label = "Demo PSRR Amp Gain",
    .initial = 1, .limits = {0, 1, 1e-6, 1e-6}, .digits = 7,
});
cEnumCtrl<eDemoUpdateRate> demoUpdateRate({
    .group = Group::demo, .index = 6, .name = "demoUpdateRate", .label = "Demo Update Rate",
    .initial = eDemoUpdateRate::full, .attributes = notRecalled,
});
cEnumCtrl<eMiscSig> miscSignal({
    .group = Group::demo, .index = 10, .name = "miscSignal", .label = "Misc Signal",
    .initial = eMiscSig::sineOnDemoLug,
});

// --- In place of what the probe says. "None" leaves the probe's own.
PerChannel<cEnumCtrl<eBaseUnits>> chanUnitsOverride({
    .group = Group::demo, .index = 18, .indexStep = 1, .name = "chan#UnitsOverride",
    .label = "Channel # Units Override", .initial = eBaseUnits::blank,
});
cEnumCtrl<eBaseUnits> chanExtUnitsOverride({
    .group = Group::demo, .index = 22, .name = "chanExtUnitsOverride", .label = "Channel Ext Units Override",
    .initial = eBaseUnits::blank,
});
PerChannel<cF64Ctrl> chanProbeAttenOverride({
    .group = Group::demo, .index = 23, .indexStep = 1, .name = "chan#ProbeAttenOverride",
    .label = "Channel # Probe Atten Override",
    .initial = 1, .limits = {0.1, 1000, 0.0001, 0.1}, .digits = 8, .format = ratios,
});
cF64Ctrl chanExtProbeAttenOverride({
    .group = Group::demo, .index = 27, .name = "chanExtProbeAttenOverride", .label = "Channel Ext Probe Atten Override",
    .initial = 1, .limits = {0.1, 1000, 0.0001, 0.1}, .digits = 8, .format = ratios,
});
// clang-format on

}  // namespace orvista::ctrl
