// How much a probe divides, and what it is made of.
#include <algorithm>
#include <array>
#include <cmath>

#include "controls/engine.h"
#include "hardware/setup/display_settings.h"
#include "hardware/setup/vertical_scale.h"
#include "runtime/number_rounding.h"
#include "settings/channel/channel_input.h"
#include "settings/channel/current_probe_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/thresholds.h"
#include "settings/preferences/preference_controls.h"

namespace orvista::ctrl {

namespace {

using tFactors = std::array<double, 4>;

constexpr Limits ratioLimits{0.1, 10000, 1e-12, 0.1};
// The same range as that of the ratio: 0.1 is -20 dB and 10000 is 80 dB. Change both together, or
// one form could hold a value that the other can't.
constexpr Limits decibelLimits{-20, 80, 0.001, 0.1};

// Of voltages, hence 20 and not 10: 10:1 is 20 dB. The ratio must be above 0, which the lower
// limit of 0.1 ensures for the setting.
double ToDecibels(double ratio) {
    return 20 * std::log10(ratio);
}
double ToRatio(double decibels) {
    return std::pow(10, decibels / 20);
}

// The settings of one input's attenuation.
struct tAttenCtrls {
    cF64Ctrl &ratio, &decibels;
    cUi32Ctrl& index;  // of a probe that divides by one of a few factors
    cEnumCtrl<eBaseUnits>& unitsOverride;
    cF64Ctrl& ratioOverride;
};
// A negative unit means the external input, whose settings are single objects; the families may be
// indexed only after that test.
tAttenCtrls AttenCtrlsOf(const cCtrl& control) {
    const int unit = control.Unit();
    if (unit < 0)
        return {chanExtProbeAtten, chanExtProbeAttenDecibel, chanExtProbeAttenIndex, chanExtUnitsOverride,
                chanExtProbeAttenOverride};
    return {chanProbeAtten[unit], chanProbeAttenDecibel[unit], chanProbeAttenIndex[unit], chanUnitsOverride[unit],
            chanProbeAttenOverride[unit]};
}

// Those that the probe can have, rising, in the form that the setting has.
tFactors FactorsFor(const cCtrl& control, bool isRatio) {
    // Callers ask HasProbeFactors first, which also keeps the external input's negative unit away.
    // The logarithm rises with its argument, so the decibels stay in order as well.
    tFactors factors = ProbeMgr().GetProbeGains(control.Unit());
    if (!isRatio) std::ranges::transform(factors, factors.begin(), ToDecibels);
    return factors;
}

// A difference that its rounding makes is none.
bool Shows(const cF64Ctrl& control, double value) {
    const double resolution = control.GetLimits().resolution;
    // Compares after rounding to what the setting can hold; half a grain of tolerance absorbs the
    // floating-point error.
    return std::abs(RoundToResolution(value, resolution, control.Digits()) - control) <= resolution / 2;
}

// The signal keeps its place on the screen; its volts change.
void RescaleChannel(int unit, double factor) {
    // factor is the new ratio by the old one: from 1:1 to 10:1 it is 10, and 0.1 V per division
    // becomes 1 V.
    ScaleAcquired(eChanId::ch1 + unit, factor);
    // With a unity gain probe the offset and the trigger levels get the factor 1 and keep their
    // volts, while the scale still follows.
    const double offsetFactor = chanProbeId[unit] == eProbeId::unityGain ? 1 : factor;
    chanScale[unit].Rescale(factor);
    RescaleOffset(unit, factor, offsetFactor);
    for (cF64Ctrl* level : {&chanTrigLevel[unit], &chanTrigLevelHigh[unit], &chanTrigLevelLow[unit]})
        level->Rescale(offsetFactor);
    ScaleAbsThresholds(eChanId::ch1 + unit, factor);
    KeepCursorsOn(eChanId::ch1 + unit, factor);
    KeepFunctionOn(eChanId::ch1 + unit, factor);
}

// --- Heads of probes that take several

void AdjChanProbeHead(cCtrl& control) {
    cEnumCtrl<eProbeHead>& head = chanProbeHead[control.Unit()];
    head.AllowOnly({eProbeHead::none});
    if (!ProbeOf(control).hasHeads) return;
    head.AllowAll();
    // Without heads none is the only choice; with them it is the one that's ruled out.
    head.Forbid(eProbeHead::none);
}

void EffChanProbeHead(cCtrl& control) {
    const tProbe probe = ProbeOf(control);
    if (!probe.hasHeads) return;
    const int unit = control.Unit();
    chanProbeAtten[unit].Set(
        probe.attenuations[chanProbeAttenIndex[unit]] * ProbeHeadFactor(int(chanProbeHead[unit].Get())), quiet);
}

void AdjChanProbeDiffMode(cCtrl& control) {
    cEnumCtrl<eState>& mode = chanProbeDiffMode[control.Unit()];
    const eProbeHead head = chanProbeHead[control.Unit()];
    // Differential heads are those with even numbers, so a new head needs a number that fits. none
    // is tested apart, as its number alone wouldn't settle it.
    const bool isDifferential = head != eProbeHead::none && int(head) % 2 == 0;
    mode.OfferOnly({eState::off});
    // Any probe with heads shows the choice, but only a differential head lets it be taken.
    if (ProbeOf(control).hasHeads) mode.Offer(eState::on);
    mode.AllowOnly({eState::off});
    if (isDifferential) mode.Allow(eState::on);
}

// --- The resistor that carries a current

void IniChanRSenseModule(cCtrl& control) {
    chanRSenseModule[control.Unit()].Preset(ProbeMgr().SenseModule(control.Unit()));
}

void AdjChanRSense(cCtrl& control) {
    constexpr Limits anyOhms{1e-5, 1e6, 1e-5, 1e-5};
    cF64Ctrl& ohms = chanRSense[control.Unit()];
    // Lifts the pin of a module that was there before; otherwise its value would stay fixed for
    // the next one.
    ohms.SetLimits(anyOhms);
    if (chanRSenseModule[control.Unit()] == eTesselRSenseModule::ohm0_1) ohms.Pin(0.1);
    if (chanRSenseModule[control.Unit()] == eTesselRSenseModule::ohm0_02) ohms.Pin(0.02);
}

void EffChanRSense(cCtrl& control) {
    ProbeMgr().SetSenseOhms(control.Unit(), chanRSense[control.Unit()]);
}

}  // namespace

bool HasProbeFactors(int unit) {
    // The order matters: the probe is looked up only for a real channel.
    return unit >= 0 && !probeSenseOverride && ProbeMgr().Probe(unit).hasList;
}

// Serves the ratio and the decibels alike and tells by the address which of them it was called
// for. A demo's override comes first and fixes the value; otherwise a probe with a list narrows
// the range to its smallest and largest factor.
void AdjChanProbeAtten(cCtrl& control) {
    const tAttenCtrls atten = AttenCtrlsOf(control);
    const bool isRatio = &control == &atten.ratio;
    auto& value = static_cast<cF64Ctrl&>(control);
    value.SetLimits(isRatio ? ratioLimits : decibelLimits);
    if (atten.unitsOverride != eBaseUnits::blank && !probeSenseOverride) {
        const double ratio = atten.ratioOverride * DemoProbeRatio();
        value.Pin(isRatio ? ratio : ToDecibels(ratio));
        value.Expect(quiet);
    } else if (HasProbeFactors(control.Unit())) {
        const tFactors factors = FactorsFor(control, isRatio);
        value.SetRange(factors.front(), factors.back());
    }
}

eCheck ChkChanProbeAtten(cCtrl& control) {
    const tAttenCtrls atten = AttenCtrlsOf(control);
    std::uint32_t chosen = 0;
    if (HasProbeFactors(control.Unit()) && atten.unitsOverride == eBaseUnits::blank) {
        auto& value = static_cast<cF64Ctrl&>(control);
        const tFactors factors = FactorsFor(control, &control == &atten.ratio);
        const double asked = value.Requested();
        // Goes up while the request reaches the middle between two neighbours. With 1, 10, 100,
        // 100 a request of 60 passes 5.5 and 55 and stops at index 2, because equal factors at the
        // end of a list stop the search; 60 becomes 100.
        while (chosen < 3 && factors[chosen] < factors[chosen + 1] &&
               asked >= (factors[chosen] + factors[chosen + 1]) / 2)
            ++chosen;
        // Requests at or beyond the ends are left as they are, for the limits to deal with in
        // StandardCheck.
        if (asked > factors.front() && asked < factors.back()) value.Request(factors[chosen]);
    }
    if (atten.index != chosen) atten.index.Set(chosen);
    return control.StandardCheck();
}

void EffChanProbeAtten(cCtrl& control) {
    const tAttenCtrls atten = AttenCtrlsOf(control);
    // Everything measured in volts is rescaled by this, so it must come from the value before the
    // change.
    const double factor = atten.ratio / atten.ratio.Previous();
    tChanFrontEnd& input = InputToChange(control, eChange::input);
    input.mProbeAtten = atten.ratio;
    const double decibels = ToDecibels(atten.ratio);
    // byPartner stops the echo: without it ratio and decibels would keep setting each other.
    if (!control.Is(byPartner) && !Shows(atten.decibels, decibels)) atten.decibels.Set(decibels, quiet | byPartner);
    if (control.Unit() >= 0) {
        if (factor != 1) ForgetValuesOf(SourceOf(control));
        ChangeDisplaySettings(
            [&](tDisplaySettings& settings) { settings.probeAttenuation[control.Unit()] = atten.ratio; });
        RescaleChannel(control.Unit(), factor);
    } else {
        // The external input has no trace to rescale, just a level and a range.
        chanExtTrigLevel.Rescale(factor);
        chanExtRange.Rescale(factor);
    }
}

void EffChanProbeAttenDecibel(cCtrl& control) {
    // The ratio's own handler does the rescaling, as it runs for a change by the partner too.
    const tAttenCtrls atten = AttenCtrlsOf(control);
    // Decibels have fewer digits: 7:1 is 16.902 dB and stays 7:1.
    if (!control.Is(byPartner) && !Shows(atten.decibels, ToDecibels(atten.ratio)))
        atten.ratio.Set(ToRatio(atten.decibels), quiet | byPartner);
}

// clang-format off
// The ratio and its decibels are one setting in two forms.
PerChannel<cF64Ctrl> chanProbeAtten({
    .group = Group::chan1, .index = 2, .name = "chan#ProbeAtten", .label = "Channel # Probe Atten",
    .initial = 1, .limits = ratioLimits, .digits = 8, .format = ratios, .attributes = factoryDefaultOnly,
    .dependsOn = {&chanProbeChg, &chanProbeHead, &chanUnits, &chanUnitsOverride, &chanProbeAttenOverride,
                  &chanLcapTevraMode, &chanTesselZoomIn, &chanRSense, &probeSenseOverride, &tesselProbeA2Src,
                  &tesselProbeB2Src},
    .adjustLimits = AdjChanProbeAtten, .check = ChkChanProbeAtten, .onChange = EffChanProbeAtten,
});
PerChannel<cF64Ctrl> chanProbeAttenDecibel({
    .group = Group::chan1, .index = 35, .name = "chan#ProbeAttenDecibel", .label = "Channel # Probe dB Atten",
    .limits = decibelLimits, .digits = 4, .format = decibels, .attributes = notRecalled | recalledAtPowerOn,
    .dependsOn = {&chanProbeChg, &chanProbeHead, &chanUnits, &chanUnitsOverride, &chanProbeAttenOverride,
                  &chanLcapTevraMode, &chanTesselZoomIn, &chanRSense, &probeSenseOverride, &tesselProbeA2Src,
                  &tesselProbeB2Src},
    .adjustLimits = AdjChanProbeAtten, .check = ChkChanProbeAtten, .onChange = EffChanProbeAttenDecibel,
});
PerChannel<cEnumCtrl<eBaseUnits>> chanProbeAttenUnits({
    .group = Group::chan1, .index = 34, .name = "chan#ProbeAttenUnits", .label = "Channel # Probe Atten Units",
    .initial = eBaseUnits::ratio, .allowed = {eBaseUnits::ratio, eBaseUnits::decibel},
    .attributes = factoryDefaultOnly,
});
// 0 to 3 match the four entries of tFactors, which this value indexes.
PerChannel<cUi32Ctrl> chanProbeAttenIndex({
    .group = Group::chan1, .index = 3, .name = "chan#ProbeAttenIndex", .label = "Channel # Probe Atten Index",
    .limits = {0, 3, 1, 1}, .format = divisions, .attributes = factoryDefaultOnly,
});
PerChannel<cEnumCtrl<eProbeHead>> chanProbeHead({
    .group = Group::chan1, .index = 4, .name = "chan#ProbeHead", .label = "Channel # Probe Head",
    .initial = eProbeHead::none, .attributes = factoryDefaultOnly, .dependsOn = {&chanProbeChg},
    .adjustLimits = AdjChanProbeHead, .onChange = EffChanProbeHead,
});
PerChannel<cEnumCtrl<eState>> chanProbeDiffMode({
    .group = Group::chan1, .index = 31, .name = "chan#ProbeDiffMode", .label = "Channel # Probe Diff Mode",
    .values = probeDiffModeValues, .attributes = factoryDefaultOnly, .dependsOn = {&chanProbeChg, &chanProbeHead},
    .adjustLimits = AdjChanProbeDiffMode,
});
// AdjChanRSense sets the same limits again, so change them in both places.
PerChannel<cF64Ctrl> chanRSense({
    .group = Group::chan1, .index = 48, .name = "chan#RSense", .label = "Channel # R-Sense",
    .initial = 0.1, .limits = {1e-5, 1e6, 1e-5, 1e-5}, .digits = 3, .format = ohms, .stepping = eStepping::sequence,
    .attributes = factoryDefaultOnly, .dependsOn = {&chanRSenseModule},
    .adjustLimits = AdjChanRSense, .onChange = EffChanRSense,
});
PerChannel<cEnumCtrl<eTesselRSenseModule>> chanRSenseModule({
    .group = Group::chan1, .index = 49, .name = "chan#RSenseModule", .label = "Channel # R-Sense Module",
    .initial = eTesselRSenseModule::none, .count = 9, .attributes = notRecalled, .initialise = IniChanRSenseModule,
});
// clang-format on

}  // namespace orvista::ctrl
