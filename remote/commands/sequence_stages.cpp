/*
 * Translates a sequence trigger's conditions between the three values of a command and the single
 * number that a stage's setting stores. The call's first suffix picks a stage, which is a setting
 * together with the table of conditions it can take, so one pair of handlers serves all three.
 * Setting looks for a row equal to the three values and stores its number; the query looks for the
 * stored number and answers that row's three values. If no row fits, the table is searched again
 * to choose the refusal.
 */
#include "remote/commands/sequence_stages.h"

#include <algorithm>

#include "controls/engine.h"
#include "remote/commands/possible_values.h"
#include "remote/engine/happening_reports.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using enum Happening;

struct tCondition {
    eSequenceEvent event;
    eSequenceQualifier qualifier;
    eSequenceEvent second;
    int value;  // of the stage's setting
    bool operator==(const tCondition&) const = default;
};

using enum eSequenceEvent;
using Is = eSequenceQualifier;

// A pair can be given in either order and has one value. The query takes the first row with it, so
// "EDGE1,AND,PATTern1" is answered as "PATTern1,AND,EDGE1".
constexpr tCondition findConditions[] = {
    {pattern1, Is::entered, none, int(eSeqFind::pattern1Entered)},
    {pattern1, Is::exited, none, int(eSeqFind::pattern1Exited)},
    {edge1, Is::none, none, int(eSeqFind::edge1)},
    {pattern1, Is::both, edge1, int(eSeqFind::pattern1AndEdge1)},
    {edge1, Is::both, pattern1, int(eSeqFind::pattern1AndEdge1)},
};
constexpr tCondition triggerConditions[] = {
    {pattern2, Is::entered, none, int(eSeqTrig::pattern2Entered)},
    {pattern2, Is::exited, none, int(eSeqTrig::pattern2Exited)},
    {edge2, Is::none, none, int(eSeqTrig::edge2)},
    {pattern2, Is::both, edge2, int(eSeqTrig::pattern2AndEdge2)},
    {edge2, Is::both, pattern2, int(eSeqTrig::pattern2AndEdge2)},
    {edge2, Is::count, none, int(eSeqTrig::nthEdge2)},
    {edge2, Is::count, noRefind, int(eSeqTrig::nthEdge2NoRefind)},
};
constexpr tCondition resetConditions[] = {
    {none, Is::none, none, int(eSeqReset::none)},
    {pattern1, Is::entered, none, int(eSeqReset::pattern1Entered)},
    {pattern1, Is::exited, none, int(eSeqReset::pattern1Exited)},
    {edge1, Is::none, none, int(eSeqReset::edge1)},
    {pattern1, Is::both, edge1, int(eSeqReset::pattern1AndEdge1)},
    {edge1, Is::both, pattern1, int(eSeqReset::pattern1AndEdge1)},
    {pattern2, Is::entered, none, int(eSeqReset::pattern2Entered)},
    {pattern2, Is::exited, none, int(eSeqReset::pattern2Exited)},
    {edge2, Is::none, none, int(eSeqReset::edge2)},
    {timer, Is::none, none, int(eSeqReset::timeout)},
};

struct tStage {
    cEnumBaseCtrl& setting;
    std::span<const tCondition> conditions;
};
const tStage& StageOf(const RemoteCall& call) {
    static const tStage stages[] = {
        {seqFind, findConditions}, {seqTrigger, triggerConditions}, {seqReset, resetConditions}};
    // The suffix is the index, unchecked, so the stages must stand in the order of eSequenceStage.
    return stages[call.Suffix(0)];
}

bool IsPattern(eSequenceEvent event) {
    return event == pattern1 || event == pattern2;
}

// Why there is no such condition.
Happening RefusalOf(std::span<const tCondition> conditions, const tCondition& wanted, bool isQualified) {
    const auto has = [&](auto matches) { return std::ranges::any_of(conditions, matches); };
    if (!has([&](const tCondition& each) { return each.event == wanted.event; })) {
        return wanted.event == none ? illegalValue : dataOutOfRange;
    }
    // An omitted qualifier is a missing parameter, while one given as NONE is a wrong value.
    if (IsPattern(wanted.event) && !isQualified) return missingParameter;
    if (IsPattern(wanted.event) && wanted.qualifier == Is::none) return illegalValue;
    const bool isKnown =
        has([&](const tCondition& each) { return each.event == wanted.event && each.qualifier == wanted.qualifier; });
    const bool resets = conditions.data() == resetConditions;  // edges of both stages, and the timer
    if (isKnown && wanted.qualifier == Is::both) {
        if (wanted.second == none) return missingParameter;
        // "PATTern1,AND,EDGE2" names an event that can reset, but not in this pair, so it
        // conflicts; with TIMer as the second event it is illegal.
        return resets && wanted.second == edge2 ? settingsConflict : illegalValue;
    }
    const bool takesNone = resets && (wanted.event == none || wanted.event == edge2 || wanted.event == timer);
    // The event itself is known here, so the rest doesn't fit: "PATTern1,ENTered,EDGE1" has a
    // parameter too many, while "EDGE1,ENTered" conflicts.
    return isKnown || takesNone ? parameterNotAllowed : settingsConflict;
}

}  // namespace

Happening SetSequenceStage(RemoteCall& call) {
    const tStage& stage = StageOf(call);
    tCondition wanted{eSequenceEvent(call.Value(0)), Is(call.Value(1)), eSequenceEvent(call.Value(2)), 0};
    for (const tCondition& condition : stage.conditions) {
        // With the row's own value copied in, the comparison depends on the other three members
        // alone.
        wanted.value = condition.value;
        if (condition != wanted) continue;
        stage.setting.SetValue(condition.value);
        return success;
    }
    return RefusalBecause(RefusalOf(stage.conditions, wanted, call.Given(1)), PossibleValues(stage.setting));
}

Happening SequenceStage(RemoteCall& call) {
    const tStage& stage = StageOf(call);
    const auto found = std::ranges::find(stage.conditions, stage.setting.Value(), &tCondition::value);
    // A stored value without a row is answered as none three times, since none is 0 in both enums.
    const tCondition condition = found == stage.conditions.end() ? tCondition{} : *found;
    call.Answer(condition.event);
    call.Answer(condition.qualifier);
    call.Answer(condition.second);
    return success;
}

}  // namespace orvista
