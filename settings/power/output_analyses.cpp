// Ripple, turn on and off, transients and supply rejection: what a supply delivers.
#include "settings/power/power_controls.h"

namespace orvista::ctrl {

namespace {

constexpr Limits durations{5e-9, 20, 1e-9, 1e-9};
constexpr Limits inputVolts{1, 2000, 0.1, 0.1};
constexpr Limits steadyVolts{-30, 30, 0.1, 0.1};
constexpr Limits loads{0.02, 500, 0.001, 0.001};

}  // namespace

// clang-format off
cF64Ctrl pwrOutputDuration({
    .group = Group::power, .index = 36, .name = "pwrOutputDuration", .label = "Power Output Duration",
    .initial = 0.0005, .limits = durations, .digits = 3, .format = seconds,
});

cEnumCtrl<ePwrTurnOnOff> pwrTurnOnOff({
    .group = Group::power, .index = 39, .name = "pwrTurnOnOff", .label = "Power Turn-On/Turn-Off",
    .initial = ePwrTurnOnOff::on,
});
cF64Ctrl pwrTurnOnMaxVolt({
    .group = Group::power, .index = 28, .name = "pwrTurnOnMaxVolt", .label = "Power Turn On Maximum Voltage",
    .initial = 40, .limits = inputVolts, .digits = 3, .format = eBaseUnits::voltPeakToPeak,
});
cF64Ctrl pwrTurnOnSteadyVolt({
    .group = Group::power, .index = 29, .name = "pwrTurnOnSteadyVolt", .label = "Power Turn On Steady Voltage",
    .initial = 12, .limits = steadyVolts, .digits = 3, .format = volts,
});
cF64Ctrl pwrTurnOnDuration({
    .group = Group::power, .index = 30, .name = "pwrTurnOnDuration", .label = "Power Turn On Duration",
    .initial = 0.5, .limits = durations, .digits = 3, .format = seconds,
});
cF64Ctrl pwrTurnOffMaxVolt({
    .group = Group::power, .index = 31, .name = "pwrTurnOffMaxVolt", .label = "Power Turn Off Maximum Voltage",
    .initial = 40, .limits = inputVolts, .digits = 3, .format = eBaseUnits::voltPeakToPeak,
});
cF64Ctrl pwrTurnOffSteadyVolt({
    .group = Group::power, .index = 32, .name = "pwrTurnOffSteadyVolt", .label = "Power Turn Off Steady Voltage",
    .initial = 12, .limits = steadyVolts, .digits = 3, .format = volts,
});
cF64Ctrl pwrTurnOffDuration({
    .group = Group::power, .index = 33, .name = "pwrTurnOffDuration", .label = "Power Turn Off Duration",
    .initial = 1, .limits = durations, .digits = 3, .format = seconds,
});

cF64Ctrl pwrTransientSteadyVolt({
    .group = Group::power, .index = 34, .name = "pwrTransientSteadyVolt", .label = "Power Transient Steady Voltage",
    .initial = 12, .limits = steadyVolts, .digits = 3, .format = volts,
});
cF64Ctrl pwrTransientDuration({
    .group = Group::power, .index = 37, .name = "pwrTransientDuration", .label = "Power Transient Duration",
    .initial = 2e-7, .limits = durations, .digits = 3, .format = seconds,
});
cI32Ctrl pwrOvershoot({
    .group = Group::power, .index = 38, .name = "pwrOvershoot", .label = "Power Overshoot",
    .initial = 10, .limits = {1, 20, 1, 1}, .digits = 2, .format = percents,
});
cF64Ctrl pwrTransInitial({
    .group = Group::power, .index = 40, .name = "pwrTransInitial", .label = "Power Initial Transient Current",
    .initial = 0.06, .limits = loads, .digits = 3, .format = amperes, .below = &pwrTransNew,
});
cF64Ctrl pwrTransNew({
    .group = Group::power, .index = 41, .name = "pwrTransNew", .label = "Power New Transient Current",
    .initial = 0.215, .limits = loads, .digits = 3, .format = amperes, .above = &pwrTransInitial,
});
cEnumCtrl<eState> pwrTransPrmpt({
    .group = Group::power, .index = 42, .name = "pwrTransPrmpt", .label = "Power Transient Prompt",
    .initial = eState::on, .allowed = {eState::on}, .attributes = notRecalled,
});

cF64Ctrl pwrSweepMinFreq({
    .group = Group::power, .index = 43, .name = "pwrSweepMinFreq", .label = "Power Sweep Min Freq",
    .initial = 100, .limits = {20, 20e6, 1, 1}, .digits = 15, .format = hertz, .dependsOn = {&pwrSweepMaxFreq},
});
cF64Ctrl pwrSweepMaxFreq({
    .group = Group::power, .index = 44, .name = "pwrSweepMaxFreq", .label = "Power Sweep Max Freq",
    .initial = 100e3, .limits = {100, 20e6, 1, 1}, .digits = 15, .format = hertz,
});
cEnumCtrl<eState> pwrSweepIsRunning({
    .group = Group::power, .index = 45, .name = "pwrSweepIsRunning", .label = "Power Sweep Is Running",
    .values = yesNoValues, .attributes = notRecalled,
});
cEnumCtrl<eState> pwrSweepCompleted({
    .group = Group::power, .index = 46, .name = "pwrSweepCompleted", .label = "Power Sweep Completed",
    .values = yesNoValues, .attributes = notRecalled,
});
cF64Ctrl pwrMaxRatio({
    .group = Group::power, .index = 47, .name = "pwrMaxRatio", .label = "Power Max Ratio",
    .initial = 100, .limits = {1, 100, 1, 10}, .digits = 15, .format = decibels,
});
cEnumCtrl<eFgenImp> pwrWgenImp({
    .group = Group::power, .index = 48, .name = "pwrWgenImp", .label = "Pwr WaveGen Imp",
    .initial = eFgenImp::highImpedance,
});
cF64Ctrl pwrWgenAmp({
    .group = Group::power, .index = 49, .name = "pwrWgenAmp", .label = "Pwr WaveGen Amp",
    .initial = 0.5, .limits = {0.02, 5, 0.0001, 0.0001}, .digits = 7, .format = eBaseUnits::voltPeakToPeak,
    .stepping = eStepping::digits, .dependsOn = {&pwrWgenImp},
});
// clang-format on

}  // namespace orvista::ctrl
