/*
 * Keeps the latest measurement results under one lock and hands marker and math results on to the
 * stores that own them. The analyzer reports results one by one and then calls the matching
 * Complete method, which signals the event that makes readouts redraw. Readers get copies through
 * Slot and Snapshot, so they hold no lock while they format or show them. The settings reshape the
 * same slots when measurements are moved or statistics restart. The single instance installs
 * itself as the analyzer's receiver while the program starts.
 */
#include "settings/measurement/results.h"

#include <mutex>

#include "hardware/records/run_state.h"
#include "runtime/hooks/event_handlers.h"
#include "runtime/number_text.h"
#include "settings/marker/results.h"
#include "settings/math/math_controls.h"
#include "settings/math/results.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/power/power_controls.h"

namespace orvista {

namespace {

using namespace ctrl;

// Built at the first call, so start-up code in other files may use it whatever the order of
// initialisation.
cMeasAnalyzerResults& Instance() {
    static cMeasAnalyzerResults results;
    return results;
}
// The comma expression runs Install during static initialisation; the variable exists just to
// carry the call, hence maybe_unused.
[[maybe_unused]] const bool installed = (Install<cAnalysisResults>(&Instance()), true);

// Readouts name the setting whose result they show.
const cEventHandler measured(Os::eEvent::measurements, [] {
    for (cCtrl* slot : {&meas1Alg, &meas2Alg, &meas3Alg, &meas4Alg}) slot->GuiMark();
    return eEventOutcome::redraw;
});

// Nothing in it may point to what is the analyzer's.
tMeasResult Copy(const tMeasResult& result) {
    // Whoever reads a slot therefore finds no definition in it and must take type and source from
    // MeasurementOf, as Titles does.
    tMeasResult copy = result;
    copy.definition = nullptr;
    copy.history = nullptr;
    return copy;
}

// What a slot holds before its first result: at the start, and when MoveSlots marks it as new.
tMeasResult Incomplete() {
    tMeasResult result;
    result.status = eMeasStatus::incomplete;
    return result;
}

// A status without an entry gives an empty text.
std::string StatusText(eMeasStatus status) {
    const tEnumEntry* entry = FindEntry(measStatusValues, int(status));
    return entry ? std::string(entry->text.text) : std::string();
}

std::string Units(const tUnit& unit) {
    return FormatUnitsText(unit, eUnitSpelling::plainSymbol);
}

}  // namespace

cMeasAnalyzerResults& MeasAnalyzerResults() {
    return Instance();
}

cMeasAnalyzerResults::cMeasAnalyzerResults() {
    mSlots.fill(Incomplete());
}

void cMeasAnalyzerResults::ReportMeasResults(const tMeasResult& result) {
    // The slot number comes from the definition, which the stored copy no longer has.
    const int slot = result.definition->slot;
    if (slot < 0 || slot >= slots) return;
    // The markers get the original result, with its pointers still set, and get it before the lock
    // is taken, so this lock isn't held during a call into another store.
    if (slot == GetTrackedMeasSlot()) MarkerAnalyzerResults().ReportTrackedMeasResults(result);
    const std::scoped_lock lock(mLock);
    mSlots[slot] = Copy(result);
}

// The markers are told too, because a tracked measurement may have reached them through
// ReportMeasResults.
void cMeasAnalyzerResults::ReportMeasResultsComplete() {
    Os::SignalEvent(Os::eEvent::measurements);
    MarkerAnalyzerResults().ReportMarkerResultsComplete();
}

void cMeasAnalyzerResults::ReportMeasAllResults(const tMeasResult& result) {
    const std::scoped_lock lock(mLock);
    mSnapshot.source = result.definition->source1;
    // Kept by type, so a further pass replaces the earlier result and the map doesn't grow.
    mSnapshot.results[result.definition->type] = Copy(result);
}

void cMeasAnalyzerResults::ReportMeasAllResultsComplete() {
    {
        // The inner block ends the lock before the event is signalled, so a handler that calls
        // Snapshot needn't wait for this thread.
        const std::scoped_lock lock(mLock);
        ++mSnapshot.passes;
    }
    Os::SignalEvent(Os::eEvent::allMeasurements);
}

void cMeasAnalyzerResults::ReportMarkerResults(const tMarkerReport& report) {
    MarkerAnalyzerResults().ReportMarkerResults(report);
}

void cMeasAnalyzerResults::ReportMarkerResultsComplete() {
    MarkerAnalyzerResults().ReportMarkerResultsComplete();
}

void cMeasAnalyzerResults::ReportMathResults(const tMathReport& report) {
    MathAnalyzerResults().ReportMathResults(report);
}

void cMeasAnalyzerResults::ReportMathResultsComplete() {
    MathAnalyzerResults().ReportMathResultsComplete();
}

void cMeasAnalyzerResults::FillPowerParameters(tMeasDefinition& definition) {
    tPowerParameters& power = definition.power;
    power.inputVoltage = pwrVoltSrc1;
    power.outputVoltage = pwrVoltSrc2;
    power.inputCurrent = pwrCurrSrc1;
    power.outputCurrent = pwrCurrSrc2;
    // For acToDc this gives inputIsDc false and outputIsDc true; for dcToAc it is the other way
    // round.
    power.inputIsDc = pwrEffIo == ePwrIo::dcToDc || pwrEffIo == ePwrIo::dcToAc;
    power.outputIsDc = pwrEffIo == ePwrIo::dcToDc || pwrEffIo == ePwrIo::acToDc;
    power.steadyLevel = pwrTransientSteadyVolt;
    // The setting is in percent, the parameter a fraction: 10 becomes 0.1.
    power.tolerance = pwrOvershoot / 100.0;
    for (int function = 0; function < 2; ++function)
        power.functions[std::size_t(function)] = {funcOp[function], funcSrc1[function], funcSrc2[function]};
    // The switching frequency comes from an installed counter on the definition's second source,
    // if its result is ok. With several such counters the last slot wins; with none the field
    // keeps what it had.
    for (int slot = 0; slot < CountActiveMeas(); ++slot) {
        const tMeasDefinition measured = MeasurementOf(slot);
        if (measured.type != eMeasType::counter || measured.source1 != definition.source2) continue;
        if (const tMeasResult counted = Slot(slot); counted.status == eMeasStatus::ok)
            power.switchingFrequency = counted.value;
    }
}

// `at` throws for a slot outside 0 to 3; a negative number becomes a huge index and throws too.
tMeasResult cMeasAnalyzerResults::Slot(int slot) const {
    const std::scoped_lock lock(mLock);
    return mSlots.at(std::size_t(slot));
}

tMeasSnapshot cMeasAnalyzerResults::Snapshot() const {
    const std::scoped_lock lock(mLock);
    return mSnapshot;
}

void cMeasAnalyzerResults::SetStatus(int slot, eMeasStatus status) {
    const std::scoped_lock lock(mLock);
    mSlots.at(std::size_t(slot)).status = status;
}

void cMeasAnalyzerResults::MoveSlots(const std::array<int, slots>& from) {
    const std::scoped_lock lock(mLock);
    // Works from a copy, since slots are overwritten while others still need them. After slot 0 is
    // cleared, from = {1, 2, 3, -1} moves three results down by one and leaves slot 3 incomplete.
    // Entries that aren't negative must be below 4, as they aren't checked.
    const std::array<tMeasResult, slots> results = mSlots;
    for (std::size_t slot = 0; slot < slots; ++slot)
        mSlots[slot] = from[slot] < 0 ? Incomplete() : results[std::size_t(from[slot])];
}

void cMeasAnalyzerResults::ClearStats() {
    const std::scoped_lock lock(mLock);
    // Value and status stay; just the two sets of statistics start again.
    for (tMeasResult& result : mSlots) result.all = result.recent = {};
}

void cMeasAnalyzerResults::ClearSnapshot() {
    RunState().Clear(eRunFlag::measureAll);
    const std::scoped_lock lock(mLock);
    // Clearing a snapshot without results signals nothing, so there is no needless redraw.
    if (!mSnapshot.results.empty()) Os::SignalEvent(Os::eEvent::allMeasurements);
    mSnapshot = {};
}

// --- As text

std::string cMeasAnalyzerResults::Titles() const {
    // Each entry starts with a space and ends with a comma, the last one too. Values walks the
    // same slots in the same order, so the columns match.
    std::string line;
    for (int slot = 0; slot < CountActiveMeas(); ++slot) {
        const tEnumEntry* type = FindMeasType(MeasurementOf(slot).type);
        line.append(" ").append(type ? type->text.text : "").append(" (").append(Units(Slot(slot).unit)).append("),");
    }
    return line + "\n";
}

std::string cMeasAnalyzerResults::Values() const {
    std::string line;
    for (int slot = 0; slot < CountActiveMeas(); ++slot) {
        const tMeasResult result = Slot(slot);
        line += StatusText(result.status);
        // Relies on the order of eMeasStatus: up to aboveScreen a number follows the status text,
        // beyond it the text stands alone.
        if (result.status <= eMeasStatus::aboveScreen)
            line += FormatNumber(result.value, result.resolution, 0, resultText);
        line += ",";
    }
    return line + "\n";
}

}  // namespace orvista
