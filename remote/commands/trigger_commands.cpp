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
#include "settings/trigger/trigger_sources.h"
#include "settings/trigger/trigger_types.h"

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
constexpr int numberOf(eLogicFamily family) {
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
    {"TTL", numberOf(eLogicFamily::ttl)}, {"CMOS", numberOf(eLogicFamily::cmos)}, {"ECL", numberOf(eLogicFamily::ecl)},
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
    {eTrigMode::edge, {"NREJ?;HFR?;HOLD?;:TRIG:EDGE:SOUR?;LEV?;SLOP?;REJ?;COUP?;RAND?;"}},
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
    {":TRIGger:DELay:ARM:SLOPe", control(delayArmSlope), "The edge that comes first."},
    {":TRIGger:DELay:ARM:SOURce", control(delayArmSrc), "The signal whose edge comes first."},
    {":TRIGger:DELay:TRIGger:COUNt", control(delayEvents), "The so many-th edge triggers, 1 to 65535."},
    {":TRIGger:DELay:TRIGger:SLOPe", control(delayTrigSlope), "The edge that triggers."},
    {":TRIGger:DELay:TRIGger:SOURce", control(delayTrigSrc), "The signal whose edge triggers."},
    // Its limits follow the sources, so it comes after them when a setup is brought back.
    {":TRIGger:DELay:TDELay:TIME", control(delayTime),
     "So long after the first edge the other signal's edges begin to count."},
    {":TRIGger:EBURst:COUNt", control(nthEdgeEdgeNum).when(has<eTrigMode::nthEdge>),
     "The so many-th edge after the pause triggers, 1 to 65535."},
    {":TRIGger:EBURst:IDLE", control(nthEdgeIdleTime).when(has<eTrigMode::nthEdge>)},
    {":TRIGger:EBURst:SLOPe", control(nthEdgeSlope).when(has<eTrigMode::nthEdge>), "Which edges are counted."},
    {":TRIGger:EBURst:SOURce", control(nthEdgeSrc), "The signal with the bursts."},
    {":TRIGger[:EDGE]:COUPling", control(trigCoup),
     "AC and LFReject keep the constant part or slow parts of the signal from the trigger. TV belongs to video."},
    {":TRIGger[:EDGE]:LEVel", setALevel, aLevel, "The same as `:TRIGger:LEVel`."},
    {":TRIGger[:EDGE]:RANDom", control(edgeRandomMode), "Takes edges at random, not each first one."},
    {":TRIGger[:EDGE]:REJect", set(setReject, words(rejectWords)), get(reject, words(rejectWords)),
     "What of the signal the trigger doesn't see. LFReject is a coupling: OFF and HFReject leave it for DC."},
    {":TRIGger[:EDGE]:SLOPe", control(edgeSlope),
     "Which edges trigger. ALTernate: a rising and a falling one in turns."},
    {":TRIGger[:EDGE]:SOURce", control(edgeSrc), "The signal that triggers."},
    {":TRIGger:FORCe", control(trigForceTrigger), none, "Captures now, without waiting for the trigger."},
    {":TRIGger:FREQuency", get(triggerFrequency),
     "How often the trigger source triggers, from 3 Hz. Fewer triggers are none: 9.9E+37."},
    {":TRIGger:GLITch:GREaterthan", control(glitchMinWidth), "For GREaterthan: how wide the pulse is at least."},
    {":TRIGger:GLITch:LESSthan", control(glitchMaxWidth), "For LESSthan: how wide the pulse is at most."},
    {":TRIGger:GLITch:LEVel", setALevel.selects(ofPulse), aLevel.selects(ofPulse), "The same as `:TRIGger:LEVel`."},
    {":TRIGger:GLITch:POLarity", control(glitchPolarity), "Whether the pulse is high or low."},
    {":TRIGger:GLITch:QUALifier", control(glitchMode),
     "Whether pulses trigger that are narrower than a time, wider, or between two."},
    {":TRIGger:GLITch:RANGe", set(setPulseRange, Real.in(seconds), Real.in(seconds)), get(pulseRange),
     "The longest and the shortest width for RANGe."},
    {":TRIGger:GLITch:SOURce", control(glitchSrc), "The signal with the pulses."},
    {":TRIGger:HFReject", control(trigHfRej)},
    {":TRIGger:HOLDoff", set(setHoldoff, Real.in(seconds).orLimit()), control(trigHoldoff)},
    {":TRIGger:LEVel", setALevel, aLevel,
     "The level of the trigger's source, or of the one that is named: `:TRIGger:LEVel 1.2,CHANnel2`."},
    {":TRIGger:LEVel:ASETup", control(trigLevelAutoset), none, "Sets the level to the middle of each signal."},
    {":TRIGger:LEVel:HIGH", setLevelOfTwo.selects(upper), levelOfTwo.selects(upper),
     "The upper level of a source, for runts and edges that are too slow or too fast."},
    {":TRIGger:LEVel:LOW", setLevelOfTwo.selects(lower), levelOfTwo.selects(lower),
     "The lower level of a source, for runts and edges that are too slow or too fast."},
    {":TRIGger:MODE", set(setMode, AnyWord).sets(trigMode), get(mode),
     "SBUS1 triggers by what `:SBUS1:...:TRIGger` says."},
    {":TRIGger:NREJect", control(trigNRej)},
    {":TRIGger:OR", set(setAnyEdgePattern, String), get(anyEdgePattern),
     "A character for each input, from channel 1 on and then from the highest digital one down: R, F, E (either edge) "
     "or X. `\"RXXXXXXXXXXXXXXXXXXF\"`: channel 1 rises or D0 falls, on a model with 4 and 16. A shorter text is for "
     "the last ones, a longer one is refused."},
    {":TRIGger:PATTern", setPattern, pattern,
     "The levels that trigger together: 0, 1 or X for each input, in the order of `:TRIGger:OR`, or hexadecimal digits "
     "(`\"0xC0000\"`: channels 1 and 2 of 4, before 16 digital inputs); and a source whose edge triggers then."},
    {":TRIGger:PATTern:FORMat", set(setTriggerPatternFormat, words(patternFormatWords)),
     get(triggerPatternFormat, words(patternFormatWords)),
     "What `:TRIGger:PATTern` takes and answers: hexadecimal digits, or states. Where a digit would mix X with others, "
     "the answer has states all the same."},
    {":TRIGger:PATTern:GREaterthan", control(glitchMinWidth),
     "For GREaterthan and TIMeout: how long the pattern lasts at least."},
    {":TRIGger:PATTern:LESSthan", control(glitchMaxWidth), "For LESSthan: how long the pattern lasts at most."},
    {":TRIGger:PATTern:QUALifier", control(patnQual),
     "ENTered: triggers as soon as the pattern is there. TIMeout: when it has lasted for a time. Others: when it ends, "
     "and has lasted as long as you say."},
    {":TRIGger:PATTern:RANGe", set(setPulseRange, Real.in(seconds), Real.in(seconds)), get(pulseRange),
     "The longest and the shortest time for INRange and OUTRange."},
    {":TRIGger:RUNT:POLarity", control(runtPolarity).when(has<eTrigMode::runt>), "Whether the runt is high or low."},
    {":TRIGger:RUNT:QUALifier", control(runtQual).when(has<eTrigMode::runt>),
     "Whether its width matters: narrower or wider than `TIME`."},
    {":TRIGger:RUNT:SOURce", control(runtSrc).when(has<eTrigMode::runt>),
     "The signal with the runts. `:TRIGger:LEVel:HIGH` and `LOW` are its two levels."},
    {":TRIGger:RUNT:TIME", control(runtQualTime).when(has<eTrigMode::runt>), "The width for the qualifier."},
    {":TRIGger:SEQuence:COUNt", control(seqEventCount).when(has<eTrigMode::sequence>),
     "How many times EDGE2 has to come, where a stage counts it."},
    {":TRIGger:SEQuence:EDGE<n>", ofSequence(set(setSequenceEdge, AnyWord, AnyWord)), ofSequence(get(sequenceEdge)),
     "Source and slope: `CHANnel1,POSitive`."},
    {":TRIGger:SEQuence:FIND", setStage.selects(findStage).sets(seqFind), stage.selects(findStage),
     "What has to come first."},
    {":TRIGger:SEQuence:PATTern<n>", ofSequence(set(setSequencePattern, String)), ofSequence(get(sequencePattern)),
     "0, 1 or X for each input, from the highest channel and digital input down."},
    {":TRIGger:SEQuence:RESet", setStage.selects(resetStage).sets(seqReset), stage.selects(resetStage),
     "What makes the search begin anew."},
    {":TRIGger:SEQuence:TIMer", control(seqTimeout).when(has<eTrigMode::sequence>),
     "The time, where a stage waits for it."},
    {":TRIGger:SEQuence:TRIGger", setStage.selects(triggerStage).sets(seqTrigger), stage.selects(triggerStage),
     "What triggers after `FIND` has come."},
    {":TRIGger:SETup", get(triggerSetup)},
    {":TRIGger:SHOLd:SLOPe", control(setupHoldClkSlope), "The edge of the clock at which the data is taken over."},
    {":TRIGger:SHOLd:SOURce:CLOCk", control(setupHoldClkSrc), "The clock's channel."},
    {":TRIGger:SHOLd:SOURce:DATA", control(setupHoldDataSrc), "The data's channel, or a bus of digital channels."},
    {":TRIGger:SHOLd:TIME:HOLD", control(setupHoldHoldTime),
     "So long after the clock's edge the data should stay. Triggers when it changes sooner."},
    {":TRIGger:SHOLd:TIME:SETup", control(setupHoldSetupTime),
     "So long before the clock's edge the data should be there. Triggers when it changes later."},
    {":TRIGger:SWEep", control(trigSweepMode), "AUTO captures also when no trigger comes, NORMal only with one."},
    {":TRIGger:THReshold", set(setThreshold, words(levelSourceWords), words(familyWords), RealLevel.optional()),
     get(threshold, words(familyWords)).takes(words(levelSourceWords)), "The logic family or the level of a source."},
    {":TRIGger:TRANsition:QUALifier", control(edgeTransQual),
     "Whether edges trigger that are faster or slower than `TIME`."},
    {":TRIGger:TRANsition:SLOPe", control(edgeTransSlope), "Whether the edge rises or falls."},
    {":TRIGger:TRANsition:SOURce", control(edgeTransSrc),
     "The signal with the edges. `:TRIGger:LEVel:HIGH` and `LOW` are where an edge begins and ends."},
    {":TRIGger:TRANsition:TIME", control(edgeTransQualTime), "How long the edge takes between the two levels."},
    {":TRIGger:TV:STANdard", set(setStandard, AnyWord).sets(tvStd), control(tvStd),
     "The video standard. GENeric is described by `UDTV`."},
    {":TRIGger:TV:MODE|TVMode", control(tvMode),
     "The field or line that triggers. LINE, LINefield1, LINefield2 and LINEALT take the number of `LINe`."},
    {":TRIGger:TV:LINe", control(tvLine), "The line's number."},
    {":TRIGger:TV:POLarity", control(tvPolarity),
     "Whether the synchronisation pulses are low (NEGative, as usual) or high."},
    {":TRIGger:TV:RAW", control(tvRawMode),
     "For service: the trigger sees the signal itself, not its synchronisation."},
    {":TRIGger:TV:SOURce", control(tvSrc), "The channel with the video signal."},
    {":TRIGger:TV:UDTV:ENUMber", control(tvGenEdge), "For GENeric: which edge after the long pulse triggers."},
    {":TRIGger:TV:UDTV:HSYNc", control(tvHorzSyncEnable),
     "For GENeric: whether only edges of horizontal synchronisation count."},
    {":TRIGger:TV:UDTV:HTIMe", control(tvHorzSync), "For GENeric: how wide these pulses are."},
    {":TRIGger:TV:UDTV:PGTHan", control(tvGenTime),
     "For GENeric: how long the vertical synchronisation pulse is at least."},
    {":TRIGger:USB:SOURce:DMINus", control(usbDnSrc).when(has<eTrigMode::usb>), "The channel of D-."},
    {":TRIGger:USB:SOURce:DPLus", control(usbDpSrc).when(has<eTrigMode::usb>), "The channel of D+."},
    {":TRIGger:USB:SPEed", control(usbBitRate).when(has<eTrigMode::usb>), "1.5 Mb/s or 12 Mb/s."},
    {":TRIGger:USB:TRIGger", control(usbTrig).when(has<eTrigMode::usb>),
     "Start or end of a packet, the end of a reset (RC), suspend, or its end."},
};

// Where its sources are compared. The channels of a pod share their level.
std::string LevelQueries() {
    std::string queries;
    cSourceSet known;
    for (const eChanId source : SignalSources().trigger.Get()) {
        if (known.IsMember(source) || !HasThreshold(source)) continue;
        known |= kPod1Bits.IsMember(source) ? kPod1Bits : kPod2Bits.IsMember(source) ? kPod2Bits : cSourceSet{source};
        const std::string name = shortForm(KeywordOf(*FindEntry(edgeSrc.Table(), Number(source))));
        for (const char* level : HasTwoTriggerLevels(source) ? std::vector{"LEV:HIGH", "LEV:LOW"} : std::vector{"LEV"})
            queries += std::string(":TRIG:") + level + "? " + name + ";";
    }
    return queries;
}

}  // namespace

Happening triggerSetup(RemoteCall& call) {
    ResolveCtrlSys();
    constexpr std::string_view level = "LEV?;";
    const tTriggerQueries* const ofType = cTriggerQueries::Find(trigMode);
    std::string queries = std::string(":TRIG:MODE?;SWE?;") + (ofType ? ofType->queries : "");
    const std::size_t at = queries.find(level);
    const eChanId source = trigMode == eTrigMode::pulseWidth ? glitchSrc : edgeSrc;
    if (at != queries.npos && !HasThreshold(source)) queries.erase(at, level.size());
    if (ofType && ofType->ownRows) queries += QueriesBelow(ofType->ownRows, triggerRows);
    if (TriggeringBus() >= 0) queries += SerialBusQueries(TriggeringBus());
    if (queries.find(level) == queries.npos) queries += LevelQueries();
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
