// Shape, frequency and mode of the wave generator, and what passes all of its settings on.
#include <algorithm>
#include <cmath>

#include "controls/engine.h"
#include "hardware/generator/arbitrary_waveform.h"
#include "hardware/generator/demo_patterns.h"
#include "hardware/generator/demo_signals.h"
#include "hardware/generator/generator_modulation.h"
#include "hardware/generator/wave_generator.h"
#include "hardware/records/signal_path.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "settings/calibration/calibration_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/channel_input.h"
#include "settings/demo/demo_controls.h"
#include "settings/power/power_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/wavegen/generator_routines.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

// On the entry platform the list is cut to six shapes, and the others, the arbitrary one among
// them, aren't offered.
void IniFgenSignal(cCtrl&) {
    using enum eFgenSig;
    if (PlatformProfile().platform != ePlatform::braskEntry) return;
    fgenSignal.AllowOnly({sine, square, ramp, pulse, dc, noise});
    fgenSignal.OfferAllowed();
}

// Tells of a value that another setting has moved.
eCheck TellWhenMoved(cContCtrl& control, eCheck outcome, eMessage message) {
    // Speaks up when the limits moved a value nobody had just entered, as when switching on FM
    // lifts 1 Hz to 10 Hz. Recalls and starts move many values and stay silent. The outcome passes
    // through unchanged.
    const bool isNews = !CtrlSys().recalling && !CtrlSys().poweringOn;
    if (outcome == eCheck::coerced && !control.WasSet() && isNews) hooks::showMessage({message});
    return outcome;
}

// --- Frequency and what belongs to single shapes

void AdjFgenFrequency(cCtrl&) {
    // Starts from the shape's own limits, and modulation narrows them. For FSK the upper end can
    // just go down: a shape that ends at 5 MHz keeps 5 MHz, one that reaches 20 MHz ends at 10
    // MHz.
    Limits limits = GetFrequencyLimits(fgenSignal);
    if (wgenModState && wgenModType == eWgenMod::fm) limits.min = 10;
    if (wgenModState && wgenModType == eWgenMod::fsk) {
        limits.min = 10e3;
        limits.max = std::min(limits.max, 10e6);
    }
    fgenFrequency.SetLimits(limits);
}

eCheck ChkFgenFrequency(cCtrl&) {
    return TellWhenMoved(fgenFrequency, fgenFrequency.StandardCheck(), eMessage::frequencyAdjusted);
}

// Other shapes leave room for each width.
void AdjFgenPulseWidth(cCtrl&) {
    // For other shapes the lowest pulse frequency is used, the one with the longest period. A
    // width set earlier thus isn't cut down while, say, a sine runs at a high frequency.
    fgenPulseWidth.SetLimits(GetPulseWidthLimits(
        fgenSignal == eFgenSig::pulse ? fgenFrequency.Get() : GetFrequencyLimits(eFgenSig::pulse).min));
}

eCheck ChkFgenPulseWidth(cCtrl&) {
    return TellWhenMoved(fgenPulseWidth, fgenPulseWidth.StandardCheck(), eMessage::widthAdjusted);
}

// The frequency in another form.
void AdjFgenPeriod(cCtrl&) {
    // The ends change places, since the highest frequency has the shortest period: 0.1 Hz to 20
    // MHz become 50 ns to 10 s. The period then follows the frequency, which is the setting that
    // is kept.
    const Limits& frequencies = fgenFrequency.GetLimits();
    fgenPeriod.SetRange(1 / frequencies.max, 1 / frequencies.min);
    fgenPeriod.Request(1 / fgenFrequency);
}

// What the signal leaves of the largest amplitude.
void AdjFgenAddNoise(cCtrl&) {
    // In percent of the present amplitude: with a limit of 5 V and 4 V set, 25 % are left. The
    // small addend keeps a result just under 25 from being rounded down to 24. At half the limit
    // or less the full 100 % are free, and noise itself gets none.
    const double room = (fgenAmplitude.GetLimits().max - fgenAmplitude) / fgenAmplitude * 100;
    fgenAddNoise.SetRange(0, fgenSignal == eFgenSig::noise ? 0 : std::clamp(std::floor(room + 1e-6), 0.0, 100.0));
}

// --- All of it

// The generator's settings alone become those of the factory.
void EffFgenReset(cCtrl&) {
    auto& engine = cCtrlEngineOperator::Get();
    // Each group gets an override, so that the recall below touches the generator's group and
    // leaves the channels, timebase and others out.
    for (const cCtrlGrp* group : engine.Groups())
        engine.SetGroupOverride(group->row->id,
                                group->row->id == Group::waveGen ? cCtrlGrp::takePart : cCtrlGrp::leaveOut);
    engine.RecallDefault(true);
    // A quiet reset by other code does the same work without the message.
    if (!fgenReset.Is(quiet)) hooks::showMessage({eMessage::generatorDefaultsLoaded});
}

// Runs on both edges of the flag, but acts when the overload appears. Its end doesn't switch the
// output on again. The message is left out if the mode was off already.
void EffWavegenOverload(cCtrl&) {
    if (!wavegenOverload) return;
    if (wavegenMode != eWgMode::off) hooks::showMessage({eMessage::generatorOverload, MessageType::panelStays});
    wavegenMode.Set(eWgMode::off);
}

void IniWavegenMode(cCtrl&) {
    // Without a generator the demonstration modes remain possible, as they aren't forbidden here.
    if (!PlatformProfile().waveGenerator) wavegenMode.Forbid(eWgMode::generator);
}

constexpr cSet<eWgMode> onTerminals{eWgMode::demo, eWgMode::special};  // those for demonstrations

// After a start the output is off, and no setup starts a demonstration.
void RclWavegenMode(cCtrl&) {
    // Both values count: the present one ends a demonstration that is running, the requested one
    // refuses a demonstration that the setup asks for. Outside a start, a recalled generator mode
    // stands.
    const bool isDemo = onTerminals.IsMember(wavegenMode) || onTerminals.IsMember(wavegenMode.Requested());
    if (isDemo || CtrlSys().poweringOn) wavegenMode.Set(eWgMode::off);
}

void PlayGenerator() {
    // A dc level has no amplitude to measure noise against, so the largest one is used: 10 % at a
    // limit of 5 V gives 0.5 V. The 0.01 below turns percent into a fraction.
    const double noiseOf = fgenSignal == eFgenSig::dc ? fgenAmplitude.GetLimits().max : fgenAmplitude.Get();
    WavegenDriver().SetWaveform({.shape = fgenSignal,
                                 .load = fgenImpedance,
                                 .amplitude = fgenAmplitude,
                                 .offset = fgenOffset,
                                 .frequency = fgenFrequency,
                                 .pulseWidth = fgenPulseWidth,
                                 .noiseLevel = fgenAddNoise * noiseOf * 0.01,
                                 .symmetry = fgenSymmetry,
                                 .dutyCycle = fgenDutyCycle,
                                 .demonstrationActive = wavegenEzDemoActive == eState::on,
                                 .modulationOn = wgenModState == eState::on});
    // The waveform is set first, so the output begins with the right signal. This runs after each
    // change of a setting, hence the test: an output already on isn't switched on again.
    if (!WavegenDriver().IsOn()) WavegenDriver().EnableOutput(true);
    // FSK receives the FM frequency too, since the choice merely singles out AM; its own values
    // are the last two.
    WavegenModulation().Apply({.enabled = wgenModState == eState::on,
                               .type = wgenModType,
                               .shape = wgenModSignal,
                               .frequency = wgenModType == eWgenMod::am ? wgenModAmFreq : wgenModFmFreq,
                               .rampSymmetry = wgenModSymmetry,
                               .amDepth = wgenModAmDepth,
                               .fmDeviation = wgenModFmDev,
                               .fskHopFrequency = wgenModFskHopFreq,
                               .fskRate = wgenModFskRate});
}

bool IsDigitalDemo(eDemoSig signal) {
    using enum eDemoSig;
    // The demonstrations that carry logic or bus lines. PlayDemo marks the serial setup when one
    // of them comes or goes.
    constexpr eDemoSig digital[] = {mso, can, lin, canAndLin, uart, i2c, spi, i2s};
    return std::ranges::find(digital, signal) != std::end(digital);
}

void EffWavegenMode(cCtrl&) {
    // Goes on when a demonstration mode is left for an ordinary one, such as demo to off. From
    // demo to special the warning stays. The output itself is left to EffWavegenConfig.
    if (onTerminals.IsMember(wavegenMode) || !onTerminals.IsMember(wavegenMode.Previous())) return;
    demoModeWarning.Set(eState::off);
    serialConfig.Mark();  // its lines have gone
}

// Those whose lines begin together with an acquisition. All others play while one runs: it must see the single pulse.
bool WaitsForAcquisition(eDemoSig signal) {
    using enum eDemoSig;
    // The entry model plays spi without waiting; the other three wait on each model.
    const bool isEntryModel = PlatformProfile().platform == ePlatform::braskEntry;
    return signal == sinePhase || signal == mso || signal == i2s || (signal == spi && !isEntryModel);
}

// The signal comes on a line of its own, in place of a probe that the instrument can't tell.
void SetProbesForDemo() {
    // Just the first two channels are touched, and a probe that reports its factors keeps them.
    for (const int channel : {0, 1})
        if (!HasProbeFactors(channel)) ShowInDemonstration(chanProbeAtten[channel], DemoProbeRatio());
}

void PlayDemo() {
    // The acquisition has to end before the signal is set, because these signals start along with
    // the next one.
    if (WaitsForAcquisition(demoSignal)) EndAcquisition();
    DemoSignals().Set(demoSignal, {.phase = demoPhase,
                                   .clockRate = demoWfmClkRate,
                                   .clocks = demoWfmGlitchRate,
                                   .frequency = demoPsrrFreq,
                                   .outputGain = demoPsrrAmpGain});
    WavegenDriver().EnableOutput(true);
    // The pulse comes once, so the output must be on before it is sent.
    if (demoSignal == eDemoSig::ringingPulseSingle) DemoSignals().SendPulse();
    // The previous signal counts as well: going from i2c to a sine takes bus lines away.
    if (IsDigitalDemo(demoSignal) || IsDigitalDemo(demoSignal.Previous())) serialConfig.Mark();
}

// Passes the settings on according to the mode. It runs after a change of any control that
// wavegenConfig depends on, so each branch must bear being repeated with the same values.
void EffWavegenConfig(cCtrl&) {
    if (onTerminals.IsMember(wavegenMode)) {
        // EffWavegenMode takes this back when the demonstration modes are left.
        demoModeWarning.Set(eState::on);
        SetProbesForDemo();
    }
    if (wavegenMode == eWgMode::demo) {
        PlayDemo();
    } else if (wavegenMode == eWgMode::special) {
        DemoSignals().SetSpecialOutput(int(miscSignal.Get()));
        WavegenDriver().EnableOutput(true);
    } else if (wavegenMode == eWgMode::off) {
        // Modulation is stopped even with the output off. The rest is skipped then, as there is no
        // signal to take away.
        WavegenModulation().Stop();
        if (!WavegenDriver().IsOn()) return;
        // Pattern and demonstration signal end before the output does, so neither is still playing
        // when it is switched off.
        DemoPattern().Stop();
        DemoSignals().Forget();
        WavegenDriver().EnableOutput(false);
    } else if (WavegenDriver().GetOverload()) {
        hooks::showMessage({eMessage::generatorOverloadAtSetup, MessageType::panelStays});
        // wavegenConfig depends on the mode, so setting it leads back here into the branch for
        // off.
        wavegenMode.Set(eWgMode::off);
    } else {
        // No overload is present at this point, so an old flag is cleared before the output comes
        // on.
        wavegenOverload.Set(eState::off, quiet);
        if (wavegenEzDemoActive) SetProbesForDemo();
        PlayGenerator();
    }
}

}  // namespace

// False for four shapes, dc among them. There is no default, so a compiler can warn about an
// enumerator that is missing here.
bool FgenSignalHasLevels() {
    switch (fgenSignal) {
        case eFgenSig::dc:
        case eFgenSig::sinc:
        case eFgenSig::cardiac:
        case eFgenSig::gaussianPulse:
            return false;
        case eFgenSig::sine:
        case eFgenSig::square:
        case eFgenSig::ramp:
        case eFgenSig::pulse:
        case eFgenSig::noise:
        case eFgenSig::exponentialRise:
        case eFgenSig::exponentialFall:
        case eFgenSig::arbitrary:
            break;
    }
    return true;
}

// Keeps the arbitrary waveform in step with frequency, amplitude and offset, whatever shape is
// playing. It ignores its argument, so any control can use it as its change handler.
void FollowGenerator(cCtrl&) {
    ArbMgr().SetPeriod(1 / fgenFrequency);
    ArbMgr().SetAmplitude(fgenAmplitude);
    ArbMgr().SetOffset(fgenOffset);
}

// clang-format off
cEnumCtrl<eFgenSig> fgenSignal({
    .group = Group::waveGen, .index = 0, .name = "fgenSignal", .label = "Fgen Signal", .initial = eFgenSig::sine,
    .attributes = factoryDefaultOnly,
    .initialise = IniFgenSignal, .onChange = FollowGenerator,
});
cF64Ctrl fgenFrequency({
    .group = Group::waveGen, .index = 7, .name = "fgenFrequency", .label = "Fgen Frequency", .initial = 1000.0,
    .limits = {0.1, 20000000, 0.1}, .digits = 9, .format = hertz, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenSignal, &wgenModState, &wgenModType},
    .adjustLimits = AdjFgenFrequency, .check = ChkFgenFrequency, .onChange = FollowGenerator,
});
// Follows fgenFrequency and is computed anew from it; the initial 0.001 s matches the 1000 Hz
// there.
cF64Ctrl fgenPeriod({
    .group = Group::waveGen, .index = 8, .name = "fgenPeriod", .label = "Fgen Period", .initial = 0.001,
    .limits = {5e-8, 10.0, 1e-11}, .digits = 15, .format = seconds, .attributes = adjustOnly | noLimitMessage,
    .dependsOn = {&fgenFrequency},
    .adjustLimits = AdjFgenPeriod,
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
    .adjustLimits = AdjFgenPulseWidth, .check = ChkFgenPulseWidth,
});
cI32Ctrl fgenAddNoise({
    .group = Group::waveGen, .index = 12, .name = "fgenAddNoise", .label = "Fgen Add Noise", .limits = {0, 100, 1},
    .format = percents, .attributes = factoryDefaultOnly,
    .dependsOn = {&fgenSignal, &fgenAmplitude},
    .adjustLimits = AdjFgenAddNoise,
});
cMntCtrl fgenReset({
    .group = Group::waveGen, .index = 13, .name = "fgenReset", .label = "Fgen Reset", .onlyWhenSet = true,
    .onChange = EffFgenReset,
});
// Not recalled, since a setup can't know whether an overload is present now.
cEnumCtrl<eState> wavegenOverload({
    .group = Group::waveGen, .index = 42, .name = "wavegenOverload", .label = "Wavegen Overload",
    .attributes = notRecalled,
    .onChange = EffWavegenOverload,
});
cEnumCtrl<eWgMode> wavegenMode({
    .group = Group::waveGen, .index = 43, .name = "wavegenMode", .label = "Wavegen Mode", .initial = eWgMode::off,
    .attributes = factoryDefaultOnly,
    .dependsOn = {&calRunningState, &pwrSweepIsRunning, &storeDemoState},
    .initialise = IniWavegenMode, .recall = RclWavegenMode, .onChange = EffWavegenMode,
});
// This list decides what reaches the hardware. A setting that PlayGenerator or PlayDemo reads but
// that is missing here would wait for some other change before it took effect.
cMntCtrl wavegenConfig({
    .group = Group::waveGen, .index = 44, .name = "wavegenConfig", .label = "Wavegen Config",
    .dependsOn = {&wavegenMode, &fgenSignal, &fgenImpedance, &fgenFrequency, &fgenAmplitude, &fgenOffset,
                  &fgenDutyCycle, &fgenSymmetry, &fgenPulseWidth, &fgenAddNoise, &arbVolt, &arbTotalPts, &arbInterpolate, &demoPhase,
                  &demoSignal, &demoWfmClkRate, &demoWfmGlitchRate, &demoPsrrFreq, &demoPsrrAmpGain, &miscSignal, &wavegenEzDemoActive, &wgenModState, &wgenModType, &wgenModSignal,
                  &wgenModAmDepth, &wgenModSymmetry, &wgenModAmFreq, &wgenModFmFreq, &wgenModFmDev,
                  &wgenModFskHopFreq, &wgenModFskRate},
    .onChange = EffWavegenConfig,
});
// clang-format on

}  // namespace orvista::ctrl
