// The signals for training, and what stands in for a probe while one of them is shown.
#include "controls/engine.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/display/display_controls.h"
#include "settings/trigger/trigger_mode.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

using enum eDemoSig;
using tSignals = cSet<eDemoSig>;

// Decides which demo signals can be chosen, presets their rates for the model, and defines the
// units and attenuations that replace a probe's. DemoSignalsOfModel strikes out what the model
// lacks the means for, and AdjDemoSignal narrows that further by the open menu. Once a signal is
// chosen, the check restarts a pulse that plays once, and the change handler puts away the lister
// when serial signals are left. The update rate hangs on the menu as well and goes on to the
// general updateRate setting. The overrides act through the settings that read them, such as
// AdjChanUnits for the channels' units.
constexpr tSignals powerSignals = tSignals::Range(powerAcInput, powerModulation);
constexpr tSignals voltmeterSignals{dvmVoltage, dvmFrequencyHigh, dvmFrequencyLow};
constexpr tSignals serialSignals{arinc, can, canAndLin, flexRay, i2c, i2s, lin, m1553, m1553Dual, spi, uart};

// The others belong to demonstrations that set the instrument up for them.
void AdjDemoSignal(cCtrl&) {
    const bool isTraining = menu == eMenuId::training;
    // In the training menu the signals for power and voltmeter are left out; in other menus
    // everything the model can play is allowed, so that a demonstration can set them.
    demoSignal.AllowOnly(isTraining ? DemoSignalsOfModel() - powerSignals - voltmeterSignals : DemoSignalsOfModel());
    demoSignal.OfferAllowed();
}

// What plays once, plays each time that somebody chooses it.
eCheck ChkDemoSignal(cCtrl&) {
    const eCheck outcome = demoSignal.StandardCheck();
    // This sits in the check and not in EffDemoSignal, because choosing the same pulse again
    // leaves the value as it was. WasSet tells such a choice from a check for another reason.
    if (demoSignal == ringingPulseSingle && demoSignal.WasSet()) wavegenConfig.Set();
    return outcome;
}

void EffDemoSignal(cCtrl&) {
    if (CtrlSys().recalling) return;  // a setup has its own list
    // From one serial signal to another, say i2c to spi, the lister stays; from i2c to sine it
    // goes off.
    if (serialSignals.IsMember(demoSignal.Previous()) && !serialSignals.IsMember(demoSignal))
        listerDisplay.Set(eListerDisp::off);
}

bool IsEntryModel() {
    return PlatformProfile().platform == ePlatform::braskEntry;
}
// The initial value in the definition is that of the other models; the entry model gets 50,000 in
// its place.
void IniDemoWfmGlitchRate(cCtrl&) {
    demoWfmGlitchRate.Preset(IsEntryModel() ? 50'000 : 1'000'000);
}
void IniDemoWfmClkRate(cCtrl&) {
    demoWfmClkRate.Preset(IsEntryModel() ? 500e3 : 3.5e6);
}

// Nobody else is to see fewer waveforms than there are.
void AdjDemoUpdateRate(cCtrl&) {
    menu == eMenuId::demoSteps ? demoUpdateRate.AllowAll() : demoUpdateRate.AllowOnly({eDemoUpdateRate::full});
}

void EffDemoUpdateRate(cCtrl&) {
    // The value of the setting is the index, so the order must be that of eDemoUpdateRate: rate500
    // is number 4 and finds 500.
    constexpr int rates[] = {-1, 55'000, 5000, 3000, 500, 100};  // waveforms a second; -1: as many as there are
    ctrl::updateRate.Set(rates[int(demoUpdateRate.Get())]);
}

}  // namespace

double DemoProbeRatio() {
    return IsEntryModel() ? 10 : 1;
}

cSet<eDemoSig> DemoSignalsOfModel() {
    const tPlatformProfile& model = PlatformProfile();
    const cSet<eTrigMode> triggers = GetTrigModes();
    // It starts with the full range and only takes away. The range goes by the order of the
    // enumerators, so a signal added outside sine to dvmFrequencyLow would not be offered.
    tSignals signals = tSignals::Range(sine, dvmFrequencyLow);
    // Takes the signals out of the list unless the condition holds. Signals without a call below
    // are there on each model.
    const auto needs = [&signals](bool has, const tSignals& those) {
        if (!has) signals = signals - those;
    };
    needs(triggers.IsMember(eTrigMode::runt), {runt});
    needs(triggers.IsMember(eTrigMode::edgeTransition), {transitionViolation});
    needs(triggers.IsMember(eTrigMode::edgeThenEdge), {edgeThenEdge});
    needs(model.digitalChannels > 0, {mso, spi});
    // More than 8 are needed here, where one is enough above: a model with 8 digital channels
    // keeps mso and spi but loses i2s.
    needs(model.digitalChannels > 8, {i2s});
    needs(model.serialBuses > 1, {canAndLin});
    return signals;
}

// clang-format off
cEnumCtrl<eDemoSig> demoSignal({
    .group = Group::demo, .index = 0, .name = "demoSignal", .label = "Demo Signal",
    .initial = eDemoSig::sine, .dependsOn = {&menu},
    .adjustLimits = AdjDemoSignal, .check = ChkDemoSignal, .onChange = EffDemoSignal,
});
cF32Ctrl demoPhase({
    .group = Group::demo, .index = 1, .name = "demoPhase", .label = "Demo Phase",
    .initial = 90, .limits = {0, 360, 1, 1}, .format = degrees,
});
// The upper limit is the largest 32-bit number, 4,294,967,295, which needs all ten digits.
cUi32Ctrl demoWfmGlitchRate({
    .group = Group::demo, .index = 2, .name = "demoWfmGlitchRate", .label = "Demo Wfm Glitch Rate",
    .initial = 1'000'000, .limits = {0, 0xFFFFFFFF, 1, 1}, .digits = 10,
    .initialise = IniDemoWfmGlitchRate,
});
cF64Ctrl demoWfmClkRate({
    .group = Group::demo, .index = 3, .name = "demoWfmClkRate", .label = "Demo Wfm Clk Rate",
    .initial = 3.5e6, .limits = {0.1, 20e6, 0.1, 0.1}, .digits = 9, .format = hertz,
    .initialise = IniDemoWfmClkRate,
});
cF64Ctrl demoPsrrFreq({
    .group = Group::demo, .index = 4, .name = "demoPsrrFreq", .label = "Demo PSRR Freq",
    .initial = 1000, .limits = {0.1, 20e6, 0.1, 0.1}, .digits = 9, .format = hertz,
});
// Seven digits are one before the point and six after it, to match the resolution of 1e-6.
cF64Ctrl demoPsrrAmpGain({
    .group = Group::demo, .index = 5, .name = "demoPsrrAmpGain", .label = "Demo PSRR Amp Gain",
    .initial = 1, .limits = {0, 1, 1e-6, 1e-6}, .digits = 7,
});
cEnumCtrl<eDemoUpdateRate> demoUpdateRate({
    .group = Group::demo, .index = 6, .name = "demoUpdateRate", .label = "Demo Update Rate",
    .initial = eDemoUpdateRate::full, .attributes = notRecalled, .dependsOn = {&menu},
    .adjustLimits = AdjDemoUpdateRate, .onChange = EffDemoUpdateRate,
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
// The four channels take the indices 18 to 21, one step each, so the external input follows with
// 22.
cEnumCtrl<eBaseUnits> chanExtUnitsOverride({
    .group = Group::demo, .index = 22, .name = "chanExtUnitsOverride", .label = "Channel Ext Units Override",
    .initial = eBaseUnits::blank,
});
PerChannel<cF64Ctrl> chanProbeAttenOverride({
    .group = Group::demo, .index = 23, .indexStep = 1, .name = "chan#ProbeAttenOverride",
    .label = "Channel # Probe Atten Override",
    .initial = 1, .limits = {0.1, 1000, 0.0001, 0.1}, .digits = 8, .format = ratios,
});
// Index 27 comes after 23 to 26, which the four channels use. Another channel would run into it.
cF64Ctrl chanExtProbeAttenOverride({
    .group = Group::demo, .index = 27, .name = "chanExtProbeAttenOverride", .label = "Channel Ext Probe Atten Override",
    .initial = 1, .limits = {0.1, 1000, 0.0001, 0.1}, .digits = 8, .format = ratios,
});
// clang-format on

}  // namespace orvista::ctrl
