#include <algorithm>
#include <cstdio>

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
constexpr Word sourceWords[] = {{"CH1", 0},
                                {"CH2", 1},
                                {"CH3", 2},
                                {"CH4", 3},
                                {"EXT", int(eChanId::ext)},
                                {"EXT10", int(eChanId::ext)},
                                {"LINE", int(eChanId::line)},
                                {"VERTical", anyShownChannel}};

eChanId sourceOf(const RemoteCall& call) {
    if (call.value(0) != anyShownChannel) return eChanId{call.value(0)};
    ResolveCtrlSys();
    const cSourceSet shown = kAnalogSources & SignalSources().displayed.Get();
    return shown.IsEmpty() ? eChanId::ch1 : *shown.begin();
}

template <auto& setting>
Happening setSource(RemoteCall& call) {
    return SetSetting(setting, givenNumber(Number(sourceOf(call))));
}

// --- What all triggers share

constexpr Word sweepWords[] = {{"AUTO", int(eTrigSweepMode::automatic)}, {"NORMal", int(eTrigSweepMode::normal)}};

enum eType { edge, video, logic, pulse };
constexpr Word typeWords[] = {{"EDGE", edge}, {"VIDeo", video}, {"LOGIc", logic}, {"PULse", pulse}};
constexpr Word pulseClassWords[] = {{"WIDth", int(eTrigMode::pulseWidth)},
                                    {"RUNT", int(eTrigMode::runt)},
                                    {"SLEWRate", int(eTrigMode::edgeTransition)}};

bool isPulse(eTrigMode mode) {
    return mode == eTrigMode::pulseWidth || mode == eTrigMode::runt || mode == eTrigMode::edgeTransition;
}
// The class may have been chosen at the panel.
eTrigMode pulseClass() {
    return isPulse(trigMode) ? trigMode.Get() : EmulatedSettings().pulseClass;
}

Happening setType(RemoteCall& call) {
    ResolveCtrlSys();
    const eTrigMode modes[] = {eTrigMode::edge, eTrigMode::tv, eTrigMode::pattern, pulseClass()};
    return SetSetting(trigMode, givenNumber(int(modes[call.value(0)])));
}
Happening type(RemoteCall& call) {
    ResolveCtrlSys();
    const eTrigMode mode = trigMode;
    AnswerWord(call, typeWords,
               isPulse(mode)                ? pulse
               : mode == eTrigMode::edge    ? edge
               : mode == eTrigMode::tv      ? video
               : mode == eTrigMode::pattern ? logic
                                            : -1);
    return success;
}

constexpr Word familyWords[] = {{"TTL", int(eLogicFamily::ttl)}, {"ECL", int(eLogicFamily::ecl)}};

Happening setLevelOf(const RemoteCall& call, eChanId source) {
    if (call.kind(0) == eParamClass::word) return SetSourceThreshold(source, {.family = eLogicFamily{call.value(0)}});
    return SetSourceThreshold(source, {.level = call.parameter(0)});
}

eChanId levelledSource() {
    return trigMode == eTrigMode::pulseWidth ? glitchSrc : edgeSrc;
}
Happening setLevel(RemoteCall& call) {
    ResolveCtrlSys();
    return setLevelOf(call, levelledSource());
}
Happening level(RemoteCall& call) {
    ResolveCtrlSys();
    return AnswerSourceThreshold(call, levelledSource());
}

enum eCouplingWord { ac, dc, highFrequencyReject, lowFrequencyReject };
constexpr Word couplingWords[] = {
    {"AC", ac}, {"DC", dc}, {"HFRej", highFrequencyReject}, {"LFRej", lowFrequencyReject}};

Happening setCoupling(RemoteCall& call) {
    const int word = call.value(0);
    trigCoup.Set(word == ac ? eCoupling::ac : word == lowFrequencyReject ? eCoupling::lfReject : eCoupling::dc);
    ResolveCtrlSys();  // the coupling decides whether high frequencies can be rejected
    trigHfRej.Set(word == highFrequencyReject ? eBwLimit::on : eBwLimit::off);
    return success;
}
Happening coupling(RemoteCall& call) {
    ResolveCtrlSys();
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

Happening setPulseClass(RemoteCall& call) {
    ResolveCtrlSys();
    EmulatedSettings().pulseClass = eTrigMode{call.value(0)};
    return isPulse(trigMode) ? SetSetting(trigMode, givenNumber(call.value(0))) : success;
}
Happening pulseClass(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(pulseClass());
    return success;
}

cEnumCtrl<eChanId>& pulseSourceSetting() {
    const eTrigMode mode = pulseClass();
    return mode == eTrigMode::runt ? runtSrc : mode == eTrigMode::edgeTransition ? edgeTransSrc : glitchSrc;
}
Happening setPulseSource(RemoteCall& call) {
    const int source = Number(sourceOf(call));
    ResolveCtrlSys();
    for (cEnumCtrl<eChanId>* setting : {&glitchSrc, &runtSrc, &edgeTransSrc}) {
        if (setting->Accepts(source)) setting->SetValue(source);
    }
    return SetSetting(pulseSourceSetting(), givenNumber(source));
}
Happening pulseSource(RemoteCall& call) {
    ResolveCtrlSys();
    AnswerWord(call, sourceWords, pulseSourceSetting().Value());
    return success;
}

constexpr Word widthWords[] = {{"LESSthan", int(eTimeQual::lessThan)}, {"MOREthan", int(eTimeQual::greaterThan)}};
constexpr Word runtWords[] = {{"OCCurs", int(eTimeQual::none)},
                              {"LESSthan", int(eTimeQual::lessThan)},
                              {"MOREthan", int(eTimeQual::greaterThan)}};
constexpr Word slewRateWords[] = {{"FASTERthan", int(eTimeQual::lessThan)},
                                  {"SLOWERthan", int(eTimeQual::greaterThan)}};

// One time for "shorter than" and "longer than". Patterns use the same settings.
Happening setDuration(RemoteCall& call) {
    const Happening result = SetSetting(glitchMinWidth, call.parameter(0));
    return result == success ? SetSetting(glitchMaxWidth, call.parameter(0)) : result;
}
Happening width(RemoteCall& call) {
    ResolveCtrlSys();
    return AnswerSetting(call, glitchMode == eTimeQual::lessThan ? glitchMaxWidth : glitchMinWidth);
}
Happening patternTime(RemoteCall& call) {
    ResolveCtrlSys();
    return AnswerSetting(call, patnQual == ePatternQual::lessThan ? glitchMaxWidth : glitchMinWidth);
}

// --- The two levels that runts and slew rates are told by

template <auto& source, eLevelKind kind>
Happening setOneOfTwoLevels(RemoteCall& call) {
    return SetSourceThreshold(source, {.level = call.parameter(0)}, kind);
}
template <auto& source, eLevelKind kind>
Happening oneOfTwoLevels(RemoteCall& call) {
    ResolveCtrlSys();
    return AnswerSourceThreshold(call, source, kind);
}

template <auto& source>
Happening setBothLevels(RemoteCall& call) {
    const bool isTtl = eLogicFamily{call.value(0)} == eLogicFamily::ttl;
    const Happening result = SetSourceThreshold(source, {.level = givenNumber(isTtl ? 2.0 : -1.1)}, eLevelKind::upper);
    if (result != success) return result;
    return SetSourceThreshold(source, {.level = givenNumber(isTtl ? 0.8 : -1.5)}, eLevelKind::lower);
}

struct tLevels {
    double upper, lower;
};
tLevels levelsOf(eChanId source) {
    const int channel = IndexInKind(source);
    return {chanTrigLevelHigh[channel], chanTrigLevelLow[channel]};
}

Happening runtLevels(RemoteCall& call) {
    ResolveCtrlSys();
    const tLevels levels = levelsOf(runtSrc);
    char text[48];
    std::snprintf(text, sizeof text, "%E;%E", levels.upper, levels.lower);
    call.answer(text);
    return success;
}

// In volts for each second, of which the instrument knows how long the way between the levels takes.
Happening setSlewRate(RemoteCall& call) {
    ResolveCtrlSys();
    const tLevels levels = levelsOf(edgeTransSrc);
    if (call.number(0) <= 0) return dataOutOfRange;
    return SetSetting(edgeTransQualTime, givenNumber((levels.upper - levels.lower) / call.number(0)));
}
Happening slewRate(RemoteCall& call) {
    ResolveCtrlSys();
    const tLevels levels = levelsOf(edgeTransSrc);
    AnswerNumber(call, (levels.upper - levels.lower) / edgeTransQualTime);
    return success;
}

// --- Video. Lines are counted over the whole picture, the instrument's NTSC lines in each field.

enum eStandard { ntsc, pal, secam, highDefinition };
constexpr Word standardWords[] = {{"NTSc", ntsc}, {"PAL", pal}, {"SECAM", secam}, {"HDTV", highDefinition}};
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

bool isHighDefinition() {
    return tvStd >= eTvStandard::p480at60;
}

Happening setStandard(RemoteCall& call) {
    const bool isHigh = call.value(0) == highDefinition;
    return SetVideoStandard(givenNumber(int(isHigh ? EmulatedSettings().highDefinition : standards[call.value(0)])));
}
Happening standard(RemoteCall& call) {
    ResolveCtrlSys();
    const auto* const known = std::ranges::find(standards, tvStd.Get());
    AnswerWord(call, standardWords, isHighDefinition() ? int{highDefinition} : int(known - standards));
    return success;
}

Happening setFormat(RemoteCall& call) {
    EmulatedSettings().highDefinition = eTvStandard{call.value(0)};
    return SetVideoStandard(givenNumber(call.value(0)));
}
Happening format(RemoteCall& call) {
    ResolveCtrlSys();
    AnswerWord(call, formatWords, int(isHighDefinition() ? tvStd.Get() : EmulatedSettings().highDefinition));
    return success;
}

constexpr int firstNtscField = 262;
constexpr cSet countsLines{eTvMode::lineField1, eTvMode::lineField2, eTvMode::line};

int chosenLine() {
    if (!countsLines.IsMember(tvMode)) return EmulatedSettings().videoLine;
    const bool isSecond = tvStd == eTvStandard::ntsc && tvMode == eTvMode::lineField2;
    return tvLine + (isSecond ? firstNtscField : 0);
}

// The limits of the setting know how many lines a field has.
void chooseLine(int line) {
    tvMode.Set(isHighDefinition() ? eTvMode::line : eTvMode::lineField1, quiet);
    ResolveCtrlSys();
    if (!isHighDefinition() && line > tvLine.GetLimits().max) {
        tvMode.Set(eTvMode::lineField2, quiet);
        ResolveCtrlSys();
        if (tvStd == eTvStandard::ntsc) line -= firstNtscField;
    }
    tvLine.Set(line, quiet);
}

Happening setLine(RemoteCall& call) {
    ResolveCtrlSys();
    chooseLine(std::max(static_cast<int>(call.number(0)), 1));
    ResolveCtrlSys();
    EmulatedSettings().videoLine = chosenLine();
    return success;
}
Happening line(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(std::to_string(chosenLine()));
    return success;
}

constexpr int byNumber = 100;
constexpr Word fieldWords[] = {{"ODD", int(eTvMode::field1)},
                               {"EVEN", int(eTvMode::field2)},
                               {"ALLFields", int(eTvMode::allFields)},
                               {"ALLLines", int(eTvMode::allLines)},
                               {"NUMERic", byNumber}};

Happening setField(RemoteCall& call) {
    ResolveCtrlSys();
    if (call.value(0) != byNumber) return SetSetting(tvMode, givenNumber(call.value(0)));
    chooseLine(chosenLine());
    return success;
}
Happening field(RemoteCall& call) {
    ResolveCtrlSys();
    AnswerWord(call, fieldWords, countsLines.IsMember(tvMode) ? byNumber : int(tvMode.Get()));
    return success;
}

// --- Logic: two inputs of the pattern. As a state, one of them is the clock.

constexpr Word classWords[] = {{"PATtern", int(eLogicClass::pattern)}, {"STATE", int(eLogicClass::state)}};
constexpr Word logicLevelWords[] = {
    {"HIGH", int(ePattern::high)}, {"LOW", int(ePattern::low)}, {"X", int(ePattern::any)}};
constexpr Word clockWords[] = {{"RISe", int(ePattern::rising)}, {"FALL", int(ePattern::falling)}};
constexpr Word andWord[] = {{"AND", 1}};
constexpr Word trueWord[] = {{"TRUe", 1}};
constexpr Word whenWords[] = {{"TRUe", int(ePatternQual::entered)},
                              {"LESSthan", int(ePatternQual::lessThan)},
                              {"MOREthan", int(ePatternQual::greaterThan)}};

tLogicInput& inputOf(const RemoteCall& call) {
    return EmulatedSettings().logicInputs[call.suffix(0)];
}
bool isEdge(ePattern state) {
    return state == ePattern::rising || state == ePattern::falling;
}
eLogicClass logicClass() {
    return findPatternEdge(patnPattern) >= 0 ? eLogicClass::state : EmulatedSettings().logicClass;
}
Happening putState(eChanId source, ePattern state) {
    return setPatternChar(patnPattern, source, state) ? success : settingsConflict;
}

Happening setClass(RemoteCall& call) {
    ResolveCtrlSys();
    const eLogicClass before = logicClass(), wanted{call.value(0)};
    EmulatedSettings().logicClass = wanted;
    if (wanted == before) return success;
    const tLogicInput& clock = EmulatedSettings().logicInputs[1];
    if (wanted == eLogicClass::state) return putState(clock.source, clock.edge);
    return putState(eChanId{findPatternEdge(patnPattern)}, ePattern::any);
}
Happening logicClass(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(logicClass());
    return success;
}

Happening setInputSource(RemoteCall& call) {
    ResolveCtrlSys();
    tLogicInput& input = inputOf(call);
    const eChanId source = sourceOf(call);
    if (source == input.source) return success;
    const ePattern state = patternCharState(patnPattern, input.source);
    if (const Happening result = putState(source, state); result != success) return result;
    putState(input.source, ePattern::any);
    input.source = source;
    return success;
}
Happening inputSource(RemoteCall& call) {
    AnswerWord(call, sourceWords, Number(inputOf(call).source));
    return success;
}

Happening setInputLevel(RemoteCall& call) {
    ResolveCtrlSys();
    return putState(inputOf(call).source, ePattern{call.value(0)});
}
Happening inputLevel(RemoteCall& call) {
    ResolveCtrlSys();
    const ePattern state = patternCharState(patnPattern, inputOf(call).source);
    call.answer(isEdge(state) ? ePattern::any : state);
    return success;
}

Happening setInputSlope(RemoteCall& call) {
    ResolveCtrlSys();
    tLogicInput& input = inputOf(call);
    input.edge = ePattern{call.value(0)};
    return logicClass() == eLogicClass::state ? putState(input.source, input.edge) : success;
}
Happening inputSlope(RemoteCall& call) {
    ResolveCtrlSys();
    const ePattern state = patternCharState(patnPattern, inputOf(call).source);
    call.answer(isEdge(state) ? state : inputOf(call).edge);
    return success;
}

Happening setInputThreshold(RemoteCall& call) {
    return setLevelOf(call, inputOf(call).source);
}
Happening inputThreshold(RemoteCall& call) {
    ResolveCtrlSys();
    return AnswerSourceThreshold(call, inputOf(call).source);
}

Happening answerAnd(RemoteCall& call) {
    call.answer("AND");
    return success;
}

// --- The rows

template <auto& setting>
constexpr CommandRow source(const char* header) {
    return {header, set(setSource<setting>, words(sourceWords)), get(byWord<setting, sourceWords>)};
}
template <auto& source, eLevelKind kind>
constexpr CommandRow threshold(const char* header) {
    return {header, set(setOneOfTwoLevels<source, kind>, RealLevel), get(oneOfTwoLevels<source, kind>)};
}
constexpr Parameter levelOrFamily = RealLevel | words(familyWords);
constexpr CommandForm setAHoldoff = set(setHoldoff, Real.in(seconds).orLimit());

constexpr CommandRow triggerRows[] = {
    {":TRIGger:A|MAIn", get(answerUnimplemented)},
    {":TRIGger:A|MAIn:EDGe", get(answerUnimplemented)},
    {":TRIGger:A|MAIn:EDGe:COUPling", set(setCoupling, words(couplingWords)), get(coupling)},
    choice<edgeSlope, slopeWords>(":TRIGger:A|MAIn:EDGe:SLOpe"),
    source<edgeSrc>(":TRIGger:A|MAIn:EDGe:SOUrce"),
    {":TRIGger:A|MAIn:HOLdoff", none, control(trigHoldoff)},
    {":TRIGger:A|MAIn:HOLdoff:TIMe", setAHoldoff, control(trigHoldoff)},
    {":TRIGger:A|MAIn:HOLDO|HOLdoff:VALue", setAHoldoff, control(trigHoldoff)},
    {":TRIGger:A|MAIn:LEVel", set(setLevel, levelOrFamily), get(level)},
    {":TRIGger:A|MAIn:LOGIc:CLAss", set(setClass, words(classWords)), get(logicClass, words(classWords))},
    {":TRIGger:A|MAIn:LOGIc:INPUT<n>:LOGICLevel", set(setInputLevel, words(logicLevelWords)),
     get(inputLevel, words(logicLevelWords))},
    {":TRIGger:A|MAIn:LOGIc:INPUT<n>:SLOpe", set(setInputSlope, words(clockWords)), get(inputSlope, words(clockWords))},
    {":TRIGger:A|MAIn:LOGIc:INPUT<n>:SOUrce", set(setInputSource, words(sourceWords)), get(inputSource)},
    {":TRIGger:A|MAIn:LOGIc:INPUT<n>:THReshold", set(setInputThreshold, levelOrFamily), get(inputThreshold)},
    {":TRIGger:A|MAIn:LOGIc:PATtern:DELTATime", set(setDuration, Real.in(seconds)), get(patternTime)},
    {":TRIGger:A|MAIn:LOGIc:PATtern:FUNCtion", ignored(words(andWord)), get(answerAnd)},
    choice<patnQual, whenWords>(":TRIGger:A|MAIn:LOGIc:PATtern:WHEn"),
    {":TRIGger:A|MAIn:LOGIc:STATE:WHEn", ignored(Boolean | words(trueWord)), get(answerOne)},
    choice<trigSweepMode, sweepWords>(":TRIGger:A|MAIn:MODe"),
    {":TRIGger:A|MAIn:PULse:CLAss", set(setPulseClass, words(pulseClassWords)),
     get(pulseClass, words(pulseClassWords))},
    choice<runtPolarity, polarityWords>(":TRIGger:A|MAIn:PULse:RUNT:POLarity"),
    {":TRIGger:A|MAIn:PULse:RUNT:THReshold", get(runtLevels)},
    {":TRIGger:A|MAIn:PULse:RUNT:THReshold:BOTh", set(setBothLevels<runtSrc>, words(familyWords))},
    threshold<runtSrc, eLevelKind::upper>(":TRIGger:A|MAIn:PULse:RUNT:THReshold:HIGH"),
    threshold<runtSrc, eLevelKind::lower>(":TRIGger:A|MAIn:PULse:RUNT:THReshold:LOW"),
    choice<runtQual, runtWords>(":TRIGger:A|MAIn:PULse:RUNT:WHEn"),
    {":TRIGger:A|MAIn:PULse:RUNT:WIDth", control(runtQualTime)},
    {":TRIGger:A|MAIn:PULse:SLEWRate:DELTATime", control(edgeTransQualTime)},
    choice<edgeTransSlope, polarityWords>(":TRIGger:A|MAIn:PULse:SLEWRate:POLarity"),
    {":TRIGger:A|MAIn:PULse:SLEWRate:SLEWRate", set(setSlewRate, Real), get(slewRate)},
    {":TRIGger:A|MAIn:PULse:SLEWRate:THReshold:BOTh", set(setBothLevels<edgeTransSrc>, words(familyWords))},
    threshold<edgeTransSrc, eLevelKind::upper>(":TRIGger:A|MAIn:PULse:SLEWRate:THReshold:HIGH"),
    threshold<edgeTransSrc, eLevelKind::lower>(":TRIGger:A|MAIn:PULse:SLEWRate:THReshold:LOW"),
    choice<edgeTransQual, slewRateWords>(":TRIGger:A|MAIn:PULse:SLEWRate:WHEn"),
    {":TRIGger:A|MAIn:PULse:SOUrce", set(setPulseSource, words(sourceWords)), get(pulseSource)},
    choice<glitchPolarity, polarityWords>(":TRIGger:A|MAIn:PULse:WIDth:POLarity"),
    choice<glitchMode, widthWords>(":TRIGger:A|MAIn:PULse:WIDth:WHEn"),
    {":TRIGger:A|MAIn:PULse:WIDth:WIDth", set(setDuration, Real.in(seconds)), get(width)},
    {":TRIGger:A|MAIn:TYPe", set(setType, words(typeWords)), get(type)},
    {":TRIGger:A|MAIn:VIDeo:FIELD", set(setField, words(fieldWords)), get(field)},
    {":TRIGger:A|MAIn:VIDeo:HDTV:FORMat", set(setFormat, words(formatWords)), get(format)},
    {":TRIGger:A|MAIn:VIDeo:HOLdoff:FIELD", control(trigHoldoffTvField)},
    {":TRIGger:A|MAIn:VIDeo:LINE", set(setLine, Real), get(line)},
    source<tvSrc>(":TRIGger:A|MAIn:VIDeo:SOUrce"),
    {":TRIGger:A|MAIn:VIDeo:STANdard|SYStem", set(setStandard, words(standardWords)), get(standard)},
};

}  // namespace

constinit const cCommandTree::Table emulatedTriggers = triggerRows;

}  // namespace orvista
