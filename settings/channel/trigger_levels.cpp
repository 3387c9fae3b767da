// What each channel contributes to the trigger: levels, coupling, rejects.
#include <algorithm>

#include "runtime/number_rounding.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_input.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/trigger/trigger_types.h"

namespace orvista::ctrl {

namespace {

constexpr double reach = 6;            // divisions around the centre of the screen
// The level at which a blanking input is pinned, as far as its range allows.
constexpr double blankingLevel = 1.4;  // volts; TTL

// Above the offset where the trigger sees it, too; behind a coupling that blocks it around 0.
void AdjChanTrigLevel(cCtrl& control) {
    const int unit = control.Unit();
    auto& level = static_cast<cF64Ctrl&>(control);
    // Resolution and step are borrowed from the offset, so that level and offset move on the same
    // grid.
    const Limits& offset = chanOffset[unit].GetLimits();
    // At 0.5 V per division and an offset of 1 V, DC coupling gives limits of -2 and 4 V; with the
    // other couplings they are -3 and 3 V.
    const double centre = chanTrigCoup[unit] == eCoupling::dc ? chanOffset[unit].Get() : 0;
    const double half = reach * chanScale[unit];
    const auto round = [&](double value) { return RoundToResolution(value, offset.resolution, level.Digits()); };
    level.SetFormat(UnitOf(control));
    level.SetLimits({round(centre - half), round(centre + half), offset.resolution, offset.step});
    // Comes after SetLimits, as it clamps to the new limits: at 0.1 V per division around 0 they
    // end at 0.6 V, and the level is pinned there instead of at 1.4 V.
    if (IsBlankingInput(control)) level.Pin(std::clamp(blankingLevel, level.GetLimits().min, level.GetLimits().max));
}

// The upper level never reaches the bottom, the lower one never the top: there is room for its partner.
void AdjChanTrigLevelPair(cCtrl& control) {
    // Sets the full range first; what follows only takes a piece off one end.
    AdjChanTrigLevel(control);
    auto& level = static_cast<cF64Ctrl&>(control);
    const Limits& limits = level.GetLimits();
    // An empty range has no room to give away.
    if (limits.max <= limits.min) return;
    const bool upper = &control == &chanTrigLevelHigh[control.Unit()];
    const double end = upper ? limits.min : limits.max;
    // At least one step of the resolution, and at least one unit of the last digit that the level
    // can have at this end; a smaller gap would be lost in rounding. With limits of -6 and 6, a
    // resolution of 0.002 and 6 digits, the digit is worth 0.00001, so the resolution decides: the
    // upper level begins at -5.998, the lower one ends at 5.998.
    const double gap = std::max(limits.resolution, Pow10(DecadeExponentOf(end) - level.Digits() + 1));
    const double nearest = RoundToResolution(upper ? end + gap : end - gap, limits.resolution, level.Digits());
    upper ? level.SetRange(nearest, limits.max) : level.SetRange(limits.min, nearest);
}

// Serves all three levels and copies all of them, whichever changed. The hardware gets them later,
// through chanTrigScale, which depends on each.
void EffChanTrigLevel(cCtrl& control) {
    const int unit = control.Unit();
    tChanFrontEnd& input = InputToChange(control, eChange::trigger);
    input.mTrigLevel = chanTrigLevel[unit];
    input.mTrigLevel1 = chanTrigLevelHigh[unit];
    input.mTrigLevel2 = chanTrigLevelLow[unit];
    // Buses that have this channel as their event source are told of the new level, too.
    for (int bus = 0; bus < frayEventSrc.MuxCount(); ++bus)
        if (frayEventSrc.Get(bus) == SourceOf(control)) frayEventSetChg.Set(bus);
}

void EffChanTrigCoup(cCtrl& control) {
    tChanFrontEnd& input = InputToChange(control, eChange::trigger);
    // The field has to be filled before the call, which is given nothing but the input.
    input.mTrigCoupling = chanTrigCoup[control.Unit()];
    SetChanTrigCoupling(input);
}

void EffChanTrigHfRej(cCtrl& control) {
    tChanFrontEnd& input = InputToChange(control, eChange::trigger);
    input.mHfReject = chanTrigHfRej[control.Unit()];
    SetChanHfReject(input);
}

// Makes no call to the hardware itself: chanTrigScale depends on this setting and passes the input
// on.
void EffChanTrigNRej(cCtrl& control) {
    InputToChange(control, eChange::trigger).mNoiseReject = chanTrigNRej[control.Unit()];
}

// Levels and hysteresis in the hardware, once for all that changed.
void EffChanTrigScale(cCtrl& control) {
    tChanFrontEnd& input = InputToChange(control, eChange::trigger);
    // Asked anew each time, as it depends on how the trigger uses the channel and not on the
    // levels. It has to be in place before SetChanTrigLevel gets the input.
    input.mSplitLevels = HasTwoTriggerLevels(SourceOf(control));
    SetChanTrigLevel(input);
}

}  // namespace

// clang-format off
PerChannel<cF64Ctrl> chanTrigLevel({
    .group = Group::chan1, .index = 18, .name = "chan#TrigLevel", .label = "Channel # Trig Level",
    .limits = {-6, 6, 0.002, 0.05}, .digits = 6, .format = volts,
    .dependsOn = {&chanProbeChg, &chanProbeAtten, &chanUnits, &chanImpedance, &chanScale, &chanOffset, &chanTrigCoup,
                  &chanInvert, &configTimeMode, &timeMode},
    .adjustLimits = AdjChanTrigLevel, .onChange = EffChanTrigLevel,
});
// Scale, offset and coupling have to stay among the dependencies, because the limits are computed
// from them; without them the limits would remain those of an earlier setting. The same holds for
// the other two levels.
PerChannel<cF64Ctrl> chanTrigLevelHigh({
    .group = Group::chan1, .index = 19, .name = "chan#TrigLevelHigh", .label = "Channel # Upper Trig Level",
    .initial = 1, .limits = {-6, 6, 0.002, 0.05}, .digits = 6, .format = volts, .above = &chanTrigLevelLow,
    .dependsOn = {&chanProbeChg, &chanProbeAtten, &chanUnits, &chanImpedance, &chanScale, &chanOffset, &chanTrigCoup,
                  &chanInvert, &configTimeMode, &timeMode},
    .adjustLimits = AdjChanTrigLevelPair, .onChange = EffChanTrigLevel,
});
// This level and the upper one name each other as partners, so a change to that relation has to be
// made in both.
PerChannel<cF64Ctrl> chanTrigLevelLow({
    .group = Group::chan1, .index = 20, .name = "chan#TrigLevelLow", .label = "Channel # Lower Trig Level",
    .limits = {-6, 6, 0.002, 0.05}, .digits = 6, .format = volts, .below = &chanTrigLevelHigh,
    .dependsOn = {&chanProbeChg, &chanProbeAtten, &chanUnits, &chanImpedance, &chanScale, &chanOffset, &chanTrigCoup,
                  &chanInvert, &configTimeMode, &timeMode},
    .adjustLimits = AdjChanTrigLevelPair, .onChange = EffChanTrigLevel,
});

PerChannel<cEnumCtrl<eBwLimit>> chanTrigHfRej({
    .group = Group::chan1, .index = 21, .name = "chan#TrigHfRej", .label = "Channel # Trig HF Reject",
    .initial = eBwLimit::off,
    .onChange = EffChanTrigHfRej,
});
PerChannel<cEnumCtrl<eNRejLimit>> chanTrigNRej({
    .group = Group::chan1, .index = 22, .name = "chan#TrigNRej", .label = "Channel # Trig Noise Reject",
    .initial = eNRejLimit::off,
    .onChange = EffChanTrigNRej,
});
// Of the four, only DC lets the levels follow the offset; a change of coupling therefore moves
// their limits as well.
PerChannel<cEnumCtrl<eCoupling>> chanTrigCoup({
    .group = Group::chan1, .index = 23, .name = "chan#TrigCoup", .label = "Channel # Trig Coupling",
    .initial = eCoupling::dc, .allowed = {eCoupling::dc, eCoupling::ac, eCoupling::lfReject, eCoupling::tv},
    .onChange = EffChanTrigCoup,
});

// How the trigger uses the channel decides the hysteresis of its comparators.
PerChannel<cMntCtrl> chanTrigScale({
    .group = Group::chan1, .index = 24, .name = "chan#TrigScale", .label = "Channel # Trig Scale",
    .dependsOn = {&chanOffset, &chanYScale, &chanTrigLevel, &chanTrigLevelHigh, &chanTrigLevelLow, &chanTrigHfRej,
                  &chanTrigNRej, &chanTrigCoup,
                  &trigMode, &triggerSignals, &busSignals},
    .onChange = EffChanTrigScale,
});
// clang-format on

}  // namespace orvista::ctrl
