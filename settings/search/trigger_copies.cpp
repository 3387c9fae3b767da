/*
 * Copies a waveform search into the trigger or the trigger into the search, and takes the last
 * copy back. A table pairs the controls of both sides for each kind, and both directions walk the
 * same rows. Before a copy, every paired choice and time is tested against the receiving control,
 * so an unsuitable one stops it before anything is changed. The copy then saves the undo setup,
 * sets the mode, the source, the choices and the times, and finally carries the voltage levels
 * over where they fit. The undo is on offer until another action claims the saved setup.
 */
#include "settings/search/trigger_copies.h"

#include <algorithm>
#include <vector>

#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/measurement/thresholds.h"
#include "settings/search/search_controls.h"
#include "settings/system/undo_setup.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista::ctrl {

namespace {

// Two controls for the same setting, one on each side. The pointers lead to controls of namespace
// scope and own nothing.
template <class C>
struct tPair {
    C* search;
    C* trigger;
};

// One row for each kind that both sides know. A setting added to a search kind is neither checked
// nor copied until its pair stands here.
struct tKind {
    eSearchMode search;
    eTrigMode trigger;
    tPair<cEnumCtrl<eChanId>> source;
    // Held through the base class because the enumerations differ from pair to pair; they are
    // copied by number, so both controls of a pair must number their values alike.
    std::vector<tPair<cEnumBaseCtrl>> choices;
    std::vector<tPair<cF64Ctrl>> times;
    // Whether the trigger works with a high and a low level rather than a single one;
    // CopyTriggerLevels chooses its thresholds by it.
    bool hasTwoLevels;
};

const std::vector<tKind>& Kinds() {
    // Built at the first call and constant from then on, so the row pointers handed out below stay
    // valid.
    static const std::vector<tKind> kinds{
        {eSearchMode::edge,
         eTrigMode::edge,
         {&searchWfmEdgeSrc, &edgeSrc},
         {{&searchWfmEdgeSlope, &edgeSlope}},
         {},
         false},
        {eSearchMode::pulseWidth,
         eTrigMode::pulseWidth,
         {&searchWfmGlitchSrc, &glitchSrc},
         {{&searchWfmGlitchPolarity, &glitchPolarity}, {&searchWfmGlitchMode, &glitchMode}},
         {{&searchWfmGlitchMinWidth, &glitchMinWidth},
          {&searchWfmGlitchMaxWidth, &glitchMaxWidth},
          {&searchWfmGlitchRangeMinWidth, &glitchRangeMinWidth},
          {&searchWfmGlitchRangeMaxWidth, &glitchRangeMaxWidth}},
         false},
        {eSearchMode::edgeTransition,
         eTrigMode::edgeTransition,
         {&searchWfmEdgeTransSrc, &edgeTransSrc},
         {{&searchWfmEdgeTransSlope, &edgeTransSlope}, {&searchWfmEdgeTransQual, &edgeTransQual}},
         {{&searchWfmEdgeTransQualTime, &edgeTransQualTime}},
         true},
        {eSearchMode::runt,
         eTrigMode::runt,
         {&searchWfmRuntSrc, &runtSrc},
         {{&searchWfmRuntPolarity, &runtPolarity}, {&searchWfmRuntQual, &runtQual}},
         {{&searchWfmRuntQualTime, &runtQualTime}},
         true},
    };
    return kinds;
}

// Null when the mode has no row, as with off and the serial kinds.
const tKind* SearchedKind() {
    const auto kind = std::ranges::find(Kinds(), searchMode.Get(), &tKind::search);
    return kind == Kinds().end() ? nullptr : &*kind;
}
const tKind* TriggeredKind() {
    const auto kind = std::ranges::find(Kinds(), trigMode.Get(), &tKind::trigger);
    return kind == Kinds().end() ? nullptr : &*kind;
}

// The two member pointers give the direction: with search as from and trigger as to, each search
// value is tried on its trigger control. An empty list passes, which edge needs as it has no
// times.
template <class C, class Value>
bool CanCopy(const std::vector<tPair<C>>& pairs, C* tPair<C>::*from, C* tPair<C>::*to, Value value) {
    return std::ranges::all_of(pairs, [&](const tPair<C>& pair) { return (pair.*to)->Accepts(value(*(pair.*from))); });
}
int ValueOf(const cEnumBaseCtrl& choice) {
    return choice.Value();
}
double TimeOf(const cF64Ctrl& time) {
    return time;
}

// The offer comes first, since the enabling control works out its state from whether the undo is
// available.
void OfferCopyUndo() {
    OfferUndo(searchCopyUndo);
    searchCopyUndoEnable.Mark();
}

// --- To the trigger

// The trigger looks where the search did, if its levels reach there.
void CopyThresholds(eChanId source) {
    if (!kAnalogSources.IsMember(source)) return;
    double upper = 0, middle = 0, lower = 0;
    // Levels that aren't strictly descending can't serve as three separate thresholds, so the
    // trigger keeps its own.
    if (!Analyzer().GetSourceLevels(source, upper, middle, lower) || upper <= middle || middle <= lower) return;
    const int channel = IndexInKind(source);
    cF64Ctrl &high = chanTrigLevelHigh[channel], &level = chanTrigLevel[channel], &low = chanTrigLevelLow[channel];
    // All three are tried before the first is set: either the whole set is carried over or none of
    // it. The rest of the copy stands in both cases.
    if (!high.Accepts(upper) || !level.Accepts(middle) || !low.Accepts(lower)) return;
    high.Set(upper, forced);
    level.Set(middle, forced);
    low.Set(lower, forced);
}

// The check at the start also guarantees that SearchedKind finds a row, which is why its result is
// dereferenced without a test.
void EffSearchCopyToTrigger(cCtrl&) {
    if (!CanSearchCopyToTrigger()) return;
    const cLockFrontPanel lock;
    const tKind& kind = *SearchedKind();
    HaltSigPath();
    // Has to come before the first Set, or the undo would bring back a partly copied setup.
    SaveUndoSetup();
    trigMode.Set(kind.trigger);
    kind.source.trigger->Set(kind.source.search->Get());
    for (const auto& [search, trigger] : kind.choices) trigger->SetValue(search->Value());
    for (const auto& [search, trigger] : kind.times) trigger->Set(*search);
    CopyThresholds(*kind.source.search);
    OfferCopyUndo();
}

// --- From the trigger

// Absolute thresholds go to the trigger's levels, and keep their distance from each other.
void CopyTriggerLevels(eChanId source, bool hasTwoLevels) {
    // Thresholds that aren't absolute keep their definition, and the trigger's levels are then not
    // copied.
    if (!kAnalogSources.IsMember(source) || GetMeasThresholds(source).type != eThresholdDef::absolute) return;
    const int mux = Number(source), channel = IndexInKind(source);
    const double level = chanTrigLevel[channel], high = chanTrigLevelHigh[channel], low = chanTrigLevelLow[channel];
    // One step of the middle threshold is the least distance kept between neighbours.
    const double apart = measDefThresholdAbsoluteMid.GetLimits(mux).resolution;
    double top = high, middle = level, bottom = low;
    if (!hasTwoLevels) {
        // The middle stays exactly on the trigger level and the outer two make room. With a level
        // of 1.0, a high of 0.5 and a step of 0.01, the top becomes 1.01.
        top = std::max(high, level + apart);
        bottom = std::min(low, level - apart);
    } else if (high - low < 2 * apart) {
        // Too little room for a middle: the low level stays and the others are stacked on it. A
        // low of 0 and a high of 0.01 with a step of 0.01 give 0, 0.01 and 0.02.
        top = low + 2 * apart;
        middle = low + apart;
    } else if (level > high - apart || level < low + apart) {
        // The single level plays no part in a two-level trigger and may lie anywhere. With 0 and 1
        // as low and high, a level of 1.5 is replaced by 0.5.
        middle = (low + high) / 2;
    }
    measDefThresholdAbsoluteTop.Set(top, forced, mux);
    measDefThresholdAbsoluteMid.Set(middle, forced, mux);
    measDefThresholdAbsoluteBot.Set(bottom, forced, mux);
}

void EffSearchCopyFromTrigger(cCtrl&) {
    if (!CanSearchCopyFromTrigger()) return;
    const cLockFrontPanel lock;
    const tKind& kind = *TriggeredKind();
    const eChanId source = *kind.source.trigger;
    HaltSigPath();
    SaveUndoSetup();
    searchMode.Set(kind.search);
    // Before the source is set, because AdjSearchWfmSrc allows a search source only while its
    // channel is on.
    SetSourceOn(source, true);
    kind.source.search->Set(source, forced);
    for (const auto& [search, trigger] : kind.choices) search->SetValue(trigger->Value());
    for (const auto& [search, trigger] : kind.times) search->Set(*trigger);
    CopyTriggerLevels(source, kind.hasTwoLevels);
    OfferCopyUndo();
}

// --- Undo

// Until another action has taken the place of the setup before.
void AdjSearchCopyUndoEnable(cCtrl&) {
    searchCopyUndoEnable.AllowOnly({IsUndoAvailable(searchCopyUndo) ? eState::on : eState::off});
}

// The offer is withdrawn after the recall, and the enabling control is marked so that it follows.
void EffSearchCopyUndo(cCtrl&) {
    if (!IsUndoAvailable(searchCopyUndo)) return;
    const cLockFrontPanel lock;
    HaltSigPath();
    RecallUndoSetup();
    ClearUndoAvailable();
    searchCopyUndoEnable.Mark();
}

}  // namespace

// The test for null comes first and the rest relies on it. The trigger's source must be allowed as
// things stand, since this direction doesn't turn a channel on.
bool CanSearchCopyToTrigger() {
    const tKind* kind = SearchedKind();
    using tChoice = tPair<cEnumBaseCtrl>;
    using tTime = tPair<cF64Ctrl>;
    return kind && trigMode.Allows(kind->trigger) && kind->source.trigger->Allows(*kind->source.search) &&
           CanCopy(kind->choices, &tChoice::search, &tChoice::trigger, ValueOf) &&
           CanCopy(kind->times, &tTime::search, &tTime::trigger, TimeOf);
}

// The source needn't be on: the copy does that.
bool CanSearchCopyFromTrigger() {
    const tKind* kind = TriggeredKind();
    using tChoice = tPair<cEnumBaseCtrl>;
    using tTime = tPair<cF64Ctrl>;
    // Asks for the offered sources rather than the allowed ones: a channel that is off is missing
    // from the latter, yet the copy can turn it on.
    return kind && searchMode.Allows(kind->search) && kind->source.search->Offered().IsMember(*kind->source.trigger) &&
           CanCopy(kind->choices, &tChoice::trigger, &tChoice::search, ValueOf) &&
           CanCopy(kind->times, &tTime::trigger, &tTime::search, TimeOf);
}

// clang-format off
cMntCtrl searchCopyToTrigger({
    .group = Group::search, .index = 2, .name = "searchCopyToTrigger", .label = "Copy Search To Trigger",
    .onlyWhenSet = true, .onChange = EffSearchCopyToTrigger,
});
cMntCtrl searchCopyFromTrigger({
    .group = Group::search, .index = 3, .name = "searchCopyFromTrigger", .label = "Copy Search From Trigger",
    .onlyWhenSet = true, .onChange = EffSearchCopyFromTrigger,
});
cMntCtrl searchCopyUndo({
    .group = Group::search, .index = 4, .name = "searchCopyUndo", .label = "Undo Search Copy",
    .onlyWhenSet = true, .onChange = EffSearchCopyUndo,
});
// Takes its state from the adjustment alone, which permits either on or off but not both.
cEnumCtrl<eState> searchCopyUndoEnable({
    .group = Group::search, .index = 5, .name = "searchCopyUndoEnable", .label = "Undo Search Copy Enable",
    .attributes = notRecalled | adjustOnly | alwaysAdjustLimits,
    .adjustLimits = AdjSearchCopyUndoEnable,
});
// clang-format on

}  // namespace orvista::ctrl
