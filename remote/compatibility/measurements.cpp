/*
 * Emulates one immediate measurement and four numbered ones on top of the instrument's own
 * measurement slots. Handlers get their record through RecordOf(), which first matches the records
 * with what is really installed; setters then copy the wanted definition, alter one part and pass
 * it to Change(), which also replaces an installed measurement. Results come from the slot of the
 * installed measurement, or from measuring at once for the immediate one. Thresholds are written
 * to the sources that take them and read from the source of the immediate measurement. The records
 * are shared state in EmulatedSettings().
 */
#include "remote/commands/measurements.h"

#include <algorithm>
#include <cstdio>

#include "controls/engine.h"
#include "remote/commands/shown_sources.h"
#include "remote/compatibility/choices.h"
#include "remote/compatibility/compatibility_tables.h"
#include "remote/engine/status_module.h"
#include "settings/measurement/immediate_measurement.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/measurement/measurement_types.h"
#include "settings/measurement/results.h"
#include "settings/measurement/thresholds.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;
using enum Happening;

// Where two types have the same word, a program gets the first one.
constexpr Word typeWords[] = {
    {"AMPlitude", int(eMeasType::amplitude)},
    {"AREa", int(eMeasType::areaScreen)},
    {"BURst", int(eMeasType::burstWidth)},
    {"CARea", int(eMeasType::areaCycles)},
    {"CARea", int(eMeasType::area)},
    {"CMEan", int(eMeasType::averageCycles)},
    {"CMEan", int(eMeasType::average)},
    {"CRMs", int(eMeasType::rmsDcCycles)},
    {"CRMs", int(eMeasType::rmsDc)},
    {"DELay", int(eMeasType::delay)},
    {"FALL", int(eMeasType::fallTime)},
    {"FREQuency", int(eMeasType::frequency)},
    {"HIGH", int(eMeasType::top)},
    {"LOW", int(eMeasType::base)},
    {"MAXimum", int(eMeasType::maximum)},
    {"MEAN", int(eMeasType::averageScreen)},
    {"MINImum", int(eMeasType::minimum)},
    {"NWIdth", int(eMeasType::negativeWidth)},
    {"PDUty", int(eMeasType::dutyCycle)},
    {"PERIod", int(eMeasType::period)},
    {"PHAse", int(eMeasType::phase)},
    {"PK2pk", int(eMeasType::peakToPeak)},
    {"POVershoot", int(eMeasType::overshoot)},
    {"PWIdth", int(eMeasType::positiveWidth)},
    {"RISe", int(eMeasType::riseTime)},
    {"RMS", int(eMeasType::rmsDcScreen)},
};
// The numbers are those of the flag for a rising edge, which SetEdge and EdgeOf convert to and
// from.
constexpr Word edgeWords[] = {{"RISe", 1}, {"FALL", 0}};
constexpr Word forwardsWord[] = {{"FORWards", 0}};

// --- The records. Each stays with the measurement that it has installed, wherever that moves among the instrument's
// slots; what the panel or other programs install appears in the records that are free.

void TakeIn(const tMeasDefinition& measurement) {
    // Leaves out the first record, which is measured at once and never installed.
    const auto records = std::span(EmulatedSettings().measurements).subspan(1);
    const auto isFree = [](const tMeasurementRecord& record) { return !record.installed; };
    const auto isUntouched = [&](const tMeasurementRecord& record) { return isFree(record) && !record.isChosen; };
    // A record that no program has touched is preferred. Failing that, a free one is used even if
    // a program has prepared it, and its wanted definition is overwritten. With no free record
    // left, the measurement gets no number here.
    auto record = std::ranges::find_if(records, isUntouched);
    if (record == records.end()) record = std::ranges::find_if(records, isFree);
    if (record == records.end()) return;
    record->installed = record->wanted = measurement;
}

// Brings the records in line with the instrument. Each installed measurement is looked up in the
// present list: if found, its fresh definition is stored, along with the slot where it is now; if
// not, the record becomes free but keeps what was wanted. What remains in the list belongs to no
// record and is handed to TakeIn().
void ReadBack() {
    ResolveCtrlSys();
    std::vector<tMeasDefinition> measurements;
    // Without active measurements the list stays empty, and the loop frees the records that had
    // one.
    if (CountActiveMeas()) measurements = InstalledMeasurements();
    for (tMeasurementRecord& record : EmulatedSettings().measurements) {
        if (!record.installed) continue;
        const auto isIt = [&](const tMeasDefinition& other) { return IsSameMeasurement(*record.installed, other); };
        const auto found = std::ranges::find_if(measurements, isIt);
        // Must follow the search, because the comparison reads the old definition through
        // record.installed.
        record.installed.reset();
        if (found == measurements.end()) continue;
        record.installed = *found;
        // Taken off the list so that two records can't claim the same measurement and TakeIn()
        // doesn't give it a second one.
        measurements.erase(found);
    }
    for (const tMeasDefinition& measurement : measurements) TakeIn(measurement);
}

// Suffix 0 is the immediate measurement, the first record in the array.
bool IsImmediate(const RemoteCall& call) {
    return call.Suffix(0) == 0;
}
// The records are matched with the instrument on every access, so a handler that calls it twice
// may find the contents changed. The reference itself stays good, as the array has a fixed size.
tMeasurementRecord& RecordOf(const RemoteCall& call) {
    ReadBack();
    return EmulatedSettings().measurements[call.Suffix(0)];
}

// Adds the wanted measurement and takes the last entry of the list as the one just added.
// settingsConflict comes back if it can't be added or the list is empty, and the record stays free
// then.
Happening Install(tMeasurementRecord& record) {
    if (!AddIfPossible(record.wanted)) return settingsConflict;
    const std::vector<tMeasDefinition> measurements = InstalledMeasurements();
    if (measurements.empty()) return settingsConflict;
    for (tMeasurementRecord& other : EmulatedSettings().measurements) {
        // Another record may still point to the measurement that is now the last. It gives it up
        // first, so that one measurement belongs to one record.
        if (other.installed && IsSameMeasurement(*other.installed, measurements.back())) other.installed.reset();
    }
    record.installed = measurements.back();  // the latest one
    return success;
}

// Takes over a new definition. A record without an installed measurement just remembers it until
// SetState installs it; an installed one is replaced at once in the same slot.
Happening Change(tMeasurementRecord& record, const tMeasDefinition& wanted) {
    record.isChosen = true;
    record.wanted = wanted;
    if (!record.installed) return success;
    // The definition has been stored by now, so after a conflict the record wants something other
    // than what is installed, and queries answer the wanted one.
    if (!TypesFor(wanted.source1, eMeasClient::remote).IsMember(wanted.type)) return settingsConflict;
    const int slot = record.installed->slot;
    // The wanted definition may carry another slot number; the slot in use has to go in, so that
    // the measurement is replaced where it is.
    record.wanted.slot = slot;
    ReplaceMeasurement(record.wanted);
    ResolveCtrlSys();
    // Read back from the slot after resolving, so that later comparisons in ReadBack() work with
    // what the instrument really holds.
    record.installed = MeasurementOf(slot);
    return success;
}

Happening SetState(RemoteCall& call) {
    // The immediate measurement is never installed, so it has no state to set or to ask for.
    if (IsImmediate(call)) return unknownKeyword;
    cMntCtrl* const clear[] = {&clearMeas1, &clearMeas2, &clearMeas3, &clearMeas4};
    tMeasurementRecord& record = RecordOf(call);
    // Marked even if nothing else changes, so that TakeIn() turns to untouched records first.
    record.isChosen = true;
    // Nothing to do if the state is already as asked. Past this line, on means that the record is
    // free and off means that it has a slot to clear.
    if (bool(call.Value(0)) == record.installed.has_value()) return success;
    if (call.Value(0)) return Install(record);
    // There is one clear control for each slot, so the slot number, 0 to 3, picks it. The wanted
    // definition stays, and switching on again installs the same measurement.
    clear[record.installed->slot]->Set();
    ResolveCtrlSys();
    record.installed.reset();
    return success;
}
Happening State(RemoteCall& call) {
    if (IsImmediate(call)) return unknownKeyword;
    call.Answer(RecordOf(call).installed.has_value());
    return success;
}

Happening SetType(RemoteCall& call) {
    tMeasurementRecord& record = RecordOf(call);
    tMeasDefinition wanted = record.wanted;
    wanted.type = eMeasType{call.Value(0)};
    return Change(record, wanted);
}
Happening Type(RemoteCall& call) {
    // Answers what is wanted, which exists whether or not the measurement is installed.
    AnswerWord(call, typeWords, int(RecordOf(call).wanted.type));
    return success;
}

// The template argument is the member to change, source1 or source2, so one handler serves both
// headers.
template <auto source>
Happening SetSource(RemoteCall& call) {
    const eChanId chosen{call.Value(0)};
    // Tested before the record is fetched, so a source that isn't there leaves the wanted
    // definition untouched.
    if (!IsInstalled(chosen)) return hardwareMissing;
    tMeasurementRecord& record = RecordOf(call);
    tMeasDefinition wanted = record.wanted;
    wanted.*source = chosen;
    return Change(record, wanted);
}
template <auto source>
Happening SourceOf(RemoteCall& call) {
    AnswerWord(call, shownSourceWords, Number(RecordOf(call).wanted.*source));
    return success;
}

// The index counts from 0: EDGE1 uses edge 0 and EDGE2 uses edge 1.
template <int edge>
Happening SetEdge(RemoteCall& call) {
    tMeasurementRecord& record = RecordOf(call);
    tMeasDefinition wanted = record.wanted;
    wanted.delayEdges[edge].rising = call.Value(0) != 0;
    return Change(record, wanted);
}
template <int edge>
Happening EdgeOf(RemoteCall& call) {
    AnswerWord(call, edgeWords, RecordOf(call).wanted.delayEdges[edge].rising);
    return success;
}
Happening DelaySetup(RemoteCall& call) {
    const auto& edges = RecordOf(call).wanted.delayEdges;
    const auto word = [](const tDelayEdge& edge) { return edge.rising ? "RIS" : "FALL"; };
    // Joins the direction and both edges in one answer, for example "FORW;RIS;FALL".
    call.Answer(std::string("FORW;") + word(edges[0]) + ";" + word(edges[1]));
    return success;
}
Happening Direction(RemoteCall& call) {
    // Forwards is the one direction that the command accepts, so the answer is fixed.
    call.Answer("FORW");
    return success;
}

// --- Results

constexpr std::string_view noValue = "9.9E+37";

// The immediate measurement is made now from its wanted definition. A numbered one needs an
// installed measurement, whose latest result is read from its slot after waiting for results;
// without one the answer is noValue.
std::string ValueOf(RemoteCall& call) {
    const tMeasurementRecord& record = RecordOf(call);
    if (IsImmediate(call)) return MeasureNow(record.wanted);
    if (!record.installed) return std::string(noValue);
    return StatisticOf(ResultOf(record.installed->slot, AwaitResults()), latest);
}

// Without a value there is an answer all the same, and an error that says so.
Happening Value(RemoteCall& call) {
    const std::string text = ValueOf(call);
    // The comparison is one of text, so a missing value is recognized just by the exact spelling
    // of noValue. The numbered measurements answer it without an error.
    if (IsImmediate(call) && text == noValue) call.Status().Report(settingsConflict);
    call.Answer(text);
    return success;
}
// Gives two answers, the value and whether there is one: 1, or 0 along with noValue.
Happening data(RemoteCall& call) {
    const std::string text = ValueOf(call);
    call.Answer(text);
    call.Answer(text != noValue);
    return success;
}

// Statistics exist for installed measurements; the immediate one and free records answer 0. The
// inner call goes to the overload that takes a result and a kind of statistic.
template <eStatistic wanted>
Happening StatisticOf(RemoteCall& call) {
    const tMeasurementRecord& record = RecordOf(call);
    if (IsImmediate(call) || !record.installed) return AnswerZero(call);
    call.Answer(StatisticOf(ResultOf(record.installed->slot, AwaitResults()), wanted));
    return success;
}

// The unit itself isn't stored. The command just reports whether there is a value that could have
// one, and ValueOf() measures or waits for results to find that out.
Happening SetUnit(RemoteCall& call) {
    if (IsImmediate(call)) return unknownKeyword;
    return ValueOf(call) == noValue ? settingsConflict : success;
}
Happening Unit(RemoteCall& call) {
    call.Answer(" ");
    return success;
}

// --- Thresholds: those of all sources together

constexpr Word methodWords[] = {{"ABSolute", int(eThresholdDef::absolute)}, {"PERCent", int(eThresholdDef::percent)}};

// Functions have parts of their amplitude alone.
template <typename Set>
void ForAllSources(eThresholdDef type, Set set) {
    for (int source = 0; source < kSources; ++source) {
        const bool isFunction = kFunctions.IsMember(eChanId{source});
        // Passes over sources without thresholds, and over functions when the threshold is
        // absolute, so a command for absolute levels leaves the functions as they were.
        if (!HasMeasThresholds(eChanId{source}) || (isFunction && type == eThresholdDef::absolute)) continue;
        set(source);
    }
}
// Setters write to many sources but a query has one answer, so the queries take the source of the
// immediate measurement.
int MeasuredSource() {
    return Number(EmulatedSettings().measurements[0].wanted.source1);
}

Happening SetMethod(RemoteCall& call) {
    const eThresholdDef type{call.Value(0)};
    ForAllSources(type, [type](int source) { measDefThresholdType.Set(type, source); });
    return success;
}
Happening Method(RemoteCall& call) {
    call.Answer(measDefThresholdType.Get(MeasuredSource()));
    return success;
}

// The type is just the filter for ForAllSources() and doesn't switch the method: setting a
// percentage while absolute levels count changes a value that is used later.
template <eThresholdDef type, auto& setting>
Happening SetLevel(RemoteCall& call) {
    ForAllSources(type, [&call](int source) { setting.Set(call.Number(0), source); });
    return success;
}
template <auto& setting>
Happening Level(RemoteCall& call) {
    AnswerNumber(call, setting.Get(MeasuredSource()));
    return success;
}

// Of each kind the upper, the lower and the middle one, which counts for the second source, too.
Happening Thresholds(RemoteCall& call) {
    const int source = MeasuredSource();
    std::string text = measDefThresholdType.Get(source) == eThresholdDef::absolute ? "ABS" : "PERC";
    // Eight numbers follow the method: absolute top, bottom, middle and middle again, then the
    // same for percent. A program finds them by their place, so the order must stay.
    for (const cF64Ctrl* setting :
         {&measDefThresholdAbsoluteTop, &measDefThresholdAbsoluteBot, &measDefThresholdAbsoluteMid,
          &measDefThresholdAbsoluteMid, &measDefThresholdPercentTop, &measDefThresholdPercentBot,
          &measDefThresholdPercentMid, &measDefThresholdPercentMid}) {
        // A sign, three digits with a point and an exponent of up to three digits fit easily: 0.5
        // becomes ";5.00E-01".
        char number[24];
        std::snprintf(number, sizeof number, ";%.2E", setting->Get(source));
        text += number;
    }
    call.Answer(text);
    return success;
}

template <eThresholdDef type, auto& setting>
constexpr CommandRow Threshold(const char* header) {
    // Absolute thresholds accept the level parameter, percentages a plain number. The type is
    // known at compile time, so the row stays a constant.
    return {header, Set(SetLevel<type, setting>, type == eThresholdDef::absolute ? RealLevel : Real),
            Get(Level<setting>)};
}

// IMMed and MEAS<n> share the rows, and handlers tell them apart with IsImmediate(). Handlers that
// need an installed measurement therefore have to deal with suffix 0 themselves.
constexpr CommandRow measurementRows[] = {
    {":MEASUrement:IMMed|MEAS<n>:COUNt", Get(StatisticOf<count>)},
    {":MEASUrement:IMMed|MEAS<n>:DATa", Get(data)},
    {":MEASUrement:IMMed|MEAS<n>:DELay", Get(DelaySetup)},
    {":MEASUrement:IMMed|MEAS<n>:DELay:DIREction", Ignored(OneOf(forwardsWord)), Get(Direction)},
    {":MEASUrement:IMMed|MEAS<n>:DELay:EDGE1", Set(SetEdge<0>, OneOf(edgeWords)), Get(EdgeOf<0>)},
    {":MEASUrement:IMMed|MEAS<n>:DELay:EDGE2", Set(SetEdge<1>, OneOf(edgeWords)), Get(EdgeOf<1>)},
    {":MEASUrement:IMMed|MEAS<n>:MAXimum", Get(StatisticOf<maximum>)},
    {":MEASUrement:IMMed|MEAS<n>:MEAN", Get(StatisticOf<mean>)},
    {":MEASUrement:IMMed|MEAS<n>:MINImum", Get(StatisticOf<minimum>)},
    {":MEASUrement:IMMed|MEAS<n>:SOUrce", Set(SetSource<&tMeasDefinition::source1>, OneOf(shownSourceWords)),
     Get(SourceOf<&tMeasDefinition::source1>)},
    {":MEASUrement:IMMed|MEAS<n>:SOURCE2", Set(SetSource<&tMeasDefinition::source2>, OneOf(shownSourceWords)),
     Get(SourceOf<&tMeasDefinition::source2>)},
    {":MEASUrement:IMMed|MEAS<n>:STATE", Set(SetState, Boolean), Get(State)},
    {":MEASUrement:IMMed|MEAS<n>:STDdev", Get(StatisticOf<deviation>)},
    {":MEASUrement:IMMed|MEAS<n>:TYPe", Set(SetType, OneOf(typeWords)), Get(Type)},
    {":MEASUrement:IMMed|MEAS<n>:UNIts", Set(SetUnit, String), Get(Unit)},
    {":MEASUrement:IMMed|MEAS<n>:VALue", Get(Value)},
    {":MEASUrement:INDICators:STATE", Set(Remember<&tEmulatedSettings::showsIndicators>, Boolean),
     Get(Remembered<&tEmulatedSettings::showsIndicators>)},
    {":MEASUrement:REFLevel", Get(Thresholds)},
    Threshold<eThresholdDef::absolute, measDefThresholdAbsoluteTop>(":MEASUrement:REFLevel:ABSolute:HIGH"),
    Threshold<eThresholdDef::absolute, measDefThresholdAbsoluteBot>(":MEASUrement:REFLevel:ABSolute:LOW"),
    Threshold<eThresholdDef::absolute, measDefThresholdAbsoluteMid>(":MEASUrement:REFLevel:ABSolute:MID"),
    {":MEASUrement:REFLevel:METHod", Set(SetMethod, OneOf(methodWords)), Get(Method, OneOf(methodWords))},
    Threshold<eThresholdDef::percent, measDefThresholdPercentTop>(":MEASUrement:REFLevel:PERCent:HIGH"),
    Threshold<eThresholdDef::percent, measDefThresholdPercentBot>(":MEASUrement:REFLevel:PERCent:LOW"),
    Threshold<eThresholdDef::percent, measDefThresholdPercentMid>(":MEASUrement:REFLevel:PERCent:MID"),
    {":MEASUrement:SNAPShot", Control(measAll), none},
};

}  // namespace

// Bound to the rows at compile time, so no other file's start-up code can find it empty.
constinit const cCommandTree::Table emulatedMeasurements = measurementRows;

}  // namespace orvista
