// Triggers on edges and pulses.
#include <algorithm>

#include "controls/engine.h"
#include "runtime/platform_profile.h"
#include "settings/serial/protocols.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/trigger/trigger_types.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

// Works with two sets: what is offered and, within it, what is allowed. A source whose level a bus
// uses is taken only from the second, so it is still offered but can't be chosen.
void AdjEdgeSrc(cCtrl&) {
    cSourceSet sources = OnThisModel(kEdgeSources);
    // Replaces the set before both steps, so in XY mode nothing but the external input is even
    // offered.
    if (timeMode == eTimeMode::xy) sources = {eChanId::ext};
    edgeSrc.OfferOnly(sources);
    sources = sources - BusLevelSources();
    if (fgenSignal == eFgenSig::cardiac) sources = sources - cSourceSet{eChanId::wgen};  // it gives no sync pulse
    edgeSrc.AllowOnly(sources);
}

// Narrows by source and by trigger mode. The line source leaves two slopes, while a generator
// source or the XY trigger mode leaves the positive one. OfferAllowed() has to come last, since it
// takes over the result of the steps before it.
void AdjEdgeSlope(cCtrl&) {
    const bool generator = edgeSrc == eChanId::wgen || edgeSrc == eChanId::wgenMod;
    edgeSlope.AllowAll();
    if (edgeSrc == eChanId::line) edgeSlope.AllowOnly({eSlope::positive, eSlope::negative});
    if (generator || trigMode == eTrigMode::xy) edgeSlope.AllowOnly({eSlope::positive});
    edgeSlope.OfferAllowed();
}

// No setup brings it, but the defaults end it: who begins anew wants each edge.
void RclEdgeRandomMode(cCtrl&) {
    if (CtrlSys().recallingDefault) edgeRandomMode.SetToDefault();
}

// Swaps both ends for those of the platform and keeps the resolution. The argument is a copy, so
// nothing changes on the control until the caller sets the result.
Limits PulseWidths(Limits limits) {
    limits.min = PlatformProfile().pulseWidth.min;
    limits.max = PlatformProfile().pulseWidth.max;
    return limits;
}

// Serves glitchMinWidth and glitchMaxWidth alike, which is why it works on the control it is
// given. The cast isn't checked, so attach this only to a cF64Ctrl.
void AdjGlitchWidth(cCtrl& control) {
    constexpr double shortestDigital = 5e-9;
    auto& width = static_cast<cF64Ctrl&>(control);
    Limits limits = PulseWidths(width.GetLimits());
    // The minimum starts from the platform's value at each call, so the 5 ns for a digital input
    // vanish again when the source becomes an analog channel or the trigger mode changes.
    if (trigMode == eTrigMode::pulseWidth && kDigitalBits.IsMember(glitchSrc)) limits.min = shortestDigital;
    width.SetLimits(limits);
}

// Runs as an initialiser, because these limits depend on the platform alone. The ends written in
// the declarations, such as 10 ns for the range widths, are replaced here.
void IniPulseWidth(cCtrl& control) {
    auto& width = static_cast<cF64Ctrl&>(control);
    Limits limits = PulseWidths(width.GetLimits());
    // With a resolution of 5 ns a platform minimum of 2 ns would become 5 ns; with a resolution of
    // 1 ns it would stay at 2 ns.
    limits.min = std::max(limits.min, limits.resolution);  // less would be shown as no time at all
    width.SetLimits(limits);
}

// The platform's range takes the place of the 1 ns to 10 s in the declaration; the resolution
// given there isn't touched.
void IniTransTime(cCtrl&) {
    edgeTransQualTime.SetRange(PlatformProfile().transitionTime.min, PlatformProfile().transitionTime.max);
}

// These compare a channel with two levels. When two buses do so as well, they must share the buses' channels.
void AdjTransSrc(cCtrl& control) {
    auto& source = static_cast<cEnumCtrl<eChanId>&>(control);
    const cSourceSet ofBuses = BusLevelSources();
    source.OfferOnly(OnThisModel(kAnalogSources));
    // The number of sources decides. If buses use only ch1, each analog channel of the model is
    // allowed; if they use ch1 and ch2, only these two are. Either way the full analog set stays
    // on offer.
    source.AllowOnly(ofBuses.Count() >= 2 ? ofBuses : OnThisModel(kAnalogSources));
}

// Data and clock must differ, and a source whose level a bus uses is excluded as well. The
// dependency runs one way: the clock limits the data source, and setupHoldClkSrc doesn't list the
// data source in return, so the two can't chase each other.
void AdjSetupHoldDataSrc(cCtrl&) {
    const cSourceSet sources = OnThisModel(kTriggerSources | kDigitalBuses);
    cSourceSet allowed = sources - BusLevelSources() - cSourceSet{setupHoldClkSrc};
    // A digital clock rules out analog data, but an analog clock doesn't rule out digital data.
    // With ch1 as the clock, both ch2 and a digital input can remain; with a digital input as the
    // clock, ch2 is gone.
    if (kDigitalBits.IsMember(setupHoldClkSrc)) allowed = allowed - kAnalogSources;
    setupHoldDataSrc.OfferOnly(sources);
    setupHoldDataSrc.AllowOnly(allowed);
}

void AdjSetupTime(cCtrl&) {
    constexpr double longest = 10, longestOfBus = 10e-9;
    const bool bus = kDigitalBuses.IsMember(setupHoldDataSrc);
    // Only the upper end moves: 10 s for a single source and 10 ns for a digital bus. The lower
    // end, which may be negative, is written back as it was.
    setupHoldSetupTime.SetRange(setupHoldSetupTime.GetLimits().min, bus ? longestOfBus : longest);
}

// The hardware needs a window of 3 ns. Whichever end was moved last stays; of a setup both do.
void EffSetupHold(cCtrl& control) {
    // The slack takes up rounding: 0.5 ns + 2.5 ns as doubles may fall just short of 3 ns, and the
    // partner would then be set once more. One picosecond is far below the 500 ps step of both
    // controls.
    constexpr double shortest = 3e-9, slack = 1e-12;
    // Both times share this handler, so the address tells which one has changed; the other is the
    // one to adapt.
    auto& other = &control == &setupHoldHoldTime ? setupHoldSetupTime : setupHoldHoldTime;
    const double time = static_cast<cF64Ctrl&>(control);
    // With a setup time of 2 ns, a hold time lowered to 0.5 ns gives 2.5 ns, so the setup time is
    // set to 3 - 0.5 = 2.5 ns. The partner's own call then finds 3 ns and changes nothing. If the
    // partner has a request pending, that value counts instead of the old one, so a setup that
    // brings a valid pair isn't altered halfway through.
    if (time + (other.WasSet() ? other.Requested() : other.Get()) < shortest - slack) other.Set(shortest - time);
}

void AdjDelayTime(cCtrl&) {
    constexpr double shortest = 4e-9, shortestMixed = 14e-9;  // digital inputs reach the trigger later
    // Only a digital arm source with an analog trigger source counts as mixed and needs 14 ns. The
    // reverse pair, and two sources of the same kind, keep the minimum of 4 ns.
    const bool mixed = kDigitalBits.IsMember(delayArmSrc) && kAnalogSources.IsMember(delayTrigSrc);
    delayTime.SetRange(mixed ? shortestMixed : shortest, delayTime.GetLimits().max);
}

}  // namespace

// clang-format off
cEnumCtrl<eChanId> edgeSrc({
    .group = Group::trig, .index = 12, .name = "edgeSrc", .label = "Edge Source", .initial = eChanId::ch1,
    .allowed = kEdgeSources,
    .dependsOn = {&busSignals, &trigMode, &timeMode, &fgenSignal},
    .adjustLimits = AdjEdgeSrc,
});
// Has no allowed list of its own, so AdjEdgeSlope alone decides which slopes remain.
cEnumCtrl<eSlope> edgeSlope({
    .group = Group::trig, .index = 13, .name = "edgeSlope", .label = "Edge Slope", .initial = eSlope::positive,
    .dependsOn = {&trigMode, &edgeSrc},
    .adjustLimits = AdjEdgeSlope,
});
cEnumCtrl<eState> edgeRandomMode({
    .group = Group::trig, .index = 14, .name = "edgeRandomMode", .label = "Edge Random Mode",
    .attributes = notRecalled | factoryDefaultOnly, .recall = RclEdgeRandomMode,
});
// mayBeEmpty permits having no source at all. The edge trigger and the two triggers that use
// AdjTransSrc don't have it.
cEnumCtrl<eChanId> glitchSrc({
    .group = Group::trig, .index = 15, .name = "glitchSrc", .label = "Glitch Source", .initial = eChanId::ch1,
    .allowed = kTriggerSources, .mayBeEmpty = true,
    .dependsOn = {&busSignals, &trigMode},
    .adjustLimits = AdjTrigSrc,
});
cEnumCtrl<eSlope> glitchPolarity({
    .group = Group::trig, .index = 16, .name = "glitchPolarity", .label = "Glitch Polarity",
    .initial = eSlope::positive, .values = polarityValues, .allowed = {eSlope::negative, eSlope::positive},
});
cEnumCtrl<eTimeQual> glitchMode({
    .group = Group::trig, .index = 17, .name = "glitchMode", .label = "Glitch Mode", .initial = eTimeQual::lessThan,
    .allowed = {eTimeQual::lessThan, eTimeQual::greaterThan, eTimeQual::inRange},
});
// The limits here give way to those from AdjGlitchWidth, which reads both trigMode and glitchSrc;
// hence the two dependencies. Only the resolution of 1 ns is kept.
cF64Ctrl glitchMinWidth({
    .group = Group::trig, .index = 18, .name = "glitchMinWidth", .label = "Glitch Min Width", .initial = 20e-9,
    .limits = {2e-9, 10, 1e-9}, .digits = 15, .format = seconds,
    .dependsOn = {&trigMode, &glitchSrc},
    .adjustLimits = AdjGlitchWidth,
});
cF64Ctrl glitchMaxWidth({
    .group = Group::trig, .index = 19, .name = "glitchMaxWidth", .label = "Glitch Max Width", .initial = 30e-9,
    .limits = {2e-9, 10, 1e-9}, .digits = 15, .format = seconds,
    .dependsOn = {&trigMode, &glitchSrc},
    .adjustLimits = AdjGlitchWidth,
});
// Has no limit that follows the source, unlike glitchMinWidth. IniPulseWidth never lets the
// minimum fall below the resolution of 5 ns, which is also the shortest width that AdjGlitchWidth
// allows for digital inputs.
cF64Ctrl glitchRangeMinWidth({
    .group = Group::trig, .index = 20, .name = "glitchRangeMinWidth", .label = "Glitch Range Min Width",
    .initial = 20e-9, .limits = {10e-9, 10, 5e-9}, .digits = 15, .format = seconds, .stepping = eStepping::digits,
    .below = &glitchRangeMaxWidth,
    .initialise = IniPulseWidth,
});
// The upper end of the pair: .above here and .below at glitchRangeMinWidth name each other, so
// that the order holds whichever of the two is moved. Change both together.
cF64Ctrl glitchRangeMaxWidth({
    .group = Group::trig, .index = 21, .name = "glitchRangeMaxWidth", .label = "Glitch Range Max Width",
    .initial = 30e-9, .limits = {10e-9, 10, 5e-9}, .digits = 15, .format = seconds, .stepping = eStepping::digits,
    .above = &glitchRangeMinWidth,
    .initialise = IniPulseWidth,
});
cEnumCtrl<eChanId> nthEdgeSrc({
    .group = Group::trig, .index = 49, .name = "nthEdgeSrc", .label = "Nth Edge Burst Source",
    .initial = eChanId::ch1, .allowed = kTriggerSources, .mayBeEmpty = true,
    .dependsOn = {&busSignals, &trigMode},
    .adjustLimits = AdjTrigSrc,
});
cEnumCtrl<eSlope> nthEdgeSlope({
    .group = Group::trig, .index = 50, .name = "nthEdgeSlope", .label = "Nth Edge Burst Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
// These limits hold on every platform, since no initialiser replaces them.
cF64Ctrl nthEdgeIdleTime({
    .group = Group::trig, .index = 51, .name = "nthEdgeIdleTime", .label = "Nth Edge Burst Idle Time",
    .initial = 500e-9, .limits = {10e-9, 10, 1e-9}, .digits = 15, .format = seconds,
});
// 65535 is the largest number that 16 bits hold, and it takes all five digits.
cI32Ctrl nthEdgeEdgeNum({
    .group = Group::trig, .index = 52, .name = "nthEdgeEdgeNum", .label = "Nth Edge Burst Edge Num", .initial = 1,
    .limits = {1, 65535, 1}, .digits = 5,
});
cEnumCtrl<eChanId> edgeTransSrc({
    .group = Group::trig, .index = 54, .name = "edgeTransSrc", .label = "Edge Transition Source",
    .initial = eChanId::ch1, .allowed = kAnalogSources,
    .dependsOn = {&busSignals, &trigMode},
    .adjustLimits = AdjTransSrc,
});
cEnumCtrl<eSlope> edgeTransSlope({
    .group = Group::trig, .index = 55, .name = "edgeTransSlope", .label = "Edge Transition Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
cEnumCtrl<eTimeQual> edgeTransQual({
    .group = Group::trig, .index = 56, .name = "edgeTransQual", .label = "Edge Transition Qualifier",
    .initial = eTimeQual::greaterThan, .allowed = {eTimeQual::lessThan, eTimeQual::greaterThan},
});
// The transition time has a platform range of its own, separate from the pulse widths that glitch
// and runt use.
cF64Ctrl edgeTransQualTime({
    .group = Group::trig, .index = 57, .name = "edgeTransQualTime", .label = "Edge Transition Time", .initial = 20e-9,
    .limits = {1e-9, 10, 1e-9}, .digits = 15, .format = seconds,
    .initialise = IniTransTime,
});
cEnumCtrl<eChanId> runtSrc({
    .group = Group::trig, .index = 58, .name = "runtSrc", .label = "Runt Source", .initial = eChanId::ch1,
    .allowed = kAnalogSources,
    .dependsOn = {&busSignals, &trigMode},
    .adjustLimits = AdjTransSrc,
});
// Takes either polarity too, which glitchPolarity doesn't.
cEnumCtrl<eSlope> runtPolarity({
    .group = Group::trig, .index = 59, .name = "runtPolarity", .label = "Runt Polarity", .initial = eSlope::positive,
    .values = polarityValues, .allowed = {eSlope::negative, eSlope::positive, eSlope::either},
});
cEnumCtrl<eTimeQual> runtQual({
    .group = Group::trig, .index = 60, .name = "runtQual", .label = "Runt Qualifier", .initial = eTimeQual::none,
    .allowed = {eTimeQual::none, eTimeQual::lessThan, eTimeQual::greaterThan},
});
// Shares IniPulseWidth with the glitch range, but with a resolution of 1 ns its minimum can lie
// lower.
cF64Ctrl runtQualTime({
    .group = Group::trig, .index = 61, .name = "runtQualTime", .label = "Runt Time", .initial = 20e-9,
    .limits = {2e-9, 10, 1e-9}, .digits = 15, .format = seconds,
    .initialise = IniPulseWidth,
});
// What is allowed comes from taking sets away and may end with nothing left, so mayBeEmpty is
// needed here.
cEnumCtrl<eChanId> setupHoldDataSrc({
    .group = Group::trig, .index = 62, .name = "setupHoldDataSrc", .label = "Setup and Hold Data Source",
    .initial = eChanId::ch2, .allowed = kTriggerSources | kDigitalBuses, .mayBeEmpty = true,
    .dependsOn = {&busSignals, &trigMode, &setupHoldClkSrc},
    .adjustLimits = AdjSetupHoldDataSrc,
});
cEnumCtrl<eChanId> setupHoldClkSrc({
    .group = Group::trig, .index = 63, .name = "setupHoldClkSrc", .label = "Setup and Hold Clock Source",
    .initial = eChanId::ch1, .allowed = kTriggerSources, .mayBeEmpty = true,
    .dependsOn = {&busSignals, &trigMode},
    .adjustLimits = AdjTrigSrc,
});
cEnumCtrl<eSlope> setupHoldClkSlope({
    .group = Group::trig, .index = 64, .name = "setupHoldClkSlope", .label = "Setup and Hold Clock Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
// A negative setup time means that the data may settle after the clock edge. The lowest value of
// -7 ns and the longest hold time of 10 ns add up to just the 3 ns that EffSetupHold demands, so
// the partner can always make up the window within its limits.
cF64Ctrl setupHoldSetupTime({
    .group = Group::trig, .index = 65, .name = "setupHoldSetupTime", .label = "Setup Time", .initial = 2e-9,
    .limits = {-7e-9, 10, 500e-12}, .digits = 15, .format = seconds,
    .dependsOn = {&setupHoldDataSrc},
    .adjustLimits = AdjSetupTime, .onChange = EffSetupHold,
});
// Has the same onChange as the setup time, so that the window is kept whichever of the two is
// moved.
cF64Ctrl setupHoldHoldTime({
    .group = Group::trig, .index = 66, .name = "setupHoldHoldTime", .label = "Hold Time", .initial = 2e-9,
    .limits = {0, 10e-9, 500e-12}, .digits = 15, .format = seconds,
    .onChange = EffSetupHold,
});
cEnumCtrl<eChanId> delayArmSrc({
    .group = Group::trig, .index = 74, .name = "delayArmSrc", .label = "Delay Arm Source", .initial = eChanId::ch1,
    .allowed = kTriggerSources, .mayBeEmpty = true,
    .dependsOn = {&busSignals, &trigMode},
    .adjustLimits = AdjTrigSrc,
});
cEnumCtrl<eSlope> delayArmSlope({
    .group = Group::trig, .index = 75, .name = "delayArmSlope", .label = "Delay Arm Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
cEnumCtrl<eChanId> delayTrigSrc({
    .group = Group::trig, .index = 76, .name = "delayTrigSrc", .label = "Delay Trig Source", .initial = eChanId::ch2,
    .allowed = kTriggerSources, .mayBeEmpty = true,
    .dependsOn = {&busSignals, &trigMode},
    .adjustLimits = AdjTrigSrc,
});
cEnumCtrl<eSlope> delayTrigSlope({
    .group = Group::trig, .index = 77, .name = "delayTrigSlope", .label = "Delay Trig Slope",
    .initial = eSlope::positive, .allowed = {eSlope::negative, eSlope::positive},
});
// Depends on both sources because the minimum follows from the pair, not from one of them.
cF64Ctrl delayTime({
    .group = Group::trig, .index = 78, .name = "delayTime", .label = "Delay Time", .initial = 4e-9,
    .limits = {4e-9, 10, 1e-9}, .digits = 15, .format = seconds,
    .dependsOn = {&delayArmSrc, &delayTrigSrc},
    .adjustLimits = AdjDelayTime,
});
cI32Ctrl delayEvents({
    .group = Group::trig, .index = 79, .name = "delayEvents", .label = "Delay Events", .initial = 1,
    .limits = {1, 65535, 1}, .digits = 5,
});

// Ties each trigger mode to the controls that describe it. In .conditions a field of tTrigSetup
// stands beside the control that belongs to it, so a new control needs its pair here as well. All
// widths of the pulse trigger are listed, whichever glitchMode is chosen. The data line of setup
// and hold has nullptr for its slope, since only the clock has one. twoLevels marks the same two
// triggers whose sources AdjTransSrc limits. The table stands below the controls because objects
// of one source file are constructed in the order of their definitions.
const cTriggerTypes edgeTypes({
    {eTrigMode::edge,
     {.signs = {'X', 'W', '`', '['}, .lines = {{&edgeSrc, &edgeSlope}},
      .conditions = {{&tTrigSetup::edgeSrc, edgeSrc}, {&tTrigSetup::edgeSlope, edgeSlope},
                    {&tTrigSetup::edgeRandomMode, edgeRandomMode}}}},
    {eTrigMode::pulseWidth,
     {.signs = {'9', '8', '`', 150}, .lines = {{&glitchSrc, &glitchPolarity}}, .busesBeside = 1,
      .conditions = {{&tTrigSetup::glitchSrc, glitchSrc}, {&tTrigSetup::glitchPolarity, glitchPolarity},
                    {&tTrigSetup::glitchMode, glitchMode}, {&tTrigSetup::glitchMinWidth, glitchMinWidth},
                    {&tTrigSetup::glitchMaxWidth, glitchMaxWidth},
                    {&tTrigSetup::glitchRangeMinWidth, glitchRangeMinWidth},
                    {&tTrigSetup::glitchRangeMaxWidth, glitchRangeMaxWidth}}}},
    {eTrigMode::nthEdge,
     {.signs = {'$'}, .lines = {{&nthEdgeSrc, &nthEdgeSlope}}, .busesBeside = 1,
      .conditions = {{&tTrigSetup::nthEdgeSrc, nthEdgeSrc}, {&tTrigSetup::nthEdgeSlope, nthEdgeSlope},
                    {&tTrigSetup::nthEdgeIdleTime, nthEdgeIdleTime}, {&tTrigSetup::nthEdgeEdgeNum, nthEdgeEdgeNum}}}},
    {eTrigMode::edgeTransition,
     {.signs = {149, 148, '`', '['}, .lines = {{&edgeTransSrc, &edgeTransSlope}}, .twoLevels = true, .onlyAdvanced = true,
      .conditions = {{&tTrigSetup::edgeTransSrc, edgeTransSrc}, {&tTrigSetup::edgeTransSlope, edgeTransSlope},
                    {&tTrigSetup::edgeTransQual, edgeTransQual}, {&tTrigSetup::edgeTransQualTime, edgeTransQualTime}}}},
    {eTrigMode::runt,
     {.signs = {160, 159, '`', 161}, .lines = {{&runtSrc, &runtPolarity}}, .twoLevels = true, .onlyAdvanced = true,
      .conditions = {{&tTrigSetup::runtSrc, runtSrc}, {&tTrigSetup::runtPolarity, runtPolarity},
                    {&tTrigSetup::runtQual, runtQual}, {&tTrigSetup::runtQualTime, runtQualTime}}}},
    {eTrigMode::setupHold,
     {.signs = {'"'}, .lines = {{&setupHoldClkSrc, &setupHoldClkSlope, "CLK"}, {&setupHoldDataSrc, nullptr, "DATA"}},
      .busesBeside = 0,
      .conditions = {{&tTrigSetup::setupHoldDataSrc, setupHoldDataSrc},
                    {&tTrigSetup::setupHoldClkSrc, setupHoldClkSrc},
                    {&tTrigSetup::setupHoldClkSlope, setupHoldClkSlope},
                    {&tTrigSetup::setupHoldSetupTime, setupHoldSetupTime},
                    {&tTrigSetup::setupHoldHoldTime, setupHoldHoldTime}}}},
    {eTrigMode::edgeThenEdge,
     {.signs = {167}, .lines = {{&delayArmSrc, &delayArmSlope}, {&delayTrigSrc, &delayTrigSlope}}, .onlyAdvanced = true,
      .busesBeside = 0,
      .conditions = {{&tTrigSetup::delayArmSrc, delayArmSrc}, {&tTrigSetup::delayArmSlope, delayArmSlope},
                    {&tTrigSetup::delayTrigSrc, delayTrigSrc}, {&tTrigSetup::delayTrigSlope, delayTrigSlope},
                    {&tTrigSetup::delayTime, delayTime}, {&tTrigSetup::delayEvents, delayEvents}}}},
});
// clang-format on

}  // namespace orvista::ctrl
