// Where a source's edges begin and end. Each source has its own thresholds.
#include "settings/measurement/thresholds.h"

#include <cfloat>

#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "settings/channel/channel_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

constexpr Limits percentLimits{0, 100, 1, 1};
// In effect no limits. They hold for functions, and until AdjMeasThresholdAbsolute puts those of
// an offset in their place.
constexpr Limits levelLimits{-DBL_MAX, DBL_MAX};

// Must name the same sources as HasMeasThresholds in the header, by which programs ask.
constexpr cSourceSet kWithThresholds = kAnalogSources | kFunctions | kReferences;

// References to the settings themselves, so what is set through them changes the controls.
struct tLevelCtrls {
    cF64Ctrl &lower, &middle, &upper;
};
// Picks the three controls that belong to a type, so the functions below needn't tell percent from
// absolute. Whatever isn't percent counts as absolute.
tLevelCtrls LevelsFor(eThresholdDef type) {
    if (type == eThresholdDef::percent)
        return {measDefThresholdPercentBot, measDefThresholdPercentMid, measDefThresholdPercentTop};
    return {measDefThresholdAbsoluteBot, measDefThresholdAbsoluteMid, measDefThresholdAbsoluteTop};
}
// Percent controls run from 0 to 100 but tMeasThresholds holds parts from 0 to 1: 90 in the
// control is 0.9 outside. Levels pass unchanged.
double FactorOf(eThresholdDef type) {
    return type == eThresholdDef::percent ? 100 : 1;
}

// Null for the kinds of source without a vertical offset; the caller must test for it.
const cF64Ctrl* OffsetOf(eChanId source) {
    switch (KindOf(source)) {
        case eSourceKind::analog:
            return &chanOffset[IndexInKind(source)];
        case eSourceKind::function:
            return &funcOffset[IndexInKind(source)];
        case eSourceKind::reference:
            return &wfmMemYOffset[IndexInKind(source)];
        default:
            return nullptr;
    }
}

// What isn't available is not even offered, so the list shows just what can be chosen.
void AdjMeasDefThresholdSrc(cCtrl&) {
    measDefThresholdSrc.AllowOnly(SignalSources().available.Get() & kWithThresholds);
    measDefThresholdSrc.OfferAllowed();
}

// The levels of a function move with the scales of its sources; only parts of its amplitude keep their meaning.
void IniMeasDefThresholdType(cCtrl&) {
    // Done once: measDefThresholdType has no adjustLimits that could allow it again. Forbidding
    // keeps the value out, withholding takes it off the list as well.
    for (const eChanId function : kFunctions) {
        measDefThresholdType.Forbid(eThresholdDef::absolute, Number(function));
        measDefThresholdType.Withhold(eThresholdDef::absolute, Number(function));
    }
}

// A threshold may lie wherever the signal can be moved to. `chanTekOffset` follows the limits of the channel's offset,
// also when these move and the offset stays: after X-Y mode. A function has no absolute thresholds; its values rest.
void AdjMeasThresholdAbsolute(cCtrl& control) {
    // One handler serves the lower, middle and upper level; the current mux says whose unit is
    // being adjusted.
    auto& level = static_cast<cF64Ctrl&>(control);
    const cF64Ctrl* offset = OffsetOf(eChanId{control.CurrentMux()});
    const bool isFunction = kFunctions.IsMember(eChanId{control.CurrentMux()});
    // With channel offset limits of -5 to 5 V, the thresholds of that channel also get -5 to 5 V.
    // Functions and sources without an offset get the widest range.
    level.SetLimits(offset && !isFunction ? offset->GetLimits() : levelLimits);
    // Functions take part here, though not in the limits above: their levels are shown in the
    // format of their offset.
    if (offset) level.SetFormat(offset->Format());
}

void EffMeasDefUpdateThresholds(cCtrl& control) {
    const eChanId source{control.CurrentMux()};
    // The controls have a unit for each source, also for those without thresholds, such as digital
    // channels.
    if (!kWithThresholds.IsMember(source)) return;
    const tMeasThresholds thresholds = GetMeasThresholds(source);
    // Levels out of order never reach the analyzer, which goes on with the last good set. Lower
    // 0.1, middle 0.95, upper 0.9 is held back; equal neighbours pass.
    if (thresholds.lower > thresholds.middle || thresholds.middle > thresholds.upper) return;
    HaltSigPath();
    Analyzer().RequestAnalysis();
    Analyzer().SetSourceThresholds(source, thresholds);
}

}  // namespace

// Reads the type of this source first, then the three controls of that type. It gives what
// SetMeasThresholds takes, so a set can be read, kept and put back.
tMeasThresholds GetMeasThresholds(eChanId source) {
    const int mux = Number(source);
    const eThresholdDef type = measDefThresholdType.Get(mux);
    const tLevelCtrls levels = LevelsFor(type);
    const double factor = FactorOf(type);
    return {type, levels.lower.Get(mux) / factor, levels.middle.Get(mux) / factor, levels.upper.Get(mux) / factor};
}

// Writes the type and its three levels, with 0.9 becoming 90 for percent. The levels of the other
// type stay as they were. The analyzer isn't told here: measDefUpdateThresholds does that once the
// changes are resolved.
void SetMeasThresholds(eChanId source, const tMeasThresholds& thresholds) {
    const int mux = Number(source);
    const tLevelCtrls levels = LevelsFor(thresholds.type);
    const double factor = FactorOf(thresholds.type);
    measDefThresholdType.Set(thresholds.type, mux);
    levels.lower.Set(thresholds.lower * factor, mux);
    levels.middle.Set(thresholds.middle * factor, mux);
    levels.upper.Set(thresholds.upper * factor, mux);
}

void DefaultMeasThresholds(eChanId source) {
    const int mux = Number(source);
    measDefThresholdType.SetToDefault(mux);
    // Both types go back, not just the one in use, so a later switch to the other finds its
    // defaults too: 10, 50 and 90 %, or 0.8, 1.2 and 1.5 V.
    for (const eThresholdDef type : {eThresholdDef::percent, eThresholdDef::absolute}) {
        const tLevelCtrls levels = LevelsFor(type);
        for (cF64Ctrl* level : {&levels.lower, &levels.middle, &levels.upper}) level->SetToDefault(mux);
    }
}

// Percent levels are parts of the amplitude and hold whatever the probe divides by, so just the
// absolute ones are rescaled. A factor of 10 takes 1.5 V to 15 V.
void ScaleAbsThresholds(eChanId source, double factor) {
    const tLevelCtrls levels = LevelsFor(eThresholdDef::absolute);
    for (cF64Ctrl* level : {&levels.lower, &levels.middle, &levels.upper}) level->Rescale(factor, Number(source));
}

// clang-format off
cEnumCtrl<eChanId> measDefThresholdSrc({
    .group = Group::meas, .index = 25, .name = "measDefThresholdSrc", .label = "Meas Def Threshold Src",
    .initial = eChanId::ch1, .attributes = immediate,
    .adjustLimits = AdjMeasDefThresholdSrc,
});
// Needs muxedLimits because the limits differ from source to source: absolute is forbidden for
// functions alone.
cEnumCtrl<eThresholdDef> measDefThresholdType({
    .group = Group::meas, .index = 18, .name = "measDefThresholdType", .label = "Meas Def Threshold Type",
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources, .attributes = muxedLimits,
    .initialise = IniMeasDefThresholdType,
});
// The percent levels have the same limits for all sources and so do without muxedLimits and a
// handler. `above` ties this one to the middle level.
cF64Ctrl measDefThresholdPercentTop({
    .group = Group::meas, .index = 30, .name = "measDefThresholdPercentTop", .label = "Meas Def Top Percent",
    .initial = 90, .limits = percentLimits, .digits = 3, .format = percents, .above = &measDefThresholdPercentMid,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources,
});
// Tied on both sides, to the bottom and to the top level, which completes the order bottom,
// middle, top.
cF64Ctrl measDefThresholdPercentMid({
    .group = Group::meas, .index = 31, .name = "measDefThresholdPercentMid", .label = "Meas Def Middle Percent",
    .initial = 50, .limits = percentLimits, .digits = 3, .format = percents,
    .above = &measDefThresholdPercentBot, .below = &measDefThresholdPercentTop,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources,
});
cF64Ctrl measDefThresholdPercentBot({
    .group = Group::meas, .index = 29, .name = "measDefThresholdPercentBot", .label = "Meas Def Bottom Percent",
    .initial = 10, .limits = percentLimits, .digits = 3, .format = percents, .below = &measDefThresholdPercentMid,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources,
});
// everyUnit, because each source has its own offset limits and a change in one of them concerns
// the threshold of that source, whichever is selected in the menu.
cF64Ctrl measDefThresholdAbsoluteTop({
    .group = Group::meas, .index = 27, .name = "measDefThresholdAbsoluteTop", .label = "Meas Def Top Absolute",
    .initial = 1.5, .limits = levelLimits, .digits = 6, .format = volts, .above = &measDefThresholdAbsoluteMid,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources, .attributes = muxedLimits,
    .dependsOn = {{&chanScale, everyUnit}, {&chanTekOffset, everyUnit}, {&funcOffset, everyUnit},
                  {&wfmMemYOffset, everyUnit}, {&wfmMemYScale, everyUnit}},
    .adjustLimits = AdjMeasThresholdAbsolute,
});
cF64Ctrl measDefThresholdAbsoluteMid({
    .group = Group::meas, .index = 28, .name = "measDefThresholdAbsoluteMid", .label = "Meas Def Middle Absolute",
    .initial = 1.2, .limits = levelLimits, .digits = 6, .format = volts,
    .above = &measDefThresholdAbsoluteBot, .below = &measDefThresholdAbsoluteTop,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources, .attributes = muxedLimits,
    .dependsOn = {{&chanScale, everyUnit}, {&chanTekOffset, everyUnit}, {&funcOffset, everyUnit},
                  {&wfmMemYOffset, everyUnit}, {&wfmMemYScale, everyUnit}},
    .adjustLimits = AdjMeasThresholdAbsolute,
});
// The defaults rise from 0.8 over 1.2 to 1.5 V, so a source that has just been reset passes the
// order test in EffMeasDefUpdateThresholds.
cF64Ctrl measDefThresholdAbsoluteBot({
    .group = Group::meas, .index = 26, .name = "measDefThresholdAbsoluteBot", .label = "Meas Def Bottom Absolute",
    .initial = 0.8, .limits = levelLimits, .digits = 6, .format = volts, .below = &measDefThresholdAbsoluteMid,
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources, .attributes = muxedLimits,
    .dependsOn = {{&chanScale, everyUnit}, {&chanTekOffset, everyUnit}, {&funcOffset, everyUnit},
                  {&wfmMemYOffset, everyUnit}, {&wfmMemYScale, everyUnit}},
    .adjustLimits = AdjMeasThresholdAbsolute,
});
// Depends on the type and all six levels, so a change in one of them leads to the update without a
// call from whoever set it. Leaving one out would let the analyzer go on with an old value.
cMntCtrl measDefUpdateThresholds({
    .group = Group::meas, .index = 32, .name = "measDefUpdateThresholds", .label = "Meas Def Update Thresholds",
    .muxedBy = &measDefThresholdSrc, .muxCount = kSources,
    .dependsOn = {&measDefThresholdAbsoluteBot, &measDefThresholdAbsoluteTop, &measDefThresholdAbsoluteMid,
                  &measDefThresholdPercentBot, &measDefThresholdPercentTop, &measDefThresholdPercentMid,
                  &measDefThresholdType},
    .onChange = EffMeasDefUpdateThresholds,
});
// clang-format on

}  // namespace orvista::ctrl
