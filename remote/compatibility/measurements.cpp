#include "remote/commands/measurements.h"

#include <algorithm>
#include <cstdio>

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
constexpr Word edgeWords[] = {{"RISe", 1}, {"FALL", 0}};
constexpr Word forwardsWord[] = {{"FORWards", 0}};

// --- The records. Each stays with the measurement that it has installed, wherever that moves among the instrument's
// slots; what the panel or other programs install appears in the records that are free.

void takeIn(const tMeasDefinition& measurement) {
    const auto records = std::span(EmulatedSettings().measurements).subspan(1);
    const auto isFree = [](const tMeasurementRecord& record) { return !record.installed; };
    const auto isUntouched = [&](const tMeasurementRecord& record) { return isFree(record) && !record.isChosen; };
    auto record = std::ranges::find_if(records, isUntouched);
    if (record == records.end()) record = std::ranges::find_if(records, isFree);
    if (record == records.end()) return;
    record->installed = record->wanted = measurement;
}

void readBack() {
    ResolveCtrlSys();
    std::vector<tMeasDefinition> measurements;
    if (countActiveMeas()) measurements = InstalledMeasurements();
    for (tMeasurementRecord& record : EmulatedSettings().measurements) {
        if (!record.installed) continue;
        const auto isIt = [&](const tMeasDefinition& other) { return IsSameMeasurement(*record.installed, other); };
        const auto found = std::ranges::find_if(measurements, isIt);
        record.installed.reset();
        if (found == measurements.end()) continue;
        record.installed = *found;
        measurements.erase(found);
    }
    for (const tMeasDefinition& measurement : measurements) takeIn(measurement);
}

bool isImmediate(const RemoteCall& call) {
    return call.suffix(0) == 0;
}
tMeasurementRecord& recordOf(const RemoteCall& call) {
    readBack();
    return EmulatedSettings().measurements[call.suffix(0)];
}

Happening install(tMeasurementRecord& record) {
    if (!AddIfPossible(record.wanted)) return settingsConflict;
    const std::vector<tMeasDefinition> measurements = InstalledMeasurements();
    if (measurements.empty()) return settingsConflict;
    for (tMeasurementRecord& other : EmulatedSettings().measurements) {
        if (other.installed && IsSameMeasurement(*other.installed, measurements.back())) other.installed.reset();
    }
    record.installed = measurements.back();  // the latest one
    return success;
}

Happening change(tMeasurementRecord& record, const tMeasDefinition& wanted) {
    record.isChosen = true;
    record.wanted = wanted;
    if (!record.installed) return success;
    if (!TypesFor(wanted.source1, eMeasClient::remote).IsMember(wanted.type)) return settingsConflict;
    const int slot = record.installed->slot;
    record.wanted.slot = slot;
    ReplaceMeasurement(record.wanted);
    ResolveCtrlSys();
    record.installed = MeasurementOf(slot);
    return success;
}

Happening setState(RemoteCall& call) {
    if (isImmediate(call)) return unknownKeyword;
    cMntCtrl* const clear[] = {&clearMeas1, &clearMeas2, &clearMeas3, &clearMeas4};
    tMeasurementRecord& record = recordOf(call);
    record.isChosen = true;
    if (bool(call.value(0)) == record.installed.has_value()) return success;
    if (call.value(0)) return install(record);
    clear[record.installed->slot]->Set();
    ResolveCtrlSys();
    record.installed.reset();
    return success;
}
Happening state(RemoteCall& call) {
    if (isImmediate(call)) return unknownKeyword;
    call.answer(recordOf(call).installed.has_value());
    return success;
}

Happening setType(RemoteCall& call) {
    tMeasurementRecord& record = recordOf(call);
    tMeasDefinition wanted = record.wanted;
    wanted.type = eMeasType{call.value(0)};
    return change(record, wanted);
}
Happening type(RemoteCall& call) {
    AnswerWord(call, typeWords, int(recordOf(call).wanted.type));
    return success;
}

template <auto source>
Happening setSource(RemoteCall& call) {
    const eChanId chosen{call.value(0)};
    if (!IsInstalled(chosen)) return hardwareMissing;
    tMeasurementRecord& record = recordOf(call);
    tMeasDefinition wanted = record.wanted;
    wanted.*source = chosen;
    return change(record, wanted);
}
template <auto source>
Happening sourceOf(RemoteCall& call) {
    AnswerWord(call, shownSourceWords, Number(recordOf(call).wanted.*source));
    return success;
}

template <int edge>
Happening setEdge(RemoteCall& call) {
    tMeasurementRecord& record = recordOf(call);
    tMeasDefinition wanted = record.wanted;
    wanted.delayEdges[edge].rising = call.value(0) != 0;
    return change(record, wanted);
}
template <int edge>
Happening edgeOf(RemoteCall& call) {
    AnswerWord(call, edgeWords, recordOf(call).wanted.delayEdges[edge].rising);
    return success;
}
Happening delaySetup(RemoteCall& call) {
    const auto& edges = recordOf(call).wanted.delayEdges;
    const auto word = [](const tDelayEdge& edge) { return edge.rising ? "RIS" : "FALL"; };
    call.answer(std::string("FORW;") + word(edges[0]) + ";" + word(edges[1]));
    return success;
}
Happening direction(RemoteCall& call) {
    call.answer("FORW");
    return success;
}

// --- Results

constexpr std::string_view noValue = "9.9E+37";

std::string valueOf(RemoteCall& call) {
    const tMeasurementRecord& record = recordOf(call);
    if (isImmediate(call)) return MeasureNow(record.wanted);
    if (!record.installed) return std::string(noValue);
    return StatisticOf(ResultOf(record.installed->slot, AwaitResults()), latest);
}

// Without a value there is an answer all the same, and an error that says so.
Happening value(RemoteCall& call) {
    const std::string text = valueOf(call);
    if (isImmediate(call) && text == noValue) call.status().Report(settingsConflict);
    call.answer(text);
    return success;
}
Happening data(RemoteCall& call) {
    const std::string text = valueOf(call);
    call.answer(text);
    call.answer(text != noValue);
    return success;
}

template <eStatistic wanted>
Happening statisticOf(RemoteCall& call) {
    const tMeasurementRecord& record = recordOf(call);
    if (isImmediate(call) || !record.installed) return answerZero(call);
    call.answer(StatisticOf(ResultOf(record.installed->slot, AwaitResults()), wanted));
    return success;
}

Happening setUnit(RemoteCall& call) {
    if (isImmediate(call)) return unknownKeyword;
    return valueOf(call) == noValue ? settingsConflict : success;
}
Happening unit(RemoteCall& call) {
    call.answer(" ");
    return success;
}

// --- Thresholds: those of all sources together

constexpr Word methodWords[] = {{"ABSolute", int(eThresholdDef::absolute)}, {"PERCent", int(eThresholdDef::percent)}};

// Functions have parts of their amplitude alone.
template <typename Set>
void forAllSources(eThresholdDef type, Set set) {
    for (int source = 0; source < kSources; ++source) {
        const bool isFunction = kFunctions.IsMember(eChanId{source});
        if (!HasMeasThresholds(eChanId{source}) || (isFunction && type == eThresholdDef::absolute)) continue;
        set(source);
    }
}
int measuredSource() {
    return Number(EmulatedSettings().measurements[0].wanted.source1);
}

Happening setMethod(RemoteCall& call) {
    const eThresholdDef type{call.value(0)};
    forAllSources(type, [type](int source) { measDefThresholdType.Set(type, source); });
    return success;
}
Happening method(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(measDefThresholdType.Get(measuredSource()));
    return success;
}

template <eThresholdDef type, auto& setting>
Happening setLevel(RemoteCall& call) {
    forAllSources(type, [&call](int source) { setting.Set(call.number(0), source); });
    return success;
}
template <auto& setting>
Happening level(RemoteCall& call) {
    ResolveCtrlSys();
    AnswerNumber(call, setting.Get(measuredSource()));
    return success;
}

// Of each kind the upper, the lower and the middle one, which counts for the second source, too.
Happening thresholds(RemoteCall& call) {
    ResolveCtrlSys();
    const int source = measuredSource();
    std::string text = measDefThresholdType.Get(source) == eThresholdDef::absolute ? "ABS" : "PERC";
    for (const cF64Ctrl* setting :
         {&measDefThresholdAbsoluteTop, &measDefThresholdAbsoluteBot, &measDefThresholdAbsoluteMid,
          &measDefThresholdAbsoluteMid, &measDefThresholdPercentTop, &measDefThresholdPercentBot,
          &measDefThresholdPercentMid, &measDefThresholdPercentMid}) {
        char number[24];
        std::snprintf(number, sizeof number, ";%.2E", setting->Get(source));
        text += number;
    }
    call.answer(text);
    return success;
}

template <eThresholdDef type, auto& setting>
constexpr CommandRow threshold(const char* header) {
    return {header, set(setLevel<type, setting>, type == eThresholdDef::absolute ? RealLevel : Real),
            get(level<setting>)};
}

constexpr CommandRow measurementRows[] = {
    {":MEASUrement:IMMed|MEAS<n>:COUNt", get(statisticOf<count>)},
    {":MEASUrement:IMMed|MEAS<n>:DATa", get(data)},
    {":MEASUrement:IMMed|MEAS<n>:DELay", get(delaySetup)},
    {":MEASUrement:IMMed|MEAS<n>:DELay:DIREction", ignored(words(forwardsWord)), get(direction)},
    {":MEASUrement:IMMed|MEAS<n>:DELay:EDGE1", set(setEdge<0>, words(edgeWords)), get(edgeOf<0>)},
    {":MEASUrement:IMMed|MEAS<n>:DELay:EDGE2", set(setEdge<1>, words(edgeWords)), get(edgeOf<1>)},
    {":MEASUrement:IMMed|MEAS<n>:MAXimum", get(statisticOf<maximum>)},
    {":MEASUrement:IMMed|MEAS<n>:MEAN", get(statisticOf<mean>)},
    {":MEASUrement:IMMed|MEAS<n>:MINImum", get(statisticOf<minimum>)},
    {":MEASUrement:IMMed|MEAS<n>:SOUrce", set(setSource<&tMeasDefinition::source1>, words(shownSourceWords)),
     get(sourceOf<&tMeasDefinition::source1>)},
    {":MEASUrement:IMMed|MEAS<n>:SOURCE2", set(setSource<&tMeasDefinition::source2>, words(shownSourceWords)),
     get(sourceOf<&tMeasDefinition::source2>)},
    {":MEASUrement:IMMed|MEAS<n>:STATE", set(setState, Boolean), get(state)},
    {":MEASUrement:IMMed|MEAS<n>:STDdev", get(statisticOf<deviation>)},
    {":MEASUrement:IMMed|MEAS<n>:TYPe", set(setType, words(typeWords)), get(type)},
    {":MEASUrement:IMMed|MEAS<n>:UNIts", set(setUnit, String), get(unit)},
    {":MEASUrement:IMMed|MEAS<n>:VALue", get(value)},
    {":MEASUrement:INDICators:STATE", set(remember<&tEmulatedSettings::showsIndicators>, Boolean),
     get(remembered<&tEmulatedSettings::showsIndicators>)},
    {":MEASUrement:REFLevel", get(thresholds)},
    threshold<eThresholdDef::absolute, measDefThresholdAbsoluteTop>(":MEASUrement:REFLevel:ABSolute:HIGH"),
    threshold<eThresholdDef::absolute, measDefThresholdAbsoluteBot>(":MEASUrement:REFLevel:ABSolute:LOW"),
    threshold<eThresholdDef::absolute, measDefThresholdAbsoluteMid>(":MEASUrement:REFLevel:ABSolute:MID"),
    {":MEASUrement:REFLevel:METHod", set(setMethod, words(methodWords)), get(method, words(methodWords))},
    threshold<eThresholdDef::percent, measDefThresholdPercentTop>(":MEASUrement:REFLevel:PERCent:HIGH"),
    threshold<eThresholdDef::percent, measDefThresholdPercentBot>(":MEASUrement:REFLevel:PERCent:LOW"),
    threshold<eThresholdDef::percent, measDefThresholdPercentMid>(":MEASUrement:REFLevel:PERCent:MID"),
    {":MEASUrement:SNAPShot", control(measAll), none},
};

}  // namespace

constinit const cCommandTree::Table emulatedMeasurements = measurementRows;

}  // namespace orvista
