/*
 * Works the instrument's edge, pulse, video and pattern triggers through the other command set.
 * That one has a single type, one source for the pulse classes and two logic inputs, where the
 * instrument has one trigger mode and separate settings for its modes; the handlers convert in
 * both directions. Queries look at the live settings first and fall back on EmulatedSettings() for
 * choices that don't show in them, such as the pulse class during an edge trigger. Where one
 * setting decides the limits of the next, ResolveCtrlSys() must run between the two.
 */
#include <algorithm>
#include <cstdio>

#include "controls/engine.h"
#include "remote/commands/shared_handlers.h"
#include "remote/commands/source_thresholds.h"
#include "remote/compatibility/choices.h"
#include "remote/compatibility/compatibility_tables.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/trigger/patterns.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

// --- Sources

constexpr int anyShownChannel = 100;
// CH1 to CH4 stand for the channel numbers 0 to 3, and EXT10 means the same source as EXT.
// VERTical isn't a source of its own: its number is a marker that SourceOf() replaces.
constexpr Word sourceWords[] = {{"CH1", 0},
                                {"CH2", 1},
                                {"CH3", 2},
                                {"CH4", 3},
                                {"EXT", int(eChanId::ext)},
                                {"EXT10", int(eChanId::ext)},
                                {"LINE", int(eChanId::line)},
                                {"VERTical", anyShownChannel}};

// For VERTical the first displayed analog channel is taken, so with channels 3 and 4 on the screen
// it is channel 3; with none displayed it is channel 1. The set of displayed channels is read
// after resolving so that it is up to date.
eChanId SourceOf(const RemoteCall& call) {
    if (call.Value(0) != anyShownChannel) return eChanId{call.Value(0)};
    ResolveCtrlSys();
    const cSourceSet shown = kAnalogSources & SignalSources().displayed.Get();
    return shown.IsEmpty() ? eChanId::ch1 : *shown.begin();
}

template <auto& setting>
Happening SetSource(RemoteCall& call) {
    return SetSetting(setting, GivenNumber(Number(SourceOf(call))));
}

// --- What all triggers share

constexpr Word sweepWords[] = {{"AUTO", int(eTrigSweepMode::automatic)}, {"NORMal", int(eTrigSweepMode::normal)}};

// The values index the table of modes in SetType(), so both must keep the same order.
enum eType { edge, video, logic, pulse };
constexpr Word typeWords[] = {{"EDGE", edge}, {"VIDeo", video}, {"LOGIc", logic}, {"PULse", pulse}};
constexpr Word pulseClassWords[] = {{"WIDth", int(eTrigMode::pulseWidth)},
                                    {"RUNT", int(eTrigMode::runt)},
                                    {"SLEWRate", int(eTrigMode::edgeTransition)}};

bool IsPulse(eTrigMode mode) {
    return mode == eTrigMode::pulseWidth || mode == eTrigMode::runt || mode == eTrigMode::edgeTransition;
}
// The class may have been chosen at the panel.
eTrigMode PulseClass() {
    // While a pulse trigger is active, its mode is the class. Otherwise the remembered class tells
    // what PULse would bring back.
    return IsPulse(trigMode) ? trigMode.Get() : EmulatedSettings().pulseClass;
}

Happening SetType(RemoteCall& call) {
    // The last entry is worked out at the time of the call, so that PULse returns to the class
    // used or chosen before.
    const eTrigMode modes[] = {eTrigMode::edge, eTrigMode::tv, eTrigMode::pattern, PulseClass()};
    return SetSetting(trigMode, GivenNumber(int(modes[call.Value(0)])));
}
Happening Type(RemoteCall& call) {
    // The three pulse modes are reported as one type. A mode that this command set doesn't have
    // gives -1, which stands for none of the words.
    const eTrigMode mode = trigMode;
    AnswerWord(call, typeWords,
               IsPulse(mode)                ? pulse
               : mode == eTrigMode::edge    ? edge
               : mode == eTrigMode::tv      ? video
               : mode == eTrigMode::pattern ? logic
                                            : -1);
    return success;
}

constexpr Word familyWords[] = {{"TTL", int(eLogicFamily::ttl)}, {"ECL", int(eLogicFamily::ecl)}};

// Shared by the edge level and the logic inputs. A word names a logic family and a number is a
// level; the kind of the parameter decides which field of the threshold is filled.
Happening SetLevelOf(const RemoteCall& call, eChanId source) {
    if (call.Kind(0) == eParamClass::word) return SetSourceThreshold(source, {.family = eLogicFamily{call.Value(0)}});
    return SetSourceThreshold(source, {.level = call.Parameter(0)});
}

// The pulse width trigger has its own source; in the other modes the level command goes to the
// edge source.
eChanId LevelledSource() {
    return trigMode == eTrigMode::pulseWidth ? glitchSrc : edgeSrc;
}
Happening SetLevel(RemoteCall& call) {
    return SetLevelOf(call, LevelledSource());
}
Happening Level(RemoteCall& call) {
    return AnswerSourceThreshold(call, LevelledSource());
}

enum eCouplingWord { ac, dc, highFrequencyReject, lowFrequencyReject };
constexpr Word couplingWords[] = {
    {"AC", ac}, {"DC", dc}, {"HFRej", highFrequencyReject}, {"LFRej", lowFrequencyReject}};

// One word covers two instrument settings. HFRej gives DC coupling with high-frequency rejection
// on; the other three words switch the rejection off.
Happening SetCoupling(RemoteCall& call) {
    const int word = call.Value(0);
    trigCoup.Set(word == ac ? eCoupling::ac : word == lowFrequencyReject ? eCoupling::lfReject : eCoupling::dc);
    ResolveCtrlSys();  // the coupling decides whether high frequencies can be rejected
    trigHfRej.Set(word == highFrequencyReject ? eBwLimit::on : eBwLimit::off);
    return success;
}
Happening Coupling(RemoteCall& call) {
    AnswerWord(call, couplingWords,
               trigHfRej == eBwLimit::on         ? highFrequencyReject
               : trigCoup == eCoupling::ac       ? ac
               : trigCoup == eCoupling::dc       ? dc
               : trigCoup == eCoupling::lfReject ? lowFrequencyReject
                                                 : -1);
    return success;
}

constexpr Word slopeWords[] = {{"RISe", int(eSlope::positive)}, {"FALL", int(eSlope::negative)}};
constexpr Word polarityWords[] = {
    {"POSitive", int(eSlope::positive)}, {"NEGative", int(eSlope::negative)}, {"EITher", int(eSlope::either)}};

// --- Pulses. The other instruments have one source for all classes.

Happening SetPulseClass(RemoteCall& call) {
    // The class is remembered in either case but switches the trigger mode just while a pulse
    // trigger is active. Choosing a class during an edge trigger thus doesn't change the trigger;
    // SetType() applies it later.
    EmulatedSettings().pulseClass = eTrigMode{call.Value(0)};
    return IsPulse(trigMode) ? SetSetting(trigMode, GivenNumber(call.Value(0))) : success;
}
Happening PulseClass(RemoteCall& call) {
    call.Answer(PulseClass());
    return success;
}

// The source setting of the present class. Pulse width is the fallback, which fits since
// PulseClass() returns one of three modes unless the remembered one is something else.
cEnumCtrl<eChanId>& PulseSourceSetting() {
    const eTrigMode mode = PulseClass();
    return mode == eTrigMode::runt ? runtSrc : mode == eTrigMode::edgeTransition ? edgeTransSrc : glitchSrc;
}
Happening SetPulseSource(RemoteCall& call) {
    const int source = Number(SourceOf(call));
    ResolveCtrlSys();
    // Each class has its own source setting, so the source is written to those that accept it and
    // is still there after a change of class. The call below sets the present one again and
    // reports its result, including a refusal.
    for (cEnumCtrl<eChanId>* setting : {&glitchSrc, &runtSrc, &edgeTransSrc}) {
        if (setting->Accepts(source)) setting->SetValue(source);
    }
    return SetSetting(PulseSourceSetting(), GivenNumber(source));
}
Happening PulseSource(RemoteCall& call) {
    AnswerWord(call, sourceWords, PulseSourceSetting().Value());
    return success;
}

constexpr Word widthWords[] = {{"LESSthan", int(eTimeQual::lessThan)}, {"MOREthan", int(eTimeQual::greaterThan)}};
constexpr Word runtWords[] = {{"OCCurs", int(eTimeQual::none)},
                              {"LESSthan", int(eTimeQual::lessThan)},
                              {"MOREthan", int(eTimeQual::greaterThan)}};
// A faster edge takes less time, so FASTERthan means a time less than the limit and SLOWERthan one
// greater than it.
constexpr Word slewRateWords[] = {{"FASTERthan", int(eTimeQual::lessThan)},
                                  {"SLOWERthan", int(eTimeQual::greaterThan)}};

// One time for "shorter than" and "longer than". Patterns use the same settings.
Happening SetDuration(RemoteCall& call) {
    // Both widths get the same value, so the time stays right when the comparison is changed
    // afterwards. If the first is refused, the second isn't touched.
    const Happening result = SetSetting(glitchMinWidth, call.Parameter(0));
    return result == success ? SetSetting(glitchMaxWidth, call.Parameter(0)) : result;
}
Happening Width(RemoteCall& call) {
    // "Less than" is limited by the longest width and the other comparisons by the shortest, so
    // the comparison decides which one is answered.
    return AnswerSetting(call, glitchMode == eTimeQual::lessThan ? glitchMaxWidth : glitchMinWidth);
}
Happening PatternTime(RemoteCall& call) {
    // Patterns read the same two widths but have a comparison of their own.
    return AnswerSetting(call, patnQual == ePatternQual::lessThan ? glitchMaxWidth : glitchMinWidth);
}

// --- The two levels that runts and slew rates are told by

template <auto& source, eLevelKind kind>
Happening SetOneOfTwoLevels(RemoteCall& call) {
    return SetSourceThreshold(source, {.level = call.Parameter(0)}, kind);
}
template <auto& source, eLevelKind kind>
Happening OneOfTwoLevels(RemoteCall& call) {
    return AnswerSourceThreshold(call, source, kind);
}

// Sets both levels from a logic family: 2.0 and 0.8 for TTL, -1.1 and -1.5 for ECL. The upper one
// goes first, and if it is refused the lower one stays as it was.
template <auto& source>
Happening SetBothLevels(RemoteCall& call) {
    const bool isTtl = eLogicFamily{call.Value(0)} == eLogicFamily::ttl;
    const Happening result = SetSourceThreshold(source, {.level = GivenNumber(isTtl ? 2.0 : -1.1)}, eLevelKind::upper);
    if (result != success) return result;
    return SetSourceThreshold(source, {.level = GivenNumber(isTtl ? 0.8 : -1.5)}, eLevelKind::lower);
}

struct tLevels {
    double upper, lower;
};
// The index counts within the kind of source and picks among settings of the analog channels, so
// the source is expected to be such a channel.
tLevels LevelsOf(eChanId source) {
    const int channel = IndexInKind(source);
    return {chanTrigLevelHigh[channel], chanTrigLevelLow[channel]};
}

Happening RuntLevels(RemoteCall& call) {
    const tLevels levels = LevelsOf(runtSrc);
    // Two numbers in %E form, with a sign and up to three exponent digits, take 14 characters
    // each, so 48 are enough. TTL levels give "2.000000E+00;8.000000E-01".
    char text[48];
    std::snprintf(text, sizeof text, "%E;%E", levels.upper, levels.lower);
    call.Answer(text);
    return success;
}

// In volts for each second, of which the instrument knows how long the way between the levels takes.
Happening SetSlewRate(RemoteCall& call) {
    const tLevels levels = LevelsOf(edgeTransSrc);
    // Also keeps the division below from meeting a zero.
    if (call.Number(0) <= 0) return dataOutOfRange;
    // The time is the distance between the levels divided by the rate: from 0.8 to 2.0 at 1.2e6
    // volts per second it is 1e-6 seconds. The time is what is stored, so moving a level
    // afterwards changes the rate that SlewRate() answers; programs set the levels first.
    return SetSetting(edgeTransQualTime, GivenNumber((levels.upper - levels.lower) / call.Number(0)));
}
Happening SlewRate(RemoteCall& call) {
    const tLevels levels = LevelsOf(edgeTransSrc);
    AnswerNumber(call, (levels.upper - levels.lower) / edgeTransQualTime);
    return success;
}

// --- Video. Lines are counted over the whole picture, the instrument's NTSC lines in each field.

enum eStandard { ntsc, pal, secam, highDefinition };
constexpr Word standardWords[] = {{"NTSc", ntsc}, {"PAL", pal}, {"SECAM", secam}, {"HDTV", highDefinition}};
// In the order of eStandard, which serves as the index. High definition has no entry, since it
// stands for many formats.
constexpr eTvStandard standards[] = {eTvStandard::ntsc, eTvStandard::pal, eTvStandard::secam};
// clang-format off
constexpr Word formatWords[] = {
    {"HD1080I50", int(eTvStandard::i1080at50)}, {"HD1080I60", int(eTvStandard::i1080at60)},
    {"HD1080P24", int(eTvStandard::p1080at24)}, {"HD1080P25", int(eTvStandard::p1080at25)},
    {"HD1080P30", int(eTvStandard::p1080at30)}, {"HD1080P50", int(eTvStandard::p1080at50)},
    {"HD1080P60", int(eTvStandard::p1080at60)}, {"HD720P50", int(eTvStandard::p720at50)},
    {"HD720P60", int(eTvStandard::p720at60)}, {"HD480P60", int(eTvStandard::p480at60)},
    {"HD567P50", int(eTvStandard::p567at50)},
    {"I1080_50", int(eTvStandard::i1080at50)}, {"I1080_60", int(eTvStandard::i1080at60)},
    {"P1080_24", int(eTvStandard::p1080at24)}, {"P1080_25", int(eTvStandard::p1080at25)},
    {"P1080_30", int(eTvStandard::p1080at30)}, {"P1080_50", int(eTvStandard::p1080at50)},
    {"P1080_60", int(eTvStandard::p1080at60)}, {"P720_50", int(eTvStandard::p720at50)},
    {"P720_60", int(eTvStandard::p720at60)}, {"P480_60", int(eTvStandard::p480at60)},
    {"P567_50", int(eTvStandard::p567at50)},
};
// clang-format on

bool IsHighDefinition() {
    // Standards from p480at60 on count as high definition, so the test depends on the order of
    // eTvStandard.
    return tvStd >= eTvStandard::p480at60;
}

Happening SetStandard(RemoteCall& call) {
    const bool isHigh = call.Value(0) == highDefinition;
    // HDTV doesn't say which format is meant, so the one remembered from SetFormat() is used,
    // 1080i at 60 at the start. The table is read for the three other words alone, for which it
    // has entries.
    return SetVideoStandard(GivenNumber(int(isHigh ? EmulatedSettings().highDefinition : standards[call.Value(0)])));
}
Happening Standard(RemoteCall& call) {
    const auto* const known = std::ranges::find(standards, tvStd.Get());
    AnswerWord(call, standardWords, IsHighDefinition() ? int{highDefinition} : int(known - standards));
    return success;
}

Happening SetFormat(RemoteCall& call) {
    // Remembered so that a later change to NTSC and back to HDTV returns to this format. The
    // command also switches the standard at once.
    EmulatedSettings().highDefinition = eTvStandard{call.Value(0)};
    return SetVideoStandard(GivenNumber(call.Value(0)));
}
Happening Format(RemoteCall& call) {
    // A high-definition standard that is in use wins over the remembered format, which is answered
    // while another standard is set.
    AnswerWord(call, formatWords, int(IsHighDefinition() ? tvStd.Get() : EmulatedSettings().highDefinition));
    return success;
}

// Lines of the first NTSC field, added to or taken from line numbers in the second one.
constexpr int firstNtscField = 262;
// The modes in which the line setting counts. In the others it says nothing about the trigger, and
// the remembered line is used.
constexpr cSet countsLines{eTvMode::lineField1, eTvMode::lineField2, eTvMode::line};

int ChosenLine() {
    if (!countsLines.IsMember(tvMode)) return EmulatedSettings().videoLine;
    const bool isSecond = tvStd == eTvStandard::ntsc && tvMode == eTvMode::lineField2;
    return tvLine + (isSecond ? firstNtscField : 0);
}

// The limits of the setting know how many lines a field has.
void ChooseLine(int line) {
    // Starts with the first field, or with the mode without fields for high definition. The mode
    // sets the limits of the line, so it must be resolved before they are read.
    tvMode.Set(IsHighDefinition() ? eTvMode::line : eTvMode::lineField1, quiet);
    ResolveCtrlSys();
    // A line past the end of the first field lies in the second. For NTSC, 270 becomes 270 - 262 =
    // 8 there, the reverse of ChosenLine(); the other standards keep the number of the whole
    // picture.
    if (!IsHighDefinition() && line > tvLine.GetLimits().max) {
        tvMode.Set(eTvMode::lineField2, quiet);
        ResolveCtrlSys();
        if (tvStd == eTvStandard::ntsc) line -= firstNtscField;
    }
    tvLine.Set(line, quiet);
}

Happening SetLine(RemoteCall& call) {
    ChooseLine(std::max(static_cast<int>(call.Number(0)), 1));
    ResolveCtrlSys();
    // Read back after resolving, so what is remembered is the line that the setting really took.
    EmulatedSettings().videoLine = ChosenLine();
    return success;
}
Happening Line(RemoteCall& call) {
    call.Answer(std::to_string(ChosenLine()));
    return success;
}

// Not a mode of the instrument but a marker for "the line decides", which SetField() and Field()
// handle apart from the real modes.
constexpr int byNumber = 100;
constexpr Word fieldWords[] = {{"ODD", int(eTvMode::field1)},
                               {"EVEN", int(eTvMode::field2)},
                               {"ALLFields", int(eTvMode::allFields)},
                               {"ALLLines", int(eTvMode::allLines)},
                               {"NUMERic", byNumber}};

Happening SetField(RemoteCall& call) {
    if (call.Value(0) != byNumber) return SetSetting(tvMode, GivenNumber(call.Value(0)));
    // ChosenLine() gives the remembered line if the mode doesn't count lines now, and ChooseLine()
    // then picks the field for it. If lines are already counted, the present line is set again.
    ChooseLine(ChosenLine());
    return success;
}
Happening Field(RemoteCall& call) {
    // The modes that count lines are all answered as NUMERic; which field it is shows in the line
    // number.
    AnswerWord(call, fieldWords, countsLines.IsMember(tvMode) ? byNumber : int(tvMode.Get()));
    return success;
}

// --- Logic: two inputs of the pattern. As a state, one of them is the clock.

constexpr Word classWords[] = {{"PATtern", int(eLogicClass::pattern)}, {"STATE", int(eLogicClass::state)}};
constexpr Word logicLevelWords[] = {
    {"HIGH", int(ePattern::high)}, {"LOW", int(ePattern::low)}, {"X", int(ePattern::any)}};
constexpr Word clockWords[] = {{"RISe", int(ePattern::rising)}, {"FALL", int(ePattern::falling)}};
// AND is the one function accepted. The row ignores it, and AnswerAnd() gives the same word back.
constexpr Word andWord[] = {{"AND", 1}};
constexpr Word trueWord[] = {{"TRUe", 1}};
constexpr Word whenWords[] = {{"TRUe", int(ePatternQual::entered)},
                              {"LESSthan", int(ePatternQual::lessThan)},
                              {"MOREthan", int(ePatternQual::greaterThan)}};

// The suffix is used as an index without a check here, so it has to be 0 or 1.
tLogicInput& InputOf(const RemoteCall& call) {
    return EmulatedSettings().logicInputs[call.Suffix(0)];
}
bool IsEdge(ePattern state) {
    return state == ePattern::rising || state == ePattern::falling;
}
// An edge in the pattern makes it a state, whoever put it there. Without one, the class that a
// program chose last is answered.
eLogicClass LogicClass() {
    return FindPatternEdge(patnPattern) >= 0 ? eLogicClass::state : EmulatedSettings().logicClass;
}
Happening PutState(eChanId source, ePattern state) {
    return SetPatternChar(patnPattern, source, state) ? success : settingsConflict;
}

Happening SetClass(RemoteCall& call) {
    // The class before is worked out first, because LogicClass() may read the remembered value
    // that the next line overwrites.
    const eLogicClass before = LogicClass(), wanted{call.Value(0)};
    EmulatedSettings().logicClass = wanted;
    if (wanted == before) return success;
    // The second input is the clock: changing to a state puts its remembered edge into the pattern
    // at its source.
    const tLogicInput& clock = EmulatedSettings().logicInputs[1];
    if (wanted == eLogicClass::state) return PutState(clock.source, clock.edge);
    return PutState(eChanId{FindPatternEdge(patnPattern)}, ePattern::any);
}
Happening LogicClass(RemoteCall& call) {
    call.Answer(LogicClass());
    return success;
}

// Moves an input to another source together with its state: if ch1 is high and the input goes to
// ch3, ch3 becomes high and ch1 doesn't matter any more.
Happening SetInputSource(RemoteCall& call) {
    tLogicInput& input = InputOf(call);
    const eChanId source = SourceOf(call);
    // Needed for more than speed: with the same source, the last step would wipe out the state
    // just written.
    if (source == input.source) return success;
    const ePattern state = PatternCharState(patnPattern, input.source);
    // The new source is written first. If that fails, the old one and the remembered source are as
    // before.
    if (const Happening result = PutState(source, state); result != success) return result;
    PutState(input.source, ePattern::any);
    input.source = source;
    return success;
}
Happening InputSource(RemoteCall& call) {
    AnswerWord(call, sourceWords, Number(InputOf(call).source));
    return success;
}

Happening SetInputLevel(RemoteCall& call) {
    return PutState(InputOf(call).source, ePattern{call.Value(0)});
}
Happening InputLevel(RemoteCall& call) {
    const ePattern state = PatternCharState(patnPattern, InputOf(call).source);
    // A clock has an edge and no level, and the words for levels have none for edges, so it is
    // answered as X.
    call.Answer(IsEdge(state) ? ePattern::any : state);
    return success;
}

Happening SetInputSlope(RemoteCall& call) {
    tLogicInput& input = InputOf(call);
    // Remembered for both classes. As a pattern the edge has to stay out of patnPattern, since
    // LogicClass() would take it for a state.
    input.edge = ePattern{call.Value(0)};
    return LogicClass() == eLogicClass::state ? PutState(input.source, input.edge) : success;
}
Happening InputSlope(RemoteCall& call) {
    const ePattern state = PatternCharState(patnPattern, InputOf(call).source);
    // An edge in the pattern is the one in effect; otherwise the remembered edge is answered.
    call.Answer(IsEdge(state) ? state : InputOf(call).edge);
    return success;
}

Happening SetInputThreshold(RemoteCall& call) {
    // The threshold belongs to the source and not to the input, so it stays behind when the input
    // moves to another source.
    return SetLevelOf(call, InputOf(call).source);
}
Happening InputThreshold(RemoteCall& call) {
    return AnswerSourceThreshold(call, InputOf(call).source);
}

Happening AnswerAnd(RemoteCall& call) {
    call.Answer("AND");
    return success;
}

// --- The rows

template <auto& setting>
constexpr CommandRow Source(const char* header) {
    // Source headers for edge and video triggers differ in their setting alone. The setter goes
    // through SourceOf() because VERTical has to be turned into a channel first.
    return {header, Set(SetSource<setting>, OneOf(sourceWords)), Get(ByWord<setting, sourceWords>)};
}
template <auto& source, eLevelKind kind>
constexpr CommandRow Threshold(const char* header) {
    // The level kind is part of the type of both handlers, so HIGH and LOW need no suffix to tell
    // them apart.
    return {header, Set(SetOneOfTwoLevels<source, kind>, RealLevel), Get(OneOfTwoLevels<source, kind>)};
}
// Accepts a number or a family word; SetLevelOf() finds out which one came.
constexpr Parameter levelOrFamily = RealLevel | OneOf(familyWords);
// Shared by the two headers that set the holdoff, so that both accept the same units and limits.
constexpr CommandForm setAHoldoff = Set(SetHoldoff, Real.In(seconds).OrLimit());

// Some headers answer without a setting behind them, such as the state condition, which accepts
// its words and answers 1. The plain holdoff header can be queried but not set. Runt width and
// slew rate time have settings of their own, while pulse width and pattern time share the two
// glitch widths.
constexpr CommandRow triggerRows[] = {
    {":TRIGger:A|MAIn", Get(AnswerUnimplemented)},
    {":TRIGger:A|MAIn:EDGe", Get(AnswerUnimplemented)},
    {":TRIGger:A|MAIn:EDGe:COUPling", Set(SetCoupling, OneOf(couplingWords)), Get(Coupling)},
    Choice<edgeSlope, slopeWords>(":TRIGger:A|MAIn:EDGe:SLOpe"),
    Source<edgeSrc>(":TRIGger:A|MAIn:EDGe:SOUrce"),
    {":TRIGger:A|MAIn:HOLdoff", none, Control(trigHoldoff)},
    {":TRIGger:A|MAIn:HOLdoff:TIMe", setAHoldoff, Control(trigHoldoff)},
    {":TRIGger:A|MAIn:HOLDO|HOLdoff:VALue", setAHoldoff, Control(trigHoldoff)},
    {":TRIGger:A|MAIn:LEVel", Set(SetLevel, levelOrFamily), Get(Level)},
    {":TRIGger:A|MAIn:LOGIc:CLAss", Set(SetClass, OneOf(classWords)), Get(LogicClass, OneOf(classWords))},
    {":TRIGger:A|MAIn:LOGIc:INPUT<n>:LOGICLevel", Set(SetInputLevel, OneOf(logicLevelWords)),
     Get(InputLevel, OneOf(logicLevelWords))},
    {":TRIGger:A|MAIn:LOGIc:INPUT<n>:SLOpe", Set(SetInputSlope, OneOf(clockWords)), Get(InputSlope, OneOf(clockWords))},
    {":TRIGger:A|MAIn:LOGIc:INPUT<n>:SOUrce", Set(SetInputSource, OneOf(sourceWords)), Get(InputSource)},
    {":TRIGger:A|MAIn:LOGIc:INPUT<n>:THReshold", Set(SetInputThreshold, levelOrFamily), Get(InputThreshold)},
    {":TRIGger:A|MAIn:LOGIc:PATtern:DELTATime", Set(SetDuration, Real.In(seconds)), Get(PatternTime)},
    {":TRIGger:A|MAIn:LOGIc:PATtern:FUNCtion", Ignored(OneOf(andWord)), Get(AnswerAnd)},
    Choice<patnQual, whenWords>(":TRIGger:A|MAIn:LOGIc:PATtern:WHEn"),
    {":TRIGger:A|MAIn:LOGIc:STATE:WHEn", Ignored(Boolean | OneOf(trueWord)), Get(AnswerOne)},
    Choice<trigSweepMode, sweepWords>(":TRIGger:A|MAIn:MODe"),
    {":TRIGger:A|MAIn:PULse:CLAss", Set(SetPulseClass, OneOf(pulseClassWords)),
     Get(PulseClass, OneOf(pulseClassWords))},
    Choice<runtPolarity, polarityWords>(":TRIGger:A|MAIn:PULse:RUNT:POLarity"),
    {":TRIGger:A|MAIn:PULse:RUNT:THReshold", Get(RuntLevels)},
    {":TRIGger:A|MAIn:PULse:RUNT:THReshold:BOTh", Set(SetBothLevels<runtSrc>, OneOf(familyWords))},
    Threshold<runtSrc, eLevelKind::upper>(":TRIGger:A|MAIn:PULse:RUNT:THReshold:HIGH"),
    Threshold<runtSrc, eLevelKind::lower>(":TRIGger:A|MAIn:PULse:RUNT:THReshold:LOW"),
    Choice<runtQual, runtWords>(":TRIGger:A|MAIn:PULse:RUNT:WHEn"),
    {":TRIGger:A|MAIn:PULse:RUNT:WIDth", Control(runtQualTime)},
    {":TRIGger:A|MAIn:PULse:SLEWRate:DELTATime", Control(edgeTransQualTime)},
    Choice<edgeTransSlope, polarityWords>(":TRIGger:A|MAIn:PULse:SLEWRate:POLarity"),
    {":TRIGger:A|MAIn:PULse:SLEWRate:SLEWRate", Set(SetSlewRate, Real), Get(SlewRate)},
    {":TRIGger:A|MAIn:PULse:SLEWRate:THReshold:BOTh", Set(SetBothLevels<edgeTransSrc>, OneOf(familyWords))},
    Threshold<edgeTransSrc, eLevelKind::upper>(":TRIGger:A|MAIn:PULse:SLEWRate:THReshold:HIGH"),
    Threshold<edgeTransSrc, eLevelKind::lower>(":TRIGger:A|MAIn:PULse:SLEWRate:THReshold:LOW"),
    Choice<edgeTransQual, slewRateWords>(":TRIGger:A|MAIn:PULse:SLEWRate:WHEn"),
    {":TRIGger:A|MAIn:PULse:SOUrce", Set(SetPulseSource, OneOf(sourceWords)), Get(PulseSource)},
    Choice<glitchPolarity, polarityWords>(":TRIGger:A|MAIn:PULse:WIDth:POLarity"),
    Choice<glitchMode, widthWords>(":TRIGger:A|MAIn:PULse:WIDth:WHEn"),
    {":TRIGger:A|MAIn:PULse:WIDth:WIDth", Set(SetDuration, Real.In(seconds)), Get(Width)},
    {":TRIGger:A|MAIn:TYPe", Set(SetType, OneOf(typeWords)), Get(Type)},
    {":TRIGger:A|MAIn:VIDeo:FIELD", Set(SetField, OneOf(fieldWords)), Get(Field)},
    {":TRIGger:A|MAIn:VIDeo:HDTV:FORMat", Set(SetFormat, OneOf(formatWords)), Get(Format)},
    {":TRIGger:A|MAIn:VIDeo:HOLdoff:FIELD", Control(trigHoldoffTvField)},
    {":TRIGger:A|MAIn:VIDeo:LINE", Set(SetLine, Real), Get(Line)},
    Source<tvSrc>(":TRIGger:A|MAIn:VIDeo:SOUrce"),
    {":TRIGger:A|MAIn:VIDeo:STANdard|SYStem", Set(SetStandard, OneOf(standardWords)), Get(Standard)},
};

}  // namespace

// Declared extern in the header, which gives this constant external linkage; without that
// declaration a const object would stay private to the file.
constinit const cCommandTree::Table emulatedTriggers = triggerRows;

}  // namespace orvista
