#include <algorithm>

#include "controls/engine.h"
#include "hardware/meters/frequency_counter.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/control_bridge.h"
#include "remote/commands/sequence_stages.h"
#include "remote/commands/setup_query_lists.h"
#include "remote/commands/shared_handlers.h"
#include "remote/commands/source_thresholds.h"
#include "remote/commands/trigger_patterns.h"
#include "remote/engine/keywords.h"
#include "runtime/action_turn.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_mode.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

// --- Mode and what all triggers share

// Programs may ask for "AUTO" as if it were a mode. An X-Y display triggers on edges and on nothing else; who asks for
// them gets them afterwards, too.
Happening setMode(RemoteCall& call) {
    if (matchesKeyword(call.text(0), "AUTO")) {
        trigSweepMode.Set(eTrigSweepMode::automatic);
        return success;
    }
    if (trigMode == eTrigMode::xy && matchesKeyword(call.text(0), "EDGE"))
        return trigMode.Request(eTrigMode::edge), success;
    return SetSetting(trigMode, call.parameter(0));
}
Happening mode(RemoteCall& call) {
    ResolveCtrlSys();
    if (trigMode != eTrigMode::xy) return AnswerSetting(call, trigMode);
    call.answer("EDGE");
    return success;
}

enum eReject { nothing, lowFrequencies, highFrequencies };
constexpr Word rejectWords[] = {{"OFF", nothing}, {"LFReject", lowFrequencies}, {"HFReject", highFrequencies}};

Happening setReject(RemoteCall& call) {
    ResolveCtrlSys();
    const int reject = call.value(0);
    if (reject == lowFrequencies) {
        trigCoup.Set(eCoupling::lfReject);
    } else if (trigCoup == eCoupling::lfReject) {
        trigCoup.Set(eCoupling::dc);
    }
    ResolveCtrlSys();  // the coupling decides whether high frequencies can be rejected
    trigHfRej.Set(reject == highFrequencies ? eBwLimit::on : eBwLimit::off);
    return success;
}
Happening reject(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(trigCoup == eCoupling::lfReject ? lowFrequencies
                : trigHfRej == eBwLimit::on     ? highFrequencies
                                                : nothing);
    return success;
}

// --- Levels

constexpr int firstFamily = 100;
constexpr int word(eLogicFamily family) {
    return firstFamily + int(family);
}

// A pod stands for its first channel: they share their threshold.
// clang-format off
constexpr auto levelSourceWords = Join(analogWords, externalWord, std::to_array<Word>({
    {"LINE", 6}, {"WGEN", 7},
}), digitalWords, std::to_array<Word>({
    {"POD1", 9}, {"LCHAN0_7", 9}, {"POD2", 17}, {"LCHAN8_15", 17},
}));
constexpr auto levelWords = Join(levelSourceWords, std::to_array<Word>({
    {"TTL", word(eLogicFamily::ttl)}, {"CMOS", word(eLogicFamily::cmos)}, {"ECL", word(eLogicFamily::ecl)},
}));
// clang-format on
constexpr Word familyWords[] = {{"TTL", int(eLogicFamily::ttl)},
                                {"CMOS", int(eLogicFamily::cmos)},
                                {"ECL", int(eLogicFamily::ecl)},
                                {"USER", int(eLogicFamily::user)}};

// Which source's level a header without a source means; the row selects.
enum eLevelOf : std::int16_t { ofEdge, ofPulse };
eChanId usualSource(const RemoteCall& call) {
    return call.suffix(0) == ofPulse ? glitchSrc : edgeSrc;
}

// The level first, a number or a logic family, and its source; or the source first.
Happening setLevel(RemoteCall& call) {
    const bool isSourceFirst = call.kind(0) == eParamClass::word && call.value(0) < firstFamily;
    const int sourceAt = isSourceFirst ? 0 : 1, levelAt = isSourceFirst ? 1 : 0;
    if (!call.given(levelAt)) return missingParameter;
    eChanId source = usualSource(call);
    if (call.given(sourceAt)) {
        if (call.kind(sourceAt) == eParamClass::number) return numberNotAllowed;
        if (call.value(sourceAt) >= firstFamily) return parameterError;
        source = eChanId{call.value(sourceAt)};
    }
    if (call.kind(levelAt) == eParamClass::number)
        return SetSourceThreshold(source, {.level = call.parameter(levelAt)});
    if (call.value(levelAt) < firstFamily) return parameterError;
    return SetSourceThreshold(source, {.family = eLogicFamily{call.value(levelAt) - firstFamily}});
}
Happening level(RemoteCall& call) {
    ResolveCtrlSys();
    return AnswerSourceThreshold(call, call.given(0) ? eChanId{call.value(0)} : usualSource(call));
}

// The row selects the upper or the lower one.
Happening setOneOfTwoLevels(RemoteCall& call) {
    return SetSourceThreshold(eChanId{call.value(1)}, {.level = call.parameter(0)}, eLevelKind(call.suffix(0)));
}
Happening oneOfTwoLevels(RemoteCall& call) {
    ResolveCtrlSys();
    return AnswerSourceThreshold(call, eChanId{call.value(0)}, eLevelKind(call.suffix(0)));
}

Happening setThreshold(RemoteCall& call) {
    const eLogicFamily family{call.value(1)};
    if (family == eLogicFamily::user && !call.given(2)) return missingParameter;
    return SetSourceThreshold(eChanId{call.value(0)}, {family, call.parameter(2)});
}
Happening threshold(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(LogicFamilyOf(eChanId{call.value(0)}));
    return AnswerSourceThreshold(call, eChanId{call.value(0)});
}

// --- Conditions with two values

Happening setPulseRange(RemoteCall& call) {
    const auto [shorter, longer] = std::minmax({call.number(0), call.number(1)});
    const Happening result = SetSetting(glitchRangeMaxWidth, givenNumber(longer));
    return result == success ? SetSetting(glitchRangeMinWidth, givenNumber(shorter)) : result;
}
Happening pulseRange(RemoteCall& call) {
    ResolveCtrlSys();
    AnswerSetting(call, glitchRangeMaxWidth);
    return AnswerSetting(call, glitchRangeMinWidth);
}

struct tSequenceEdge {
    cEnumCtrl<eChanId>& source;
    cEnumCtrl<eSlope>& slope;
};
tSequenceEdge sequenceEdgeOf(const RemoteCall& call) {
    return call.suffix(0) == 2 ? tSequenceEdge{seqE2Src, seqE2Slope} : tSequenceEdge{seqE1Src, seqE1Slope};
}
Happening setSequenceEdge(RemoteCall& call) {
    const tSequenceEdge edge = sequenceEdgeOf(call);
    const Happening result = SetSetting(edge.source, call.parameter(0));
    return result == success ? SetSetting(edge.slope, call.parameter(1)) : result;
}
Happening sequenceEdge(RemoteCall& call) {
    ResolveCtrlSys();
    const tSequenceEdge edge = sequenceEdgeOf(call);
    AnswerSetting(call, edge.source);
    return AnswerSetting(call, edge.slope);
}

Happening setStandard(RemoteCall& call) {
    return SetVideoStandard(call.parameter(0));
}

// What ":TRIGger?" answers of each type.
// clang-format off
const cTriggerQueries setupQueries({
    {eTrigMode::edge, {"NREJ?;HFR?;HOLD?;:TRIG:EDGE:SOUR?;LEV?;SLOP?;REJ?;COUP?;"}},
    {eTrigMode::pulseWidth, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;:TRIG:GLIT:SOUR?;LEV?;QUAL?;GRE?;LESS?;RANG?;POL?;"}},
    {eTrigMode::pattern, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;PATT?;:TRIG:PATT?;PATT:FORM?;QUAL?;GRE?;LESS?;RANG?;"}},
    {eTrigMode::tv, {"COUP?;HOLD?;", ":TRIGger:TV"}},
    {eTrigMode::nthEdge, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;", ":TRIGger:EBURst"}},
    {eTrigMode::edgeTransition, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;", ":TRIGger:TRANsition"}},
    {eTrigMode::runt, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;", ":TRIGger:RUNT"}},
    {eTrigMode::setupHold, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;", ":TRIGger:SHOLd"}},
    {eTrigMode::sequence,
     {"COUP?;NREJ?;HFR?;REJ?;HOLD?;:TRIG:SEQ:PATT1?;PATT2?;EDGE1?;EDGE2?;COUN?;TIM?;FIND?;TRIG?;RES?;"}},
    {eTrigMode::usb, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;", ":TRIGger:USB"}},
    {eTrigMode::serial1, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;"}},
    {eTrigMode::serial2, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;"}},
    {eTrigMode::serial3, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;"}},
    {eTrigMode::serial4, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;"}},
    {eTrigMode::anyEdge, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;OR?;"}},
    {eTrigMode::edgeThenEdge, {"COUP?;NREJ?;HFR?;REJ?;HOLD?;", ":TRIGger:DELay"}},
});
// clang-format on

// --- The rows

// Whatever the trigger can do now: in X-Y and in roll it has no choice.
template <eTrigMode mode>
bool has() {
    return getTrigModes().IsMember(mode);
}

constexpr CommandForm ofSequence(const CommandForm& form) {
    return form.when(has<eTrigMode::sequence>);
}
constexpr CommandForm setStage =
    ofSequence(set(setSequenceStage, words(sequenceEventWords), words(sequenceQualifierWords).optional(),
                   words(sequenceEventWords).optional()));
constexpr CommandForm stage =
    ofSequence(get(sequenceStage, words(sequenceEventWords), words(sequenceQualifierWords), words(sequenceEventWords)));

constexpr CommandForm setPattern =
    set(setTriggerPattern, String, words(patternEdgeWords).optional(), words(patternSlopeWords).optional());
constexpr CommandForm pattern = get(triggerPattern, Parameter{}, words(patternEdgeWords), words(patternSlopeWords));

constexpr Parameter levelOrSource = RealLevel | words(levelWords);
constexpr CommandForm setALevel = set(setLevel, levelOrSource, levelOrSource.optional());
constexpr CommandForm aLevel = get(level).takes(words(levelSourceWords).optional());
constexpr CommandForm setLevelOfTwo = set(setOneOfTwoLevels, RealLevel, words(levelSourceWords));
constexpr CommandForm levelOfTwo = get(oneOfTwoLevels).takes(words(levelSourceWords));
constexpr std::int16_t upper = std::int16_t(eLevelKind::upper), lower = std::int16_t(eLevelKind::lower);

constexpr CommandRow triggerRows[] = {
    {":TRIGger", get(triggerSetup)},
    {":TRIGger:DELay:ARM:SLOPe", control(delayArmSlope)},
    {":TRIGger:DELay:ARM:SOURce", control(delayArmSrc)},
    {":TRIGger:DELay:TDELay:TIME", control(delayTime)},
    {":TRIGger:DELay:TRIGger:COUNt", control(delayEvents)},
    {":TRIGger:DELay:TRIGger:SLOPe", control(delayTrigSlope)},
    {":TRIGger:DELay:TRIGger:SOURce", control(delayTrigSrc)},
    {":TRIGger:EBURst:COUNt", control(nthEdgeEdgeNum).when(has<eTrigMode::nthEdge>)},
    {":TRIGger:EBURst:IDLE", control(nthEdgeIdleTime).when(has<eTrigMode::nthEdge>)},
    {":TRIGger:EBURst:SLOPe", control(nthEdgeSlope).when(has<eTrigMode::nthEdge>)},
    {":TRIGger:EBURst:SOURce", control(nthEdgeSrc)},
    {":TRIGger[:EDGE]:COUPling", control(trigCoup)},
    {":TRIGger[:EDGE]:LEVel", setALevel, aLevel},
    {":TRIGger[:EDGE]:RANDom", control(edgeRandomMode)},
    {":TRIGger[:EDGE]:REJect", set(setReject, words(rejectWords)), get(reject, words(rejectWords))},
    {":TRIGger[:EDGE]:SLOPe", control(edgeSlope)},
    {":TRIGger[:EDGE]:SOURce", control(edgeSrc)},
    {":TRIGger:FORCe", control(trigForceTrigger), none},
    {":TRIGger:FREQuency", get(triggerFrequency)},
    {":TRIGger:GLITch:GREaterthan", control(glitchMinWidth)},
    {":TRIGger:GLITch:LESSthan", control(glitchMaxWidth)},
    {":TRIGger:GLITch:LEVel", setALevel.selects(ofPulse), aLevel.selects(ofPulse)},
    {":TRIGger:GLITch:POLarity", control(glitchPolarity)},
    {":TRIGger:GLITch:QUALifier", control(glitchMode)},
    {":TRIGger:GLITch:RANGe", set(setPulseRange, Real.in(seconds), Real.in(seconds)), get(pulseRange)},
    {":TRIGger:GLITch:SOURce", control(glitchSrc)},
    {":TRIGger:HFReject", control(trigHfRej)},
    {":TRIGger:HOLDoff", set(setHoldoff, Real.in(seconds).orLimit()), control(trigHoldoff)},
    {":TRIGger:LEVel", setALevel, aLevel},
    {":TRIGger:LEVel:ASETup", control(trigLevelAutoset), none},
    {":TRIGger:LEVel:HIGH", setLevelOfTwo.selects(upper), levelOfTwo.selects(upper)},
    {":TRIGger:LEVel:LOW", setLevelOfTwo.selects(lower), levelOfTwo.selects(lower)},
    {":TRIGger:MODE", set(setMode, AnyWord), get(mode)},
    {":TRIGger:NREJect", control(trigNRej)},
    {":TRIGger:OR", set(setAnyEdgePattern, String), get(anyEdgePattern)},
    {":TRIGger:PATTern", setPattern, pattern},
    {":TRIGger:PATTern:FORMat", set(setTriggerPatternFormat, words(patternFormatWords)),
     get(triggerPatternFormat, words(patternFormatWords))},
    {":TRIGger:PATTern:GREaterthan", control(glitchMinWidth)},
    {":TRIGger:PATTern:LESSthan", control(glitchMaxWidth)},
    {":TRIGger:PATTern:QUALifier", control(patnQual)},
    {":TRIGger:PATTern:RANGe", set(setPulseRange, Real.in(seconds), Real.in(seconds)), get(pulseRange)},
    {":TRIGger:RUNT:POLarity", control(runtPolarity).when(has<eTrigMode::runt>)},
    {":TRIGger:RUNT:QUALifier", control(runtQual).when(has<eTrigMode::runt>)},
    {":TRIGger:RUNT:SOURce", control(runtSrc).when(has<eTrigMode::runt>)},
    {":TRIGger:RUNT:TIME", control(runtQualTime).when(has<eTrigMode::runt>)},
    {":TRIGger:SEQuence:COUNt", control(seqEventCount).when(has<eTrigMode::sequence>)},
    {":TRIGger:SEQuence:EDGE<n>", ofSequence(set(setSequenceEdge, AnyWord, AnyWord)), ofSequence(get(sequenceEdge))},
    {":TRIGger:SEQuence:FIND", setStage.selects(findStage), stage.selects(findStage)},
    {":TRIGger:SEQuence:PATTern<n>", ofSequence(set(setSequencePattern, String)), ofSequence(get(sequencePattern))},
    {":TRIGger:SEQuence:RESet", setStage.selects(resetStage), stage.selects(resetStage)},
    {":TRIGger:SEQuence:TIMer", control(seqTimeout).when(has<eTrigMode::sequence>)},
    {":TRIGger:SEQuence:TRIGger", setStage.selects(triggerStage), stage.selects(triggerStage)},
    {":TRIGger:SETup", get(triggerSetup)},
    {":TRIGger:SHOLd:SLOPe", control(setupHoldClkSlope)},
    {":TRIGger:SHOLd:SOURce:CLOCk", control(setupHoldClkSrc)},
    {":TRIGger:SHOLd:SOURce:DATA", control(setupHoldDataSrc)},
    {":TRIGger:SHOLd:TIME:HOLD", control(setupHoldHoldTime)},
    {":TRIGger:SHOLd:TIME:SETup", control(setupHoldSetupTime)},
    {":TRIGger:SWEep", control(trigSweepMode)},
    {":TRIGger:THReshold", set(setThreshold, words(levelSourceWords), words(familyWords), RealLevel.optional()),
     get(threshold, words(familyWords)).takes(words(levelSourceWords))},
    {":TRIGger:TRANsition:QUALifier", control(edgeTransQual)},
    {":TRIGger:TRANsition:SLOPe", control(edgeTransSlope)},
    {":TRIGger:TRANsition:SOURce", control(edgeTransSrc)},
    {":TRIGger:TRANsition:TIME", control(edgeTransQualTime)},
    {":TRIGger:TV:STANdard", set(setStandard, AnyWord), control(tvStd)},
    {":TRIGger:TV:MODE|TVMode", control(tvMode)},
    {":TRIGger:TV:LINe", control(tvLine)},
    {":TRIGger:TV:POLarity", control(tvPolarity)},
    {":TRIGger:TV:RAW", control(tvRawMode)},
    {":TRIGger:TV:SOURce", control(tvSrc)},
    {":TRIGger:TV:UDTV:ENUMber", control(tvGenEdge)},
    {":TRIGger:TV:UDTV:HSYNc", control(tvHorzSyncEnable)},
    {":TRIGger:TV:UDTV:HTIMe", control(tvHorzSync)},
    {":TRIGger:TV:UDTV:PGTHan", control(tvGenTime)},
    {":TRIGger:USB:SOURce:DMINus", control(usbDnSrc).when(has<eTrigMode::usb>)},
    {":TRIGger:USB:SOURce:DPLus", control(usbDpSrc).when(has<eTrigMode::usb>)},
    {":TRIGger:USB:SPEed", control(usbBitRate).when(has<eTrigMode::usb>)},
    {":TRIGger:USB:TRIGger", control(usbTrig).when(has<eTrigMode::usb>)},
};

}  // namespace

Happening triggerSetup(RemoteCall& call) {
    constexpr std::string_view level = "LEV?;";
    const tTriggerQueries* const ofType = cTriggerQueries::Find(trigMode);
    std::string queries = std::string(":TRIG:MODE?;SWE?;") + (ofType ? ofType->queries : "");
    const std::size_t at = queries.find(level);
    const eChanId source = trigMode == eTrigMode::pulseWidth ? glitchSrc : edgeSrc;
    if (at != queries.npos && !HasThreshold(source)) queries.erase(at, level.size());
    if (ofType && ofType->ownRows) queries += QueriesBelow(ofType->ownRows, triggerRows);
    return call.answerSettings(queries);
}

constinit const cCommandTree::Table triggerCommands = triggerRows;

Happening setHoldoff(RemoteCall& call) {
    const Happening result = SetSetting(trigHoldoff, call.parameter(0));
    ResolveCtrlSys();
    trigHoldoffForce.Set();
    return result;
}

// The panel counts the holdoff in fields, and keeps their number. A program has given it in seconds.
Happening SetVideoStandard(const tScpiParam& standard) {
    ResolveCtrlSys();
    const double holdoff = trigHoldoff;
    const Happening result = SetSetting(tvStd, standard);
    ResolveCtrlSys();
    trigHoldoff.Set(holdoff, quiet);
    return result;
}

Happening triggerFrequency(RemoteCall& call) {
    ResolveAndApply();
    const Os::cLetOthersAct others;
    for (const double gateSeconds : {0.1, 0.8})  // the second one for few triggers
        if (const double hertz = CounterDriver().MeasureInternal(gateSeconds)) return call.answer(hertz), success;
    call.answer("9.9E+37");
    return success;
}

}  // namespace orvista
