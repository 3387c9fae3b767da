// Ripple, turn on and off, transients and supply rejection: what a supply delivers.
#include <algorithm>
#include <cmath>

#include "controls/engine.h"
#include "hardware/generator/generator_settings.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"
#include "settings/power/sweep_axis.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

constexpr Limits durations{5e-9, 20, 1e-9, 1e-9};
// Shared by turn on and turn off, as are the steady voltages below, so a value that one of the
// pair accepts is within the limits of the other.
constexpr Limits inputVolts{1, 2000, 0.1, 0.1};
constexpr Limits steadyVolts{-30, 30, 0.1, 0.1};
constexpr Limits loads{0.02, 500, 0.001, 0.001};

// Both tests are of one supply: its voltages hold for both.
template <cF64Ctrl& changed, cF64Ctrl& partner>
void EffSameSupply(cCtrl&) {
    // Setting turn on to 60 V sets turn off to 60 V with byPartner; the handler of turn off sees
    // that mark and stops. Without it the two would go on setting each other.
    if (changed.WasSet() && !changed.Is(byPartner)) partner.Set(changed, byPartner | quiet);
}

// --- Sweep

constexpr double lowestSweep = 20, highestSweep = 20e6;

// Whole decades, and the ends of the range: the next one in the direction of the change.
eCheck ChkPwrSweepFreq(cCtrl& control) {
    // The logarithm of a whole decade may come out a hair beside the integer; without this margin,
    // 1000 could be taken to the next decade instead of staying.
    constexpr double rounding = 1e-9;
    auto& frequency = static_cast<cF64Ctrl&>(control);
    const double asked = frequency.Requested();
    // A request outside the range of the sweep isn't rounded into it but goes on to StandardCheck
    // as it was asked.
    if (frequency.WasSet() && asked != frequency && asked >= lowestSweep && asked <= highestSweep) {
        const double exponent = std::log10(asked);
        // From 100 Hz, a request for 101 gives ceil(2.004) = 3, so 1 kHz; from 1 kHz, one for 999
        // gives floor(2.9996) = 2, so 100 Hz.
        const double decade = asked < frequency ? std::floor(exponent + rounding) : std::ceil(exponent - rounding);
        // The ends aren't decades, so the clamp supplies them: from 100 down, 50 leads to 10 and
        // is raised to 20; from 10 MHz up, 11 MHz leads to 100 MHz and is cut to 20 MHz.
        frequency.Request(std::clamp(std::pow(10, decade), lowestSweep, highestSweep));
    }
    const eCheck outcome = frequency.StandardCheck();
    // What was refused doesn't come by itself later on.
    if (frequency.WasSet() && !CtrlSys().recalling) frequency.Request(frequency);
    return outcome;
}

// At least one decade below the upper end.
void AdjPwrSweepMinFreq(cCtrl&) {
    const double lowest = pwrSweepMinFreq.GetLimits().min;
    // Subtracting 1 makes a maximum that is itself a decade fall to the one below: 100 kHz gives
    // floor(log10(99999)) = 4, so 10 kHz. For 20 MHz the result is 10 MHz. The maximum is at least
    // 100, so the logarithm gets a positive argument.
    const double highest = std::pow(10, std::floor(std::log10(pwrSweepMaxFreq - 1)));
    // With the maximum at 100 Hz the decade below is 10, less than the lowest sweep frequency;
    // std::max then leaves 20 as the one value, and the range doesn't turn round.
    pwrSweepMinFreq.SetRange(lowest, std::max(highest, lowest));
}

// The curve belongs to the axis that it was swept for.
void EffPwrSweepFreq(cCtrl&) {
    // Outside the power application, or without a sweep on the screen, function 0 may be showing
    // something else and must be left alone.
    if (!pwrState || !IsSweepShown()) return;
    funcOn[0].Set(eState::off, quiet);
    funcMlogClear[0].Set(quiet);
}

// A setup may have been kept while a sweep ran, which it doesn't bring back: nor what the generator did for it.
void RclPwrSweepIsRunning(cCtrl&) {
    // Looks at what the setup asks for, not at the present value. Without this a recall would
    // claim a sweep that nothing carries out. The generator is switched off just in this case;
    // otherwise the setup's own mode holds.
    if (pwrSweepIsRunning.Requested() != eState::on) return;
    pwrSweepIsRunning.SetToDefault();
    wavegenMode.Set(eWgMode::off, quiet);
}

// What a sweep has found goes with it: no other function can show its log.
void EffPwrSweepCompleted(cCtrl&) {
    // All three conditions count: a sweep that is running still needs the function although it
    // isn't completed, and during a recall the setup itself decides whether the function is on.
    if (!pwrSweepCompleted && !pwrSweepIsRunning && !CtrlSys().recalling) funcOn[0].Set(eState::off, quiet);
}

// The load gets the same as before.
void EffPwrWgenImp(cCtrl&) {
    // Without a real change nothing may be scaled, or choosing the same impedance again would
    // double or halve the amplitude.
    if (pwrWgenImp == pwrWgenImp.Previous()) return;
    // Into a matched load half of the open-circuit voltage arrives, so 0.5 V at high impedance
    // becomes 0.25 V for the other setting, and back again.
    pwrWgenAmp.Rescale(pwrWgenImp == eFgenImp::highImpedance ? 2 : 0.5);
}

void AdjPwrWgenAmp(cCtrl&) {
    // The generator's limits for a sine depend on the load, so they take the place of the fixed
    // ones in the definition once the impedance changes.
    pwrWgenAmp.SetLimits(GetAmplitudeLimits(pwrWgenImp, eFgenSig::sine));
}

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
// Names itself first and its partner second; pwrTurnOffMaxVolt does the reverse. Both start at 40
// V, so the pair agrees before either is set, and a new default must be given to both.
cF64Ctrl pwrTurnOnMaxVolt({
    .group = Group::power, .index = 28, .name = "pwrTurnOnMaxVolt", .label = "Power Turn On Maximum Voltage",
    .initial = 40, .limits = inputVolts, .digits = 3, .format = eBaseUnits::voltPeakToPeak,
    .onChange = EffSameSupply<pwrTurnOnMaxVolt, pwrTurnOffMaxVolt>,
});
cF64Ctrl pwrTurnOnSteadyVolt({
    .group = Group::power, .index = 29, .name = "pwrTurnOnSteadyVolt", .label = "Power Turn On Steady Voltage",
    .initial = 12, .limits = steadyVolts, .digits = 3, .format = volts,
    .onChange = EffSameSupply<pwrTurnOnSteadyVolt, pwrTurnOffSteadyVolt>,
});
// Not paired with the turn off duration: how long a supply takes to start and to stop are separate
// matters, at first 0.5 s and 1 s.
cF64Ctrl pwrTurnOnDuration({
    .group = Group::power, .index = 30, .name = "pwrTurnOnDuration", .label = "Power Turn On Duration",
    .initial = 0.5, .limits = durations, .digits = 3, .format = seconds,
});
cF64Ctrl pwrTurnOffMaxVolt({
    .group = Group::power, .index = 31, .name = "pwrTurnOffMaxVolt", .label = "Power Turn Off Maximum Voltage",
    .initial = 40, .limits = inputVolts, .digits = 3, .format = eBaseUnits::voltPeakToPeak,
    .onChange = EffSameSupply<pwrTurnOffMaxVolt, pwrTurnOnMaxVolt>,
});
cF64Ctrl pwrTurnOffSteadyVolt({
    .group = Group::power, .index = 32, .name = "pwrTurnOffSteadyVolt", .label = "Power Turn Off Steady Voltage",
    .initial = 12, .limits = steadyVolts, .digits = 3, .format = volts,
    .onChange = EffSameSupply<pwrTurnOffSteadyVolt, pwrTurnOnSteadyVolt>,
});
cF64Ctrl pwrTurnOffDuration({
    .group = Group::power, .index = 33, .name = "pwrTurnOffDuration", .label = "Power Turn Off Duration",
    .initial = 1, .limits = durations, .digits = 3, .format = seconds,
});

// FillPowerParameters hands this to the analyzer as the steady level, together with pwrOvershoot
// as the tolerance around it.
cF64Ctrl pwrTransientSteadyVolt({
    .group = Group::power, .index = 34, .name = "pwrTransientSteadyVolt", .label = "Power Transient Steady Voltage",
    .initial = 12, .limits = steadyVolts, .digits = 3, .format = volts,
});
cF64Ctrl pwrTransientDuration({
    .group = Group::power, .index = 37, .name = "pwrTransientDuration", .label = "Power Transient Duration",
    .initial = 2e-7, .limits = durations, .digits = 3, .format = seconds,
});
// Whole percents; divided by 100 when it is handed on.
cI32Ctrl pwrOvershoot({
    .group = Group::power, .index = 38, .name = "pwrOvershoot", .label = "Power Overshoot",
    .initial = 10, .limits = {1, 20, 1, 1}, .digits = 2, .format = percents,
});
// Tied to pwrTransNew, which names this one in turn, so the initial current stays on the lower
// side of the new one. The defaults, 0.06 and 0.215 A, keep to that.
cF64Ctrl pwrTransInitial({
    .group = Group::power, .index = 40, .name = "pwrTransInitial", .label = "Power Initial Transient Current",
    .initial = 0.06, .limits = loads, .digits = 3, .format = amperes, .below = &pwrTransNew,
});
cF64Ctrl pwrTransNew({
    .group = Group::power, .index = 41, .name = "pwrTransNew", .label = "Power New Transient Current",
    .initial = 0.215, .limits = loads, .digits = 3, .format = amperes, .above = &pwrTransInitial,
});
// On is the one allowed value, and a setup doesn't bring it.
cEnumCtrl<eState> pwrTransPrmpt({
    .group = Group::power, .index = 42, .name = "pwrTransPrmpt", .label = "Power Transient Prompt",
    .initial = eState::on, .allowed = {eState::on}, .attributes = notRecalled,
});

// Depends on the upper end, from which AdjPwrSweepMinFreq works out how high this may go.
cF64Ctrl pwrSweepMinFreq({
    .group = Group::power, .index = 43, .name = "pwrSweepMinFreq", .label = "Power Sweep Min Freq",
    .initial = 100, .limits = {lowestSweep, highestSweep, 1, 1}, .digits = 15, .format = hertz, .dependsOn = {&pwrSweepMaxFreq},
    .adjustLimits = AdjPwrSweepMinFreq, .check = ChkPwrSweepFreq, .onChange = EffPwrSweepFreq,
});
cF64Ctrl pwrSweepMaxFreq({
    .group = Group::power, .index = 44, .name = "pwrSweepMaxFreq", .label = "Power Sweep Max Freq",
    .initial = 100e3, .limits = {100, highestSweep, 1, 1}, .digits = 15, .format = hertz,
    .check = ChkPwrSweepFreq, .onChange = EffPwrSweepFreq,
});
// Unlike pwrSweepCompleted it is part of a setup, so it needs a recall handler that withdraws a
// sweep that was running when the setup was kept.
cEnumCtrl<eState> pwrSweepIsRunning({
    .group = Group::power, .index = 45, .name = "pwrSweepIsRunning", .label = "Power Sweep Is Running",
    .values = yesNoValues, .recall = RclPwrSweepIsRunning,
});
cEnumCtrl<eState> pwrSweepCompleted({
    .group = Group::power, .index = 46, .name = "pwrSweepCompleted", .label = "Power Sweep Completed",
    .values = yesNoValues, .attributes = notRecalled,
    .onChange = EffPwrSweepCompleted,
});
cF64Ctrl pwrMaxRatio({
    .group = Group::power, .index = 47, .name = "pwrMaxRatio", .label = "Power Max Ratio",
    .initial = 100, .limits = {1, 100, 1, 10}, .digits = 15, .format = decibels,
});
// Starts at high impedance, so the initial 0.5 V of pwrWgenAmp is an open-circuit amplitude.
cEnumCtrl<eFgenImp> pwrWgenImp({
    .group = Group::power, .index = 48, .name = "pwrWgenImp", .label = "Pwr WaveGen Imp",
    .initial = eFgenImp::highImpedance,
    .onChange = EffPwrWgenImp,
});
cF64Ctrl pwrWgenAmp({
    .group = Group::power, .index = 49, .name = "pwrWgenAmp", .label = "Pwr WaveGen Amp",
    .initial = 0.5, .limits = {0.02, 5, 0.0001, 0.0001}, .digits = 7, .format = eBaseUnits::voltPeakToPeak,
    .stepping = eStepping::digits, .dependsOn = {&pwrWgenImp},
    .adjustLimits = AdjPwrWgenAmp,
});
// clang-format on

}  // namespace orvista::ctrl
