// The slots' settings are set by the routines here and by setups, by nobody else.
#include "settings/measurement/installed_measurements.h"

#include <algorithm>

#include "hardware/records/analyzer.h"
#include "hardware/records/run_state.h"
#include "hardware/records/signal_path.h"
#include "runtime/hooks/hooks.h"
#include "settings/channel/sources.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/counter_measurement.h"
#include "settings/measurement/measurement_types.h"
#include "settings/measurement/results.h"

namespace orvista::ctrl {

namespace {

using tMeasList = std::vector<tMeasDefinition>;
constexpr int isNew = -1;  // the slot of a measurement that has none yet

// Written by EffInstallMeas alone, so it follows a change of the slots only when that has run.
int trackedSlot = -1;
bool isMeasuring = false;  // the analyzer has measurements

void FillSlot(int slot, const tMeasDefinition& definition) {
    const tMeasSlotCtrls ctrls = GetMeasSlotCtrls(slot);
    const auto& [edge1, edge2] = definition.delayEdges;
    ctrls.source1.Set(definition.source1);
    ctrls.source2.Set(definition.source2);
    ctrls.slope1.Set(edge1.rising ? eSlope::positive : eSlope::negative);
    ctrls.slope2.Set(edge2.rising ? eSlope::positive : eSlope::negative);
    ctrls.count1.Set(std::uint32_t(edge1.number));
    ctrls.count2.Set(std::uint32_t(edge2.number));
    // The type marks a slot as used: InstalledMeasurements skips those with none. It is set last,
    // when sources and edges are in place.
    ctrls.type.Set(definition.type);
}

// Results and statistics go with their measurements.
void FillSlots(const tMeasList& measurements) {
    HaltSigPath();
    Analyzer().RequestAnalysis();
    // For each slot, the one its measurement had before, or isNew. If slots 0 to 2 are in use and
    // slot 1 is cleared, the list holds the old slots 0 and 2, and this becomes {0, 2, -1, -1}:
    // the third measurement moves up to slot 1 with its results.
    std::array<int, measSlots> from;
    for (int slot = 0; slot < measSlots; ++slot) {
        const bool used = slot < int(measurements.size());
        from[slot] = used ? measurements[slot].slot : isNew;
        // All four slots are written each time, so the used ones stay together at the front.
        // Definitions past the fourth would be dropped; callers keep the list short enough.
        FillSlot(slot, used ? measurements[slot] : tMeasDefinition{.source1 = eChanId::none});
    }
    MeasAnalyzerResults().MoveSlots(from);
}

template <class Condition>
void ClearThose(const Condition& condition) {
    tMeasList measurements = InstalledMeasurements();
    // Without a match nothing is halted or rewritten, and the mode stays as it is.
    if (std::erase_if(measurements, condition) == 0) return;
    FillSlots(measurements);
    if (measurements.empty()) measMode.Set(eMeasMode::off);
}

// What a source shows when somebody just switches measurements on.
std::vector<eMeasType> FirstTypes(eChanId source) {
    // The order matters: the last type lands in the highest slot, and the markers follow that one
    // if it can be measured. For an analog channel this is peakToPeak, in slot 1.
    switch (KindOf(source)) {
        case eSourceKind::analog:
            return {eMeasType::frequency, eMeasType::peakToPeak};
        case eSourceKind::digitalBit:
            return {eMeasType::frequency};
        case eSourceKind::function:
            if (funcOp[IndexInKind(source)] == eFiltType::fft) return {eMeasType::maximum};
            return {eMeasType::peakToPeak};
        case eSourceKind::reference:
            return {eMeasType::peakToPeak};
        default:
            return {eMeasType::counter};
    }
}

// Why it can't be measured with the settings as they are; ok: it can.
eMeasStatus Check(const tMeasDefinition& definition) {
    // The wider choice for remote programs is used even for what the panel installed, since a slot
    // may hold a type that no menu offers, such as one of a power analysis.
    const auto fits = [&](eChanId source) { return TypesFor(source, eMeasClient::remote).IsMember(definition.type); };
    // The external input counts as shown without a look at its switch.
    const auto isShown = [](eChanId source) { return source == eChanId::ext || IsSourceOn(source); };
    const bool hasSecond = definition.source2 != eChanId::none;
    // The second channel of a current probe has no such types by itself.
    if (!fits(definition.source1) || (hasSecond && !IsDualType(definition.type) && !fits(definition.source2)))
        return eMeasStatus::undefined;
    // A type that doesn't fit has been turned down before this, so a source that is off gives
    // noSignal only if it could have the measurement. A counter in TV trigger mode is undefined
    // even if its channel is off.
    return isShown(definition.source1) && (!hasSecond || isShown(definition.source2)) ? eMeasStatus::ok
                                                                                      : eMeasStatus::noSignal;
}

// What a slot's type control accepts at all. Whether the type suits the source at the moment is
// left to Check.
constexpr cSet<eMeasType> InstallableTypes() {
    cSet<eMeasType> types = cSet<eMeasType>::All();
    types.Remove(eMeasType::extinctionRatio);
    types.Remove(eMeasType::callback);
    return types;
}

// clang-format off
cEnumCtrl<eChanId>::Definition Source(int index, const char* name, const char* label) {
    return {.group = Group::meas, .index = index, .name = name, .label = label, .initial = eChanId::none,
            .mayBeEmpty = true, .keepsEmpty = true, .attributes = noLimitMessage};
}
cEnumCtrl<eMeasType>::Definition Type(int index, const char* name, const char* label) {
    return {.group = Group::meas, .index = index, .name = name, .label = label, .initial = eMeasType::none,
            .allowed = InstallableTypes(), .mayBeEmpty = true, .keepsEmpty = true, .attributes = noLimitMessage};
}
cEnumCtrl<eSlope>::Definition Slope(int index, const char* name, const char* label) {
    return {.group = Group::meas, .index = index, .name = name, .label = label, .initial = eSlope::positive,
            .allowed = {eSlope::negative, eSlope::positive}, .mayBeEmpty = true, .keepsEmpty = true,
            .attributes = noLimitMessage};
}
cUi32Ctrl::Definition Count(int index, const char* name, const char* label) {
    return {.group = Group::meas, .index = index, .name = name, .label = label, .limits = {0, 1000, 1}, .digits = 4,
            .attributes = noLimitMessage};
}
// clang-format on

}  // namespace

// Hands out references, so setting a member changes the control itself. Every number outside 0 to
// 3 leads to the next measurement, and that includes isNew: a definition without a slot must not
// be used to find its controls here.
tMeasSlotCtrls GetMeasSlotCtrls(int slot) {
    switch (slot) {
        case 0:
            return {meas1Src1, meas1Src2, meas1Src1Slope, meas1Src2Slope, meas1Alg, Meas1Src1Count, Meas1Src2Count};
        case 1:
            return {meas2Src1, meas2Src2, meas2Src1Slope, meas2Src2Slope, meas2Alg, Meas2Src1Count, Meas2Src2Count};
        case 2:
            return {meas3Src1, meas3Src2, meas3Src1Slope, meas3Src2Slope, meas3Alg, Meas3Src1Count, Meas3Src2Count};
        case 3:
            return {meas4Src1, meas4Src2, meas4Src1Slope, meas4Src2Slope, meas4Alg, Meas4Src1Count, Meas4Src2Count};
        default:
            return {nextMeasSrc1, nextMeasSrc2,      nextMeasSrc1Slope, nextMeasSrc2Slope,
                    nextMeasAlg,  nextMeasSrc1Count, nextMeasSrc2Count};
    }
}

tMeasDefinition MeasurementOf(int slot) {
    const tMeasSlotCtrls ctrls = GetMeasSlotCtrls(slot);
    // The next measurement gets isNew instead of its place 4, so that FillSlots doesn't look for
    // earlier results of it.
    tMeasDefinition definition{.type = ctrls.type, .source1 = ctrls.source1, .slot = slot == nextMeas ? isNew : slot};
    // The control of the second source may still hold an earlier choice. Leaving it out for types
    // with one source keeps it from making two equal measurements look different.
    if (TakesTwoSources(definition.type)) definition.source2 = ctrls.source2;
    definition.delayEdges[0] = {int(ctrls.count1), ctrls.slope1 == eSlope::positive};
    definition.delayEdges[1] = {int(ctrls.count2), ctrls.slope2 == eSlope::positive};
    return definition;
}

std::vector<tMeasDefinition> InstalledMeasurements() {
    tMeasList measurements;
    // Goes through the slots in order. As EffNewMeas appends at the end, the first entry is the
    // oldest.
    for (int slot = 0; slot < measSlots; ++slot)
        if (GetMeasSlotCtrls(slot).type != eMeasType::none) measurements.push_back(MeasurementOf(slot));
    return measurements;
}

bool IsSameMeasurement(const tMeasDefinition& a, const tMeasDefinition& b) {
    if (a.type != b.type) return false;
    // The source is ignored on purpose: a counter on another channel takes the place of the
    // installed one instead of joining it.
    if (a.type == eMeasType::counter) return true;  // there is one counter
    const auto isSameEdge = [](const tDelayEdge& x, const tDelayEdge& y) {
        return x.number == y.number && x.rising == y.rising;
    };
    // Edges are compared for delays only; other types may carry leftover edge settings that mean
    // nothing.
    return a.source1 == b.source1 && a.source2 == b.source2 &&
           (a.type != eMeasType::delay || std::ranges::equal(a.delayEdges, b.delayEdges, isSameEdge));
}

void ReplaceMeasurement(tMeasDefinition measurement) {
    tMeasList measurements = InstalledMeasurements();
    // Looks for the slot number, not the position in the list. If the slot is empty, nothing
    // happens.
    const auto replaced = std::ranges::find(measurements, measurement.slot, &tMeasDefinition::slot);
    if (replaced == measurements.end()) return;
    if (!TakesTwoSources(measurement.type)) measurement.source2 = eChanId::none;
    // Keeps the results of the old measurement from passing to the new one. Replacing slot 1 of
    // three moves results by {0, -1, 2, -1}.
    measurement.slot = isNew;
    *replaced = measurement;
    FillSlots(measurements);
}

void ClearPowerMeasurements() {
    // The test goes by the type's traits and not by whether power analyses are on, so it still
    // finds these measurements after they have been switched off.
    ClearThose([](const tMeasDefinition& definition) { return IsPowerType(definition.type); });
}

int CountActiveMeas() {
    // Counts used slots, including those that Check turns down, so it can exceed the number of
    // measurements the analyzer has.
    return measMode == eMeasMode::quickMeasure ? int(InstalledMeasurements().size()) : 0;
}

int GetTrackedMeasSlot() {
    return trackedSlot;
}

void ResetMeasStatistics() {
    HaltSigPath();
    Analyzer().RequestAnalysis();
    RunState().Clear(eRunFlag::statisticsIncrement);  // of a record that isn't measured yet
    // The analyzer's history and the statistics kept with the results are separate, so each has to
    // be cleared.
    Analyzer().ResetMeasHistory();
    MeasAnalyzerResults().ClearStats();
}

// One that is there already moves to the end. When all slots are taken, the oldest one goes.
void EffNewMeas(cCtrl&) {
    const tMeasDefinition next = MeasurementOf(nextMeas);
    if (next.type == eMeasType::none) return;
    if (next.type == eMeasType::snapshotAll) {
        // A snapshot takes no slot; it is passed on to its own action and leaves the installed
        // measurements alone.
        measAll.Set();
        return;
    }
    if (!measMode.Allows(eMeasMode::quickMeasure)) return hooks::showMessage({eMessage::quickMeasureNotAvailable});
    tMeasList measurements = InstalledMeasurements();
    std::erase_if(measurements, [&](const tMeasDefinition& other) { return IsSameMeasurement(other, next); });
    // Tested after the duplicate has been removed, so asking again for an installed measurement
    // never pushes out another. With A, B, C and D installed, a new E leaves B, C, D, E and moves
    // results by {1, 2, 3, -1}. Asking for A again moves them the same way, so A starts without
    // its old results.
    if (measurements.size() == measSlots) measurements.erase(measurements.begin());
    measurements.push_back(next);
    FillSlots(measurements);
    measMode.Set(eMeasMode::quickMeasure);
}

void EffDefaultQuickMeas(cCtrl&) {
    const eChanId source = nextMeasSrc1;
    // Any used slot counts here, even one that can't be measured at present. The user's own choice
    // is thus never replaced by the defaults.
    if (!InstalledMeasurements().empty() || source == eChanId::none) return;
    tMeasList measurements;
    for (const eMeasType type : FirstTypes(source))
        measurements.push_back({.type = type, .source1 = source, .slot = isNew});
    FillSlots(measurements);
}

void EffClearMeas(cCtrl&) {
    // An empty list makes every slot isNew, so no results are carried over. Unlike ClearThose,
    // this also runs through when no slot was in use.
    FillSlots({});
    MeasAnalyzerResults().ClearSnapshot();
    measMode.Set(eMeasMode::off);
}

void EffClearMeasN(cCtrl& control) {
    // Relies on the four clear actions having consecutive indexes in slot order: clearMeas3 gives
    // 2.
    const int cleared = control.Index() - clearMeas1.Index();
    ClearThose([cleared](const tMeasDefinition& definition) { return definition.slot == cleared; });
}

// Whatever decides what can be measured leads here.
void EffInstallMeas(cCtrl&) {
    // Kept before isMeasuring is overwritten below, to tell a change to no measurements from
    // having had none.
    const bool wasMeasuring = isMeasuring;
    tMeasList measurable;
    if (measMode == eMeasMode::quickMeasure)
        for (const tMeasDefinition& definition : InstalledMeasurements()) {
            const eMeasStatus status = Check(definition);
            if (status == eMeasStatus::ok)
                measurable.push_back(definition);
            else
                MeasAnalyzerResults().SetStatus(definition.slot, status);
            GetMeasSlotCtrls(definition.slot).type.GuiMark();
        }
    trackedSlot = measurable.empty() ? -1 : measurable.back().slot;
    isMeasuring = !measurable.empty();
    // Only when there were none and still are none is the signal path left undisturbed. If the
    // last one has just gone, the empty list must still reach the analyzer.
    if (!isMeasuring && !wasMeasuring) return;
    HaltSigPath();
    Analyzer().RequestAnalysis();
    // The counter starts as soon as its callback is made, so this waits until the path is halted
    // and covers only a counter that passed Check.
    for (tMeasDefinition& definition : measurable)
        if (definition.type == eMeasType::counter) definition.callback = CountContinuously(definition.source1);
    Analyzer().SetMeasurements(measurable);
}

// Measurements 1 to 3 have indexes 4 to 12 in threes: two sources, then the type. The fourth has
// 33 to 35, as 13 and 14 belong to the immediate result and its status.
cEnumCtrl<eChanId> meas1Src1(Source(4, "meas1Src1", "Meas 1 Source 1"));
cEnumCtrl<eChanId> meas1Src2(Source(5, "meas1Src2", "Meas 1 Source 2"));
cEnumCtrl<eChanId> meas2Src1(Source(7, "meas2Src1", "Meas 2 Source 1"));
cEnumCtrl<eChanId> meas2Src2(Source(8, "meas2Src2", "Meas 2 Source 2"));
cEnumCtrl<eChanId> meas3Src1(Source(10, "meas3Src1", "Meas 3 Source 1"));
cEnumCtrl<eChanId> meas3Src2(Source(11, "meas3Src2", "Meas 3 Source 2"));
cEnumCtrl<eChanId> meas4Src1(Source(33, "meas4Src1", "Meas 4 Source 1"));
cEnumCtrl<eChanId> meas4Src2(Source(34, "meas4Src2", "Meas 4 Source 2"));

cEnumCtrl<eMeasType> meas1Alg(Type(6, "meas1Alg", "Meas 1 Algorithm"));
cEnumCtrl<eMeasType> meas2Alg(Type(9, "meas2Alg", "Meas 2 Algorithm"));
cEnumCtrl<eMeasType> meas3Alg(Type(12, "meas3Alg", "Meas 3 Algorithm"));
cEnumCtrl<eMeasType> meas4Alg(Type(35, "meas4Alg", "Meas 4 Algorithm"));

// Two per measurement, so the first slope of a slot is 36 + 2 * slot: slot 2 begins at 40.
cEnumCtrl<eSlope> meas1Src1Slope(Slope(36, "meas1Src1Slope", "Meas 1 Source 1 Slope"));
cEnumCtrl<eSlope> meas1Src2Slope(Slope(37, "meas1Src2Slope", "Meas 1 Source 2 Slope"));
cEnumCtrl<eSlope> meas2Src1Slope(Slope(38, "meas2Src1Slope", "Meas 2 Source 1 Slope"));
cEnumCtrl<eSlope> meas2Src2Slope(Slope(39, "meas2Src2Slope", "Meas 2 Source 2 Slope"));
cEnumCtrl<eSlope> meas3Src1Slope(Slope(40, "meas3Src1Slope", "Meas 3 Source 1 Slope"));
cEnumCtrl<eSlope> meas3Src2Slope(Slope(41, "meas3Src2Slope", "Meas 3 Source 2 Slope"));
cEnumCtrl<eSlope> meas4Src1Slope(Slope(42, "meas4Src1Slope", "Meas 4 Source 1 Slope"));
cEnumCtrl<eSlope> meas4Src2Slope(Slope(43, "meas4Src2Slope", "Meas 4 Source 2 Slope"));

// Setup files spell these names so.
cUi32Ctrl Meas1Src1Count(Count(44, "Meas1Src1Count", "Meas 1 Src 1 Count"));
// Edge numbers follow the same pattern from 44 on: slot 3 has 50 and 51.
cUi32Ctrl Meas1Src2Count(Count(45, "Meas1Src2Count", "Meas 1 Src 2 Count"));
cUi32Ctrl Meas2Src1Count(Count(46, "Meas2Src1Count", "Meas 2 Src 1 Count"));
cUi32Ctrl Meas2Src2Count(Count(47, "Meas2Src2Count", "Meas 2 Src 2 Count"));
cUi32Ctrl Meas3Src1Count(Count(48, "Meas3Src1Count", "Meas 3 Src 1 Count"));
cUi32Ctrl Meas3Src2Count(Count(49, "Meas3Src2Count", "Meas 3 Src 2 Count"));
cUi32Ctrl Meas4Src1Count(Count(50, "Meas4Src1Count", "Meas 4 Src 1 Count"));
cUi32Ctrl Meas4Src2Count(Count(51, "Meas4Src2Count", "Meas 4 Src 2 Count"));

}  // namespace orvista::ctrl
