#include "settings/wavegen/wavegen_controls.h"

#include "settings/calibration/calibration_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/power/power_controls.h"
#include "settings/preferences/preference_controls.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eFgenSig> fgenSignal({
    .group = Group::waveGen, .index = 0, .name = "fgenSignal", .label = "Fgen Signal", .initial = eFgenSig::sine,
    .attributes = factoryDefaultOnly,
});
cEnumCtrl<eFgenImp> fgenImpedance({
    .group = Group::waveGen, .index = 1, .name = "fgenImpedance", .label = "Fgen Impedance",
    .initial = eFgenImp::highImpedance, .attributes = factoryDefaultOnly,
});
cF64Ctrl fgenAmplitude({
    .group = Group::waveGen, .index = 2, .name = "fgenAmplitude", .label = "Fgen Amplitude", .initial = 0.5,
    .limits = {0.02, 5.0, 1e-4}, .digits = 7, .format = voltsPeakToPeak, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenImpedance, &fgenSignal},
});
cF64Ctrl fgenOffset({
    .group = Group::waveGen, .index = 3, .name = "fgenOffset", .label = "Fgen Offset", .limits = {-1.5, 1.5, 1e-4},
    .digits = 7, .format = volts, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenImpedance, &fgenSignal},
});
cF64Ctrl fgenHighLevel({
    .group = Group::waveGen, .index = 4, .name = "fgenHighLevel", .label = "Fgen High Level", .initial = 0.25,
    .limits = {-2.5, 2.5, 1e-4}, .digits = 7, .format = volts, .attributes = notRecalled | noBounceBack,
    .dependsOn = {&fgenImpedance, &fgenAmplitude, &fgenOffset},
});
cF64Ctrl fgenLowLevel({
    .group = Group::waveGen, .index = 5, .name = "fgenLowLevel", .label = "Fgen Low Level", .initial = -0.25,
    .limits = {-2.5, 2.5, 1e-4}, .digits = 7, .format = volts, .attributes = notRecalled | noBounceBack,
    .dependsOn = {&fgenImpedance, &fgenAmplitude, &fgenOffset},
});
cMntCtrl fgenLevelConfig({
    .group = Group::waveGen, .index = 6, .name = "fgenLevelConfig", .label = "Fgen Level Config",
});
cF64Ctrl fgenFrequency({
    .group = Group::waveGen, .index = 7, .name = "fgenFrequency", .label = "Fgen Frequency", .initial = 1000.0,
    .limits = {0.1, 20000000, 0.1}, .digits = 9, .format = hertz, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenSignal, &wgenModState, &wgenModType},
});
cF64Ctrl fgenPeriod({
    .group = Group::waveGen, .index = 8, .name = "fgenPeriod", .label = "Fgen Period", .initial = 0.001,
    .limits = {5e-8, 10.0, 1e-11}, .digits = 15, .format = seconds, .attributes = adjustOnly | noLimitMessage,
    .dependsOn = {&fgenFrequency},
});
cI32Ctrl fgenDutyCycle({
    .group = Group::waveGen, .index = 9, .name = "fgenDutyCycle", .label = "Fgen Duty Cycle", .initial = 50,
    .limits = {20, 80, 1}, .format = percents, .attributes = factoryDefaultOnly,
});
cI32Ctrl fgenSymmetry({
    .group = Group::waveGen, .index = 10, .name = "fgenSymmetry", .label = "Fgen Symmetry", .initial = 50,
    .limits = {0, 100, 1}, .format = percents, .attributes = factoryDefaultOnly,
});
cF64Ctrl fgenPulseWidth({
    .group = Group::waveGen, .index = 11, .name = "fgenPulseWidth", .label = "Fgen Pulse Width", .initial = 1e-4,
    .limits = {20e-9, 10, 10e-9}, .digits = 15, .format = seconds, .attributes = factoryDefaultOnly | noBounceBack,
    .dependsOn = {&fgenSignal, &fgenFrequency},
});
cI32Ctrl fgenAddNoise({
    .group = Group::waveGen, .index = 12, .name = "fgenAddNoise", .label = "Fgen Add Noise", .limits = {0, 100, 1},
    .format = percents, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenSignal, &fgenAmplitude},
});
cMntCtrl fgenReset({
    .group = Group::waveGen, .index = 13, .name = "fgenReset", .label = "Fgen Reset",
});
cMntCtrl fgenPresetTtl({
    .group = Group::waveGen, .index = 14, .name = "fgenPresetTtl", .label = "Fgen Preset TTL", .onlyWhenSet = true,
    .dependsOn = {&fgenSignal, &fgenImpedance},
});
cMntCtrl fgenPresetCmos5({
    .group = Group::waveGen, .index = 15, .name = "fgenPresetCmos5", .label = "Fgen Preset CMOS 5V",
    .onlyWhenSet = true,
    .dependsOn = {&fgenSignal, &fgenImpedance},
});
cMntCtrl fgenPresetCmos33({
    .group = Group::waveGen, .index = 16, .name = "fgenPresetCmos33", .label = "Fgen Preset CMOS 3.3V",
    .onlyWhenSet = true,
    .dependsOn = {&fgenSignal, &fgenImpedance},
});
cMntCtrl fgenPresetCmos25({
    .group = Group::waveGen, .index = 17, .name = "fgenPresetCmos25", .label = "Fgen Preset CMOS 2.5V",
    .onlyWhenSet = true,
    .dependsOn = {&fgenSignal, &fgenImpedance},
});
cMntCtrl fgenPresetEcl({
    .group = Group::waveGen, .index = 18, .name = "fgenPresetEcl", .label = "Fgen Preset ECL", .onlyWhenSet = true,
    .dependsOn = {&fgenSignal, &fgenImpedance},
});
cEnumCtrl<eState> wavegenOverload({
    .group = Group::waveGen, .index = 42, .name = "wavegenOverload", .label = "Wavegen Overload",
    .attributes = notRecalled,
});
cEnumCtrl<eWgMode> wavegenMode({
    .group = Group::waveGen, .index = 43, .name = "wavegenMode", .label = "Wavegen Mode", .initial = eWgMode::off,
    .attributes = factoryDefaultOnly,
    .dependsOn = {&calRunningState, &pwrSweepIsRunning, &storeDemoState},
});
cMntCtrl wavegenConfig({
    .group = Group::waveGen, .index = 44, .name = "wavegenConfig", .label = "Wavegen Config",
    .dependsOn = {&wavegenMode, &fgenSignal, &fgenFrequency, &fgenAmplitude, &fgenOffset, &fgenDutyCycle,
                  &fgenSymmetry, &fgenPulseWidth, &fgenAddNoise, &arbVolt, &arbTotalPts, &arbInterpolate, &demoPhase,
                  &demoSignal, &miscSignal, &wavegenEzDemoActive, &wgenModState, &wgenModType, &wgenModSignal,
                  &wgenModAmDepth, &wgenModSymmetry, &wgenModAmFreq, &wgenModFmFreq, &wgenModFmDev,
                  &wgenModFskHopFreq, &wgenModFskRate},
});
// clang-format on

}  // namespace orvista::ctrl
