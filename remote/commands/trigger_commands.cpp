/*
 * Sets and answers what makes the instrument trigger, and builds the long answer that describes
 * the trigger as a whole. Many headers go straight to a setting; handlers stand where one command
 * touches two settings, where parameters may come in either order, or where remote words and
 * settings don't match. Levels go to the shared threshold functions, with the source taken from
 * the command or from what its row means. Where one setting acts on another, ResolveCtrlSys runs
 * between the two, so the order of those steps matters. TriggerSetup puts a list of queries
 * together by trigger type and has the call answer them.
 */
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
Happening SetMode(RemoteCall& call) {
    // AUTO goes to the sweep, and the trigger type stays as it is.
    if (MatchesKeyword(call.Text(0), "AUTO")) {
        trigSweepMode.Set(eTrigSweepMode::automatic);
        return success;
    }
    // EDGE alone is special in X-Y; other words go on to the setting. The comma drops what Request
    // returns, so the program gets success in any case.
    if (trigMode == eTrigMode::xy && MatchesKeyword(call.Text(0), "EDGE"))
        return trigMode.Request(eTrigMode::edge), success;
    return SetSetting(trigMode, call.Parameter(0));
}
Happening Mode(RemoteCall& call) {
    // The X-Y type is answered as EDGE, the word that SetMode accepts in that state, so the answer
    // can be sent back.
    if (trigMode != eTrigMode::xy) return AnswerSetting(call, trigMode);
    call.Answer("EDGE");
    return success;
}

// Programs see one choice of three where the instrument has a coupling and a separate rejection of
// high frequencies; SetReject and Reject translate.
enum eReject { nothing, lowFrequencies, highFrequencies };
constexpr Word rejectWords[] = {{"OFF", nothing}, {"LFReject", lowFrequencies}, {"HFReject", highFrequencies}};

Happening SetReject(RemoteCall& call) {
    // From LFReject to HFReject, the coupling becomes DC, the settings are resolved, and then the
    // rejection goes on. From AC to HFReject the coupling stays AC, since just the LFReject
    // coupling has to be undone.
    const int reject = call.Value(0);
    if (reject == lowFrequencies) {
        trigCoup.Set(eCoupling::lfReject);
    } else if (trigCoup == eCoupling::lfReject) {
        trigCoup.Set(eCoupling::dc);
    }
    ResolveCtrlSys();  // the coupling decides whether high frequencies can be rejected
    // Set for each of the three words, so LFReject and OFF also end an earlier HFReject.
    trigHfRej.Set(reject == highFrequencies ? eBwLimit::on : eBwLimit::off);
    return success;
}
Happening Reject(RemoteCall& call) {
    // The coupling is looked at first: LFReject is answered even if high frequencies were rejected
    // too.
    call.Answer(trigCoup == eCoupling::lfReject ? lowFrequencies
                : trigHfRej == eBwLimit::on     ? highFrequencies
                                                : nothing);
    return success;
}

// --- Levels

constexpr int firstFamily = 100;
// Sources and families share one table of words, so families are moved to 100 and above, out of
// reach of the source numbers, of which the highest in levelSourceWords is 24. A family with the
// number 1 becomes 101.
constexpr int NumberOf(eLogicFamily family) {
    return firstFamily + int(family);
}

// A pod stands for its first channel: they share their threshold.
// clang-format off
constexpr auto levelSourceWords = Join(analogWords, externalWord, std::to_array<Word>({
    {"LINE", 6}, {"WGEN", 7},
}), digitalWords, std::to_array<Word>({
    {"POD1", 9}, {"LCHAN0_7", 9}, {"POD2", 17}, {"LCHAN8_15", 17},
}));
// USER is left out because a user's level is given as a number here; familyWords has it for
// :TRIGger:THReshold.
constexpr auto levelWords = Join(levelSourceWords, std::to_array<Word>({
    {"TTL", NumberOf(eLogicFamily::ttl)}, {"CMOS", NumberOf(eLogicFamily::cmos)}, {"ECL", NumberOf(eLogicFamily::ecl)},
}));
// clang-format on
constexpr Word familyWords[] = {{"TTL", int(eLogicFamily::ttl)},
                                {"CMOS", int(eLogicFamily::cmos)},
                                {"ECL", int(eLogicFamily::ecl)},
                                {"USER", int(eLogicFamily::user)}};

// Which source's level a header without a source means; the row selects.
enum eLevelOf : std::int16_t { ofEdge, ofPulse };
// The pulse's source if the row selects ofPulse, else the edge's, whatever the trigger type is at
// the moment.
eChanId UsualSource(const RemoteCall& call) {
    return call.Suffix(0) == ofPulse ? glitchSrc : edgeSrc;
}

// The level first, a number or a logic family, and its source; or the source first.
Happening SetLevel(RemoteCall& call) {
    // Just a word below 100 in first place is a source. With 1.2,CHANnel2 the level is at 0 and
    // the source at 1; with CHANnel2,TTL it is the other way round; TTL alone is a level at 0 and
    // leaves the source to the row.
    const bool isSourceFirst = call.Kind(0) == eParamClass::word && call.Value(0) < firstFamily;
    const int sourceAt = isSourceFirst ? 0 : 1, levelAt = isSourceFirst ? 1 : 0;
    // CHANnel2 alone counts as source first, so its level at 1 is what is missing.
    if (!call.Given(levelAt)) return missingParameter;
    eChanId source = UsualSource(call);
    if (call.Given(sourceAt)) {
        // Two numbers, as 1.2,3.4, end here, and two families, as TTL,CMOS, at the next check. Two
        // sources, as CHANnel1,CHANnel2, pass both and are refused below, where the second one
        // stands in the level's place.
        if (call.Kind(sourceAt) == eParamClass::number) return numberNotAllowed;
        if (call.Value(sourceAt) >= firstFamily) return parameterError;
        source = eChanId{call.Value(sourceAt)};
    }
    if (call.Kind(levelAt) == eParamClass::number)
        return SetSourceThreshold(source, {.level = call.Parameter(levelAt)});
    if (call.Value(levelAt) < firstFamily) return parameterError;
    // Takes the 100 off again. The level stays empty, as the family brings its own voltage.
    return SetSourceThreshold(source, {.family = eLogicFamily{call.Value(levelAt) - firstFamily}});
}
Happening Level(RemoteCall& call) {
    // The word's number is the source, so POD2 and DIGital8 both ask for 17.
    return AnswerSourceThreshold(call, call.Given(0) ? eChanId{call.Value(0)} : UsualSource(call));
}

// The row selects the upper or the lower one.
Happening SetOneOfTwoLevels(RemoteCall& call) {
    // The level comes first here and both parameters are required, so their order needn't be
    // worked out. The row's suffix is the eLevelKind itself.
    return SetSourceThreshold(eChanId{call.Value(1)}, {.level = call.Parameter(0)}, eLevelKind(call.Suffix(0)));
}
Happening OneOfTwoLevels(RemoteCall& call) {
    return AnswerSourceThreshold(call, eChanId{call.Value(0)}, eLevelKind(call.Suffix(0)));
}

Happening SetThreshold(RemoteCall& call) {
    const eLogicFamily family{call.Value(1)};
    // TTL, CMOS and ECL bring their voltage; a user's family without one would have nothing to
    // set.
    if (family == eLogicFamily::user && !call.Given(2)) return missingParameter;
    return SetSourceThreshold(eChanId{call.Value(0)}, {family, call.Parameter(2)});
}
Happening Threshold(RemoteCall& call) {
    // Two answers, the family and then the level. Sources that aren't digital inputs have no
    // family setting and answer USER.
    call.Answer(LogicFamilyOf(eChanId{call.Value(0)}));
    return AnswerSourceThreshold(call, eChanId{call.Value(0)});
}

// --- Conditions with two values

Happening SetPulseRange(RemoteCall& call) {
    // The widths may come in either order: 2 and 5 or 5 and 2 both give shorter 2 and longer 5.
    const auto [shorter, longer] = std::minmax({call.Number(0), call.Number(1)});
    // The longer one goes first, and if it is refused the shorter one isn't tried, so the program
    // hears of the first refusal.
    const Happening result = SetSetting(glitchRangeMaxWidth, GivenNumber(longer));
    return result == success ? SetSetting(glitchRangeMinWidth, GivenNumber(shorter)) : result;
}
Happening PulseRange(RemoteCall& call) {
    // The longer one is answered first. Pulse and pattern rows share these two settings, so a
    // range set for one is also answered for the other.
    AnswerSetting(call, glitchRangeMaxWidth);
    return AnswerSetting(call, glitchRangeMinWidth);
}

struct tSequenceEdge {
    cEnumCtrl<eChanId>& source;
    cEnumCtrl<eSlope>& slope;
};
tSequenceEdge SequenceEdgeOf(const RemoteCall& call) {
    // The number at the end of the header arrives as the suffix: 2 takes the second edge, anything
    // else the first. The struct refers to the settings themselves, so setting and asking share
    // this choice.
    return call.Suffix(0) == 2 ? tSequenceEdge{seqE2Src, seqE2Slope} : tSequenceEdge{seqE1Src, seqE1Slope};
}
Happening SetSequenceEdge(RemoteCall& call) {
    const tSequenceEdge edge = SequenceEdgeOf(call);
    const Happening result = SetSetting(edge.source, call.Parameter(0));
    // The slope is tried after the source was taken; if the source is refused, the slope stays as
    // it was.
    return result == success ? SetSetting(edge.slope, call.Parameter(1)) : result;
}
Happening SequenceEdge(RemoteCall& call) {
    const tSequenceEdge edge = SequenceEdgeOf(call);
    AnswerSetting(call, edge.source);
    return AnswerSetting(call, edge.slope);
}

Happening SetStandard(RemoteCall& call) {
    return SetVideoStandard(call.Parameter(0));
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
bool Has() {
    // The mode is a template argument, so that each instance is a function without parameters, as
    // When takes it. It looks at the modes when it is called, not when the table is built.
    return GetTrigModes().IsMember(mode);
}

constexpr CommandForm OfSequence(const CommandForm& form) {
    return form.When(Has<eTrigMode::sequence>);
}
// FIND, TRIGger and RESet share this form. Each row adds the stage it means by Selects, and the
// setting that it changes by Sets.
constexpr CommandForm setStage =
    OfSequence(Set(SetSequenceStage, OneOf(sequenceEventWords), OneOf(sequenceQualifierWords).Optional(),
                   OneOf(sequenceEventWords).Optional()));
constexpr CommandForm stage =
    OfSequence(Get(SequenceStage, OneOf(sequenceEventWords), OneOf(sequenceQualifierWords), OneOf(sequenceEventWords)));

// The pattern's text is enough; source and slope of the edge may be left out.
constexpr CommandForm setPattern =
    Set(SetTriggerPattern, String, OneOf(patternEdgeWords).Optional(), OneOf(patternSlopeWords).Optional());
// The plain Parameter in front stands for the pattern, which has no table of words; it keeps the
// other two tables at the places of their answers.
constexpr CommandForm pattern = Get(TriggerPattern, Parameter{}, OneOf(patternEdgeWords), OneOf(patternSlopeWords));

// Both places take a level or a source, as their order is free; SetLevel sorts them out and
// refuses pairs that don't fit.
constexpr Parameter levelOrSource = RealLevel | OneOf(levelWords);
constexpr CommandForm setALevel = Set(SetLevel, levelOrSource, levelOrSource.Optional());
// Families are left out of the query's words, since what it names can just be a source.
constexpr CommandForm aLevel = Get(Level).Takes(OneOf(levelSourceWords).Optional());
constexpr CommandForm setLevelOfTwo = Set(SetOneOfTwoLevels, RealLevel, OneOf(levelSourceWords));
constexpr CommandForm levelOfTwo = Get(OneOfTwoLevels).Takes(OneOf(levelSourceWords));
constexpr std::int16_t upper = std::int16_t(eLevelKind::upper), lower = std::int16_t(eLevelKind::lower);

// Forms with When are tied to the trigger types that are there at the moment. TriggerSetup reads
// this table as well, through QueriesBelow, for types that name a header of their own, as
// :TRIGger:RUNT. Rows added or moved under such a header can therefore change that answer and the
// order in which a setup is brought back.
constexpr CommandRow triggerRows[] = {
    {":TRIGger", Get(TriggerSetup)},
    {":TRIGger:DELay:ARM:SLOPe", Control(delayArmSlope), "The edge that comes first."},
    {":TRIGger:DELay:ARM:SOURce", Control(delayArmSrc), "The signal whose edge comes first."},
    {":TRIGger:DELay:TRIGger:COUNt", Control(delayEvents), "The so many-th edge triggers, 1 to 65535."},
    {":TRIGger:DELay:TRIGger:SLOPe", Control(delayTrigSlope), "The edge that triggers."},
    {":TRIGger:DELay:TRIGger:SOURce", Control(delayTrigSrc), "The signal whose edge triggers."},
    // Its limits follow the sources, so it comes after them when a setup is brought back.
    {":TRIGger:DELay:TDELay:TIME", Control(delayTime),
     "So long after the first edge the other signal's edges begin to count."},
    {":TRIGger:EBURst:COUNt", Control(nthEdgeEdgeNum).When(Has<eTrigMode::nthEdge>),
     "The so many-th edge after the pause triggers, 1 to 65535."},
    {":TRIGger:EBURst:IDLE", Control(nthEdgeIdleTime).When(Has<eTrigMode::nthEdge>)},
    {":TRIGger:EBURst:SLOPe", Control(nthEdgeSlope).When(Has<eTrigMode::nthEdge>), "Which edges are counted."},
    {":TRIGger:EBURst:SOURce", Control(nthEdgeSrc), "The signal with the bursts."},
    {":TRIGger[:EDGE]:COUPling", Control(trigCoup),
     "AC and LFReject keep the constant part or slow parts of the signal from the trigger. TV belongs to video."},
    {":TRIGger[:EDGE]:LEVel", setALevel, aLevel, "The same as `:TRIGger:LEVel`."},
    {":TRIGger[:EDGE]:RANDom", Control(edgeRandomMode), "Takes edges at random, not each first one."},
    {":TRIGger[:EDGE]:REJect", Set(SetReject, OneOf(rejectWords)), Get(Reject, OneOf(rejectWords)),
     "What of the signal the trigger doesn't see. LFReject is a coupling: OFF and HFReject leave it for DC."},
    {":TRIGger[:EDGE]:SLOPe", Control(edgeSlope),
     "Which edges trigger. ALTernate: a rising and a falling one in turns."},
    {":TRIGger[:EDGE]:SOURce", Control(edgeSrc), "The signal that triggers."},
    {":TRIGger:FORCe", Control(trigForceTrigger), none, "Captures now, without waiting for the trigger."},
    {":TRIGger:FREQuency", Get(TriggerFrequency),
     "How often the trigger source triggers, from 3 Hz. Fewer triggers are none: 9.9E+37."},
    {":TRIGger:GLITch:GREaterthan", Control(glitchMinWidth), "For GREaterthan: how wide the pulse is at least."},
    {":TRIGger:GLITch:LESSthan", Control(glitchMaxWidth), "For LESSthan: how wide the pulse is at most."},
    {":TRIGger:GLITch:LEVel", setALevel.Selects(ofPulse), aLevel.Selects(ofPulse), "The same as `:TRIGger:LEVel`."},
    {":TRIGger:GLITch:POLarity", Control(glitchPolarity), "Whether the pulse is high or low."},
    {":TRIGger:GLITch:QUALifier", Control(glitchMode),
     "Whether pulses trigger that are narrower than a time, wider, or between two."},
    {":TRIGger:GLITch:RANGe", Set(SetPulseRange, Real.In(seconds), Real.In(seconds)), Get(PulseRange),
     "The longest and the shortest width for RANGe."},
    {":TRIGger:GLITch:SOURce", Control(glitchSrc), "The signal with the pulses."},
    {":TRIGger:HFReject", Control(trigHfRej)},
    {":TRIGger:HOLDoff", Set(SetHoldoff, Real.In(seconds).OrLimit()), Control(trigHoldoff)},
    {":TRIGger:LEVel", setALevel, aLevel,
     "The level of the trigger's source, or of the one that is named: `:TRIGger:LEVel 1.2,CHANnel2`."},
    {":TRIGger:LEVel:ASETup", Control(trigLevelAutoset), none, "Sets the level to the middle of each signal."},
    {":TRIGger:LEVel:HIGH", setLevelOfTwo.Selects(upper), levelOfTwo.Selects(upper),
     "The upper level of a source, for runts and edges that are too slow or too fast."},
    {":TRIGger:LEVel:LOW", setLevelOfTwo.Selects(lower), levelOfTwo.Selects(lower),
     "The lower level of a source, for runts and edges that are too slow or too fast."},
    {":TRIGger:MODE", Set(SetMode, AnyWord).Sets(trigMode), Get(Mode),
     "SBUS1 triggers by what `:SBUS1:...:TRIGger` says."},
    {":TRIGger:NREJect", Control(trigNRej)},
    {":TRIGger:OR", Set(SetAnyEdgePattern, String), Get(AnyEdgePattern),
     "A character for each input, from channel 1 on and then from the highest digital one down: R, F, E (either edge) "
     "or X. `\"RXXXXXXXXXXXXXXXXXXF\"`: channel 1 rises or D0 falls, on a model with 4 and 16. A shorter text is for "
     "the last ones, a longer one is refused."},
    {":TRIGger:PATTern", setPattern, pattern,
     "The levels that trigger together: 0, 1 or X for each input, in the order of `:TRIGger:OR`, or hexadecimal digits "
     "(`\"0xC0000\"`: channels 1 and 2 of 4, before 16 digital inputs); and a source whose edge triggers then."},
    {":TRIGger:PATTern:FORMat", Set(SetTriggerPatternFormat, OneOf(patternFormatWords)),
     Get(TriggerPatternFormat, OneOf(patternFormatWords)),
     "What `:TRIGger:PATTern` takes and answers: hexadecimal digits, or states. Where a digit would mix X with others, "
     "the answer has states all the same."},
    {":TRIGger:PATTern:GREaterthan", Control(glitchMinWidth),
     "For GREaterthan and TIMeout: how long the pattern lasts at least."},
    {":TRIGger:PATTern:LESSthan", Control(glitchMaxWidth), "For LESSthan: how long the pattern lasts at most."},
    {":TRIGger:PATTern:QUALifier", Control(patnQual),
     "ENTered: triggers as soon as the pattern is there. TIMeout: when it has lasted for a time. Others: when it ends, "
     "and has lasted as long as you say."},
    {":TRIGger:PATTern:RANGe", Set(SetPulseRange, Real.In(seconds), Real.In(seconds)), Get(PulseRange),
     "The longest and the shortest time for INRange and OUTRange."},
    {":TRIGger:RUNT:POLarity", Control(runtPolarity).When(Has<eTrigMode::runt>), "Whether the runt is high or low."},
    {":TRIGger:RUNT:QUALifier", Control(runtQual).When(Has<eTrigMode::runt>),
     "Whether its width matters: narrower or wider than `TIME`."},
    {":TRIGger:RUNT:SOURce", Control(runtSrc).When(Has<eTrigMode::runt>),
     "The signal with the runts. `:TRIGger:LEVel:HIGH` and `LOW` are its two levels."},
    {":TRIGger:RUNT:TIME", Control(runtQualTime).When(Has<eTrigMode::runt>), "The width for the qualifier."},
    {":TRIGger:SEQuence:COUNt", Control(seqEventCount).When(Has<eTrigMode::sequence>),
     "How many times EDGE2 has to come, where a stage counts it."},
    {":TRIGger:SEQuence:EDGE<n>", OfSequence(Set(SetSequenceEdge, AnyWord, AnyWord)), OfSequence(Get(SequenceEdge)),
     "Source and slope: `CHANnel1,POSitive`."},
    {":TRIGger:SEQuence:FIND", setStage.Selects(findStage).Sets(seqFind), stage.Selects(findStage),
     "What has to come first."},
    {":TRIGger:SEQuence:PATTern<n>", OfSequence(Set(SetSequencePattern, String)), OfSequence(Get(SequencePattern)),
     "0, 1 or X for each input, from the highest channel and digital input down."},
    {":TRIGger:SEQuence:RESet", setStage.Selects(resetStage).Sets(seqReset), stage.Selects(resetStage),
     "What makes the search begin anew."},
    {":TRIGger:SEQuence:TIMer", Control(seqTimeout).When(Has<eTrigMode::sequence>),
     "The time, where a stage waits for it."},
    {":TRIGger:SEQuence:TRIGger", setStage.Selects(triggerStage).Sets(seqTrigger), stage.Selects(triggerStage),
     "What triggers after `FIND` has come."},
    {":TRIGger:SETup", Get(TriggerSetup)},
    {":TRIGger:SHOLd:SLOPe", Control(setupHoldClkSlope), "The edge of the clock at which the data is taken over."},
    {":TRIGger:SHOLd:SOURce:CLOCk", Control(setupHoldClkSrc), "The clock's channel."},
    {":TRIGger:SHOLd:SOURce:DATA", Control(setupHoldDataSrc), "The data's channel, or a bus of digital channels."},
    {":TRIGger:SHOLd:TIME:HOLD", Control(setupHoldHoldTime),
     "So long after the clock's edge the data should stay. Triggers when it changes sooner."},
    {":TRIGger:SHOLd:TIME:SETup", Control(setupHoldSetupTime),
     "So long before the clock's edge the data should be there. Triggers when it changes later."},
    {":TRIGger:SWEep", Control(trigSweepMode), "AUTO captures also when no trigger comes, NORMal only with one."},
    {":TRIGger:THReshold", Set(SetThreshold, OneOf(levelSourceWords), OneOf(familyWords), RealLevel.Optional()),
     Get(Threshold, OneOf(familyWords)).Takes(OneOf(levelSourceWords)), "The logic family or the level of a source."},
    {":TRIGger:TRANsition:QUALifier", Control(edgeTransQual),
     "Whether edges trigger that are faster or slower than `TIME`."},
    {":TRIGger:TRANsition:SLOPe", Control(edgeTransSlope), "Whether the edge rises or falls."},
    {":TRIGger:TRANsition:SOURce", Control(edgeTransSrc),
     "The signal with the edges. `:TRIGger:LEVel:HIGH` and `LOW` are where an edge begins and ends."},
    {":TRIGger:TRANsition:TIME", Control(edgeTransQualTime), "How long the edge takes between the two levels."},
    {":TRIGger:TV:STANdard", Set(SetStandard, AnyWord).Sets(tvStd), Control(tvStd),
     "The video standard. GENeric is described by `UDTV`."},
    {":TRIGger:TV:MODE|TVMode", Control(tvMode),
     "The field or line that triggers. LINE, LINefield1, LINefield2 and LINEALT take the number of `LINe`."},
    {":TRIGger:TV:LINe", Control(tvLine), "The line's number."},
    {":TRIGger:TV:POLarity", Control(tvPolarity),
     "Whether the synchronisation pulses are low (NEGative, as usual) or high."},
    {":TRIGger:TV:RAW", Control(tvRawMode),
     "For service: the trigger sees the signal itself, not its synchronisation."},
    {":TRIGger:TV:SOURce", Control(tvSrc), "The channel with the video signal."},
    {":TRIGger:TV:UDTV:ENUMber", Control(tvGenEdge), "For GENeric: which edge after the long pulse triggers."},
    {":TRIGger:TV:UDTV:HSYNc", Control(tvHorzSyncEnable),
     "For GENeric: whether only edges of horizontal synchronisation count."},
    {":TRIGger:TV:UDTV:HTIMe", Control(tvHorzSync), "For GENeric: how wide these pulses are."},
    {":TRIGger:TV:UDTV:PGTHan", Control(tvGenTime),
     "For GENeric: how long the vertical synchronisation pulse is at least."},
    {":TRIGger:USB:SOURce:DMINus", Control(usbDnSrc).When(Has<eTrigMode::usb>), "The channel of D-."},
    {":TRIGger:USB:SOURce:DPLus", Control(usbDpSrc).When(Has<eTrigMode::usb>), "The channel of D+."},
    {":TRIGger:USB:SPEed", Control(usbBitRate).When(Has<eTrigMode::usb>), "1.5 Mb/s or 12 Mb/s."},
    {":TRIGger:USB:TRIGger", Control(usbTrig).When(Has<eTrigMode::usb>),
     "Start or end of a packet, the end of a reset (RC), suspend, or its end."},
};

// Where its sources are compared. The channels of a pod share their level.
std::string LevelQueries() {
    std::string queries;
    cSourceSet known;
    for (const eChanId source : SignalSources().trigger.Get()) {
        // Once D3 has been asked for, known holds all of pod 1, and D5 is passed over: its answer
        // would be the same.
        if (known.IsMember(source) || !HasThreshold(source)) continue;
        known |= kPod1Bits.IsMember(source) ? kPod1Bits : kPod2Bits.IsMember(source) ? kPod2Bits : cSourceSet{source};
        // The name is the short form of the word that edgeSrc has for the source. What FindEntry
        // returns is used at once, so each source that gets here must have its entry in that
        // table.
        const std::string name = ShortForm(KeywordOf(*FindEntry(edgeSrc.Table(), Number(source))));
        // For a source named CHAN2 with two levels this adds :TRIG:LEV:HIGH? CHAN2;:TRIG:LEV:LOW?
        // CHAN2; and with a single one :TRIG:LEV? CHAN2; alone. Each query begins at the root, so
        // it can follow any other.
        for (const char* level : HasTwoTriggerLevels(source) ? std::vector{"LEV:HIGH", "LEV:LOW"} : std::vector{"LEV"})
            queries += std::string(":TRIG:") + level + "? " + name + ";";
    }
    return queries;
}

}  // namespace

Happening TriggerSetup(RemoteCall& call) {
    // The answer begins as one line of queries. After a semicolon a header goes on at the level of
    // the one before it, so SWE? after :TRIG:MODE? means :TRIG:SWE?, and LEV? after
    // :TRIG:EDGE:SOUR? is the edge's level. Pieces that are added have to begin with a colon or
    // fit the path before them.
    constexpr std::string_view level = "LEV?;";
    const tTriggerQueries* const ofType = cTriggerQueries::Find(trigMode);
    std::string queries = std::string(":TRIG:MODE?;SWE?;") + (ofType ? ofType->queries : "");
    const std::size_t at = queries.find(level);
    // Two sources are enough, since of the lists above just those for edges and pulse widths
    // contain LEV?;.
    const eChanId source = trigMode == eTrigMode::pulseWidth ? glitchSrc : edgeSrc;
    // Triggering on the line or the generator has no level to ask for, so the query is taken out.
    if (at != queries.npos && !HasThreshold(source)) queries.erase(at, level.size());
    // Types such as TV or runt name a header, and the queries below it are added; edges have their
    // queries written out and name none.
    if (ofType && ofType->ownRows) queries += QueriesBelow(ofType->ownRows, triggerRows);
    if (TriggeringBus() >= 0) queries += SerialBusQueries(TriggeringBus());
    // No level in the list, because the type has none written out or it was just erased: the
    // levels of the trigger's possible sources are added instead.
    if (queries.find(level) == queries.npos) queries += LevelQueries();
    return call.AnswerSettings(queries);
}

constinit const cCommandTree::Table triggerCommands = triggerRows;

Happening SetHoldoff(RemoteCall& call) {
    // Kept aside, because the program should hear how the holdoff itself was taken. Resolving
    // comes before trigHoldoffForce, so that the holdoff is settled by then.
    const Happening result = SetSetting(trigHoldoff, call.Parameter(0));
    ResolveCtrlSys();
    trigHoldoffForce.Set();
    return result;
}

// The panel counts the holdoff in fields, and keeps their number. A program has given it in seconds.
Happening SetVideoStandard(const tScpiParam& standard) {
    // Settles earlier changes first, so that the holdoff read next is the one that is to be kept.
    ResolveCtrlSys();
    const double holdoff = trigHoldoff;
    const Happening result = SetSetting(tvStd, standard);
    // Lets the new standard have its effect on the holdoff now; later it could overwrite the
    // seconds that the next line puts back.
    ResolveCtrlSys();
    trigHoldoff.Set(holdoff, quiet);
    return result;
}

Happening TriggerFrequency(RemoteCall& call) {
    // Settings ordered before the query have to count in the measurement.
    ResolveAndApply();
    // Lives until the return, so it covers both measurements, whose gates make 0.9 s together.
    const Os::cLetOthersAct others;
    // At 3 Hz a gate of 0.1 s sees 0.3 triggers on average and one of 0.8 s sees 2.4, so the long
    // one is tried if the short one gives 0. The first result that isn't 0 ends the loop.
    for (const double gateSeconds : {0.1, 0.8})  // the second one for few triggers
        if (const double hertz = CounterDriver().MeasureInternal(gateSeconds)) return call.Answer(hertz), success;
    call.Answer("9.9E+37");
    return success;
}

}  // namespace orvista
