// The external trigger input: a channel without a trace.
#include <algorithm>

#include "runtime/number_rounding.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_input.h"
#include "settings/channel/current_probe_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

// Sets range, trigger level, coupling and probe factor of the external trigger input. The probe's
// attenuation scales the limits of range and level, and the range in turn selects which of two
// sets of level limits applies. In XY mode the input blanks the trace instead, with the wide range
// and a pinned level. Changes to any of these meet in chanExtTrigScale, whose effect hands them to
// the front end together.
constexpr double blankingLevel = 1.4;  // volts; TTL
// Minimum, maximum, resolution and step at the connector, before the probe's factor is applied.
constexpr Limits wideLevels{-8, 8, 0.01, 0.01}, fineLevels{-1.6, 1.6, 0.001, 0.001};

double Attenuation() {
    return chanExtProbeAtten;
}
// In XY mode of a model with two channels this input blanks the trace.
bool IsBlanking() {
    return trigMode == eTrigMode::xy;
}

// Two ranges, of which most models have only the wide one.
void AdjChanExtRange(cCtrl&) {
    const double wide = wideLevels.max, fine = fineLevels.max;
    const bool hasFine = PlatformProfile().platform == ePlatform::tarnik && !IsBlanking();
    chanExtRange.SetFormat(chanExtUnits.Get());
    // The two ranges are the ends of the limits, and the step is the distance between them, so one
    // step leads from one to the other. With a factor of 10 and the fine range available, that is
    // 16 to 80 with a step of 64. Without it both ends are 80 and the range is fixed.
    chanExtRange.SetLimits({(hasFine ? fine : wide) * Attenuation(), wide * Attenuation(), 0.1 * Attenuation(),
                            (wide - fine) * Attenuation()});
}

eCheck ChkChanExtRange(cCtrl&) {
    const Limits& limits = chanExtRange.GetLimits();
    // Anything between the two ranges goes to the nearer one, and the exact middle to the wide
    // one. Between 16 and 80 the middle is 48: a request for 47 becomes 16, and 48 becomes 80.
    return chanExtRange.CheckInstead(chanExtRange.Requested() < (limits.min + limits.max) / 2 ? limits.min
                                                                                              : limits.max);
}

void AdjChanExtTrigLevel(cCtrl&) {
    // Where only the wide range exists, both limits are equal and this is true. The range must
    // therefore be settled before the level.
    const bool wide = chanExtRange >= chanExtRange.GetLimits().max;
    const Limits& limits = wide ? wideLevels : fineLevels;
    const double factor = Attenuation();
    chanExtTrigLevel.SetFormat(chanExtUnits.Get());
    chanExtTrigLevel.SetLimits(
        {limits.min * factor, limits.max * factor, limits.resolution * factor, limits.step * factor});
    // The blanking level isn't multiplied by the factor; it is only kept within the scaled limits.
    // With a factor of 10 it stays 1.4, while with 0.1 the limits are 0.8 either way and it
    // becomes 0.8.
    if (IsBlanking()) chanExtTrigLevel.Pin(std::clamp(blankingLevel, limits.min * factor, limits.max * factor));
}

// All that the hardware needs, once for all that changed.
void EffChanExtTrigScale(cCtrl& control) {
    // This halts the signal path and marks the trigger as changed, so it has to come before the
    // first write to the input.
    tChanFrontEnd& input = InputToChange(control, eChange::trigger);
    input.mRange = chanExtRange;
    input.mTrigLevel = chanExtTrigLevel;
    input.mTrigCoupling = chanExtCoupling;
    // High-frequency and noise rejection come from the general trigger settings; the external
    // input has none of its own.
    input.mHfReject = trigHfRej;
    input.mNoiseReject = trigNRej;
    // Comes last, so that it is given the input with all its new values.
    SetChanTrigLevel(input);
}

}  // namespace

// clang-format off
cF64Ctrl chanExtRange({
    .group = Group::chanExt, .index = 9, .name = "chanExtRange", .label = "Chan Ext Range",
    .initial = 8, .limits = {8, 8, 1, 7}, .digits = 2, .format = volts, .attributes = noLimitMessage,
    .dependsOn = {&trigMode, &chanExtProbeAtten, &chanExtUnits},
    .adjustLimits = AdjChanExtRange, .check = ChkChanExtRange,
});
cEnumCtrl<eCoupling> chanExtCoupling({
    .group = Group::chanExt, .index = 14, .name = "chanExtCoupling", .label = "Channel Ext Coupling",
    .initial = eCoupling::dc, .allowed = {eCoupling::dc, eCoupling::ac, eCoupling::lfReject},
    .dependsOn = {&trigMode},
});
cEnumCtrl<eBaseUnits> chanExtUnits({
    .group = Group::chanExt, .index = 6, .name = "chanExtUnits", .label = "Channel Ext Units",
    .initial = eBaseUnits::volt, .attributes = factoryDefaultOnly,
    .dependsOn = {&chanExtUnitsOverride},
    .adjustLimits = AdjChanUnits,
});
cF64Ctrl chanExtTrigLevel({
    .group = Group::chanExt, .index = 18, .name = "chanExtTrigLevel", .label = "Chan Ext Trig Level",
    .limits = wideLevels, .digits = 4, .format = volts,
    .dependsOn = {&trigMode, &chanExtProbeAtten, &chanExtRange, &chanExtUnits},
    .adjustLimits = AdjChanExtTrigLevel,
});
// Has no value of its own: it gathers the settings it depends on, so that one effect serves them
// all. A new setting that the effect reads must be added to this list, or a change to it won't
// reach the hardware.
cMntCtrl chanExtTrigScale({
    .group = Group::chanExt, .index = 24, .name = "chanExtTrigScale", .label = "Channel Ext Trig Scale",
    .dependsOn = {&trigHfRej, &trigNRej, &chanExtCoupling, &chanExtProbeAtten, &chanExtTrigLevel, &chanExtRange},
    .onChange = EffChanExtTrigScale,
});

// --- Its probe
cF64Ctrl chanExtProbeAtten({
    .group = Group::chanExt, .index = 2, .name = "chanExtProbeAtten", .label = "Channel Ext Probe Atten",
    .initial = 1, .limits = {0.1, 10000, 1e-12, 0.1}, .digits = 8, .format = ratios, .attributes = factoryDefaultOnly,
    .dependsOn = {&chanExtUnits, &chanExtUnitsOverride, &chanExtProbeAttenOverride, &probeSenseOverride},
    .adjustLimits = AdjChanProbeAtten, .check = ChkChanProbeAtten, .onChange = EffChanProbeAtten,
});
// The same factor in decibels, 20 times its base-10 logarithm, so the limits match those of the
// ratio: 0.1 is -20 dB and 10000 is 80 dB. Change both pairs of limits together.
cF64Ctrl chanExtProbeAttenDecibel({
    .group = Group::chanExt, .index = 35, .name = "chanExtProbeAttenDecibel", .label = "Channel Ext Probe dB Atten",
    .limits = {-20, 80, 0.001, 0.1}, .digits = 4, .format = decibels, .attributes = notRecalled | recalledAtPowerOn,
    .dependsOn = {&chanExtUnits, &chanExtUnitsOverride, &chanExtProbeAttenOverride, &probeSenseOverride},
    .adjustLimits = AdjChanProbeAtten, .check = ChkChanProbeAtten, .onChange = EffChanProbeAttenDecibel,
});
cEnumCtrl<eBaseUnits> chanExtProbeAttenUnits({
    .group = Group::chanExt, .index = 34, .name = "chanExtProbeAttenUnits", .label = "Channel Ext Probe Atten Units",
    .initial = eBaseUnits::ratio, .allowed = {eBaseUnits::ratio, eBaseUnits::decibel},
    .attributes = factoryDefaultOnly,
});
cUi32Ctrl chanExtProbeAttenIndex({
    .group = Group::chanExt, .index = 3, .name = "chanExtProbeAttenIndex", .label = "Channel Ext Probe Atten Index",
    .limits = {0, 3, 1, 1}, .format = divisions, .attributes = factoryDefaultOnly,
});
// clang-format on

}  // namespace orvista::ctrl
