/*
 * Measures acquisitions: the installed measurements, the two markers and the snapshot are steps of
 * a pass, registered here at start. SetMeasurements, SetMarkerSetup and SetAllMeasSetup store what
 * is wanted and set its run flag; the work follows in a pass that finds the flag set. Single
 * values come from DoMeasurement, which chooses the window and leaves the samples to MeasureIn,
 * while patterns at the markers come from ReadPattern. Results go to AnalysisResults() one by one,
 * then a closing report tells that the set is complete; a halted MeasureInstalled or MeasureAll
 * leaves without it.
 */
#include "analysis/core/analyzer.h"

#include <algorithm>
#include <numeric>

#include "analysis/core/analysis_results.h"
#include "analysis/core/measurement_dispatch.h"
#include "analysis/edges/levels.h"
#include "analysis/math/math_pass.h"
#include "analysis/math/measurement_trend.h"
#include "analysis/measure/statistics.h"
#include "hardware/records/orders.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/acquisition_setup.h"
#include "runtime/hooks/hooks.h"
#include "runtime/number_rounding.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

cAnalyzer& Instance() {
    static cAnalyzer analyzer;
    return analyzer;
}

// The constant exists for its initialiser: the comma expression installs the analyzer before it
// yields true.
[[maybe_unused]] const bool installed = (Install<cUserAnalyzer>(&Instance()), true);

const cAnalysisStep installedStep({.place = eAnalysisPlace::measurements,
                                   .run = [] { Instance().MeasureInstalled(); },
                                   .flag = eRunFlag::quickMeasure,
                                   .clear = [] { Instance().ClearResults(); }});
// Same place as the step above and registered after it, so it runs second. It has no clear of its
// own, since ClearResults also empties the markers.
const cAnalysisStep markersStep({.place = eAnalysisPlace::measurements,
                                 .run = [] { Instance().MeasureMarkers(); },
                                 .flag = eRunFlag::markers});
const cAnalysisStep snapshotStep({.place = eAnalysisPlace::snapshot,
                                  .run = [] { Instance().MeasureAll(); },
                                  .flag = eRunFlag::measureAll,
                                  .clear = [] { AnalysisResults().ClearSnapshot(); }});

constexpr bool IsCallback(eMeasType type) {
    return type == eMeasType::counter || type == eMeasType::callback;
}

// Numbers are shown with the digits down to this power of ten. On the grid of the resolution itself they would be off
// by up to half a step of the converter, and a peak to peak wouldn't be maximum less minimum.
void RoundResolution(tMeasResult& result) {
    if (HasValue(result.status)) DecadeFloor(result.resolution, result.resolution);
}

// What was measured or computed with in this pass is no longer fresh.
void MarkAnalysed() {
    for (const eWindow window : {eWindow::main, eWindow::zoom})
        for (const eChanId source : TakeChangedSources(window))
            if (const tMeasSource* state = MeasSourceOf(source, window)) state->buffer->flags.Clear(eWaveFlag::fresh);
}

// They prefer whole cycles to the parts of one.
constexpr cSet<eMeasType> kCyclic{eMeasType::average, eMeasType::area, eMeasType::rmsDc, eMeasType::rmsAc};

// Whether a measurement of the zoom window leaves something to find in the main window.
bool NeedsMainWindow(const tMeasDefinition& definition, eMeasStatus zoomStatus) {
    // Ok implies that MeasureIn found the zoom source, so the pointer can be used unchecked. A
    // whole cycle takes three edges, such as rising, falling, rising; with two, an average in the
    // zoom window covers only part of one, and the main window is tried.
    if (zoomStatus == eMeasStatus::ok)
        return kCyclic.IsMember(definition.type) && MeasSourceOf(definition.source1, eWindow::zoom)->edgeCount < 3;
    return !(HasValue(zoomStatus) && FindMeasRow(definition.type)->Has(meas_traits::bounded));
}

}  // namespace

cAnalyzer::cAnalyzer() {
    for (std::size_t i = 0; i < kInstalled; ++i) mHistories.emplace_back("SchMeasResults" + std::to_string(i));
    // A second loop, because mHistories may move its elements while it grows, and pointers taken
    // in the first one could dangle. It must not grow afterwards either.
    for (std::size_t i = 0; i < kInstalled; ++i) mResults[i].history = &mHistories[i];
}

void cAnalyzer::DoAnalysis() {
    RunAnalysisSteps(eAnalysisPass::full);
    MarkAnalysed();
    if (!IsSigPathHaltRequested()) hooks::afterAnalysis();
}

void cAnalyzer::DoQuickAnalysis() {
    RunAnalysisSteps(eAnalysisPass::quick);
}

void cAnalyzer::ClearAnalysis(bool history) {
    ClearAnalysisSteps();
    if (!history) return;
    ResetMeasHistory();
    AnalysisResults().DropStatistics();
}

void cAnalyzer::SetMeasurements(const std::vector<tMeasDefinition>& definitions) {
    // Definitions beyond the sixth are dropped, as mResults has six places.
    mDefinitions.assign(definitions.begin(), definitions.begin() + std::min(definitions.size(), kInstalled));
    RunState().Put(eRunFlag::quickMeasure, !mDefinitions.empty());
    ResetMeasHistory();
    // A stopped record counts once for what is installed.
    if (!AcqSetup().IsRunning() && Orders().HasRecord()) RunState().Set(eRunFlag::statisticsIncrement);
}

void cAnalyzer::SetAllMeasSetup(const tAllMeasSetup& setup) {
    mAllMeasurements = setup;
    // Already expired, so that a new setup doesn't wait for the rest of the 500 ms since the last
    // snapshot.
    mNextSnapshot = cDeadline(0s);
    RunState().Set(eRunFlag::measureAll);
}

void cAnalyzer::SetMarkerSetup(const tMarkerSetup& setup) {
    mMarkers = setup;
    RunState().Put(eRunFlag::markers, setup.kind != eMarkerKind::off);
}

void cAnalyzer::SetupMathFunction(eChanId function, const tMathSetup& setup) {
    SetupMath(function, setup);
}

void cAnalyzer::ClearMathLog() {
    ClearMeasurementLog();
}

void cAnalyzer::ResetMeasHistory() {
    for (tMeasResult& result : mResults) {
        result.all = result.recent = {};
        result.history->Reset();
    }
}

void cAnalyzer::SetStatisticsWindow(std::uint32_t results) {
    for (tMeasResult& result : mResults) result.windowLength = results;
}

void cAnalyzer::SetSourceThresholds(eChanId source, const tMeasThresholds& thresholds) {
    SetThresholds(source, thresholds);
}

bool cAnalyzer::GetSourceLevels(eChanId source, double& upper, double& middle, double& lower) {
    const tMeasSource* state = MeasSourceOf(source, eWindow::main);
    // From left to right each test guards the next: levels are asked for only of a buffer with
    // samples. On false the caller's variables keep their values.
    if (!state || !state->buffer->HasSamples() || !EnsureLevels(*state->buffer)) return false;
    const tWaveLevels& levels = state->buffer->levels;
    if (levels.mUpperLevel == 0 && levels.mMiddleLevel == 0 && levels.mLowerLevel == 0) return false;
    upper = levels.mUpperLevel;
    middle = levels.mMiddleLevel;
    lower = levels.mLowerLevel;
    return true;
}

eMeasStatus cAnalyzer::MeasureIn(eWindow window, const tMeasDefinition& definition, tMeasResult& result) {
    tMeasSource* source1 = MeasSourceOf(definition.source1, window);
    tMeasSource* source2 = MeasSourceOf(definition.source2, window);
    const bool hasSecond = definition.source2 != eChanId::none;
    // Leaves value, markers and status as they are, so what the zoom window gave survives when the
    // main window has no samples.
    if (!source1 || !source1->buffer->HasSamples()) return result.status;
    if (hasSecond && (!source2 || !source2->buffer->HasSamples())) return result.status;
    result.value = kNoMeasValue;
    result.ClearMarkers();
    tMeasContext context{definition, result, *source1, source2};
    const eMeasStatus status = PrepareAndMeasure(context);
    MarkSourceChanged(*source1->buffer);
    if (source2) MarkSourceChanged(*source2->buffer);
    return IsSigPathHaltRequested() ? eMeasStatus::aborted : status;
}

eMeasStatus cAnalyzer::DoMeasurement(tMeasResult& result) {
    // A copy, because FillPowerParameters may write into it; the installed definition, which
    // result.definition still points to, stays as it was set.
    tMeasDefinition definition = *result.definition;
    result.value = kNoMeasValue;
    result.y1Source = result.y2Source = eChanId::none;
    result.ClearMarkers();
    result.status = eMeasStatus::noSignal;
    if (IsCallback(definition.type)) {
        // The external input has no record: what a callback finds of changes in channel 1's will do.
        const eChanId source = definition.source1 == eChanId::ext ? eChanId::ch1 : definition.source1;
        const tMeasSource* source1 = MeasSourceOf(source, eWindow::main);
        const tMeasSource* source2 = MeasSourceOf(definition.source2, eWindow::main);
        if (definition.callback)
            result.status =
                definition.callback(result, source1 ? source1->buffer : nullptr, source2 ? source2->buffer : nullptr);
        RoundResolution(result);
        return result.status;
    }
    if (const tMeasRow* row = FindMeasRow(definition.type); row && row->Has(meas_traits::ofPower))
        AnalysisResults().FillPowerParameters(definition);
    const eMeasWindow window = definition.anyWindow ? eMeasWindow::automatic : mMeasWindow;
    // With both windows shown, automatic measures zoom first and the main window only if
    // NeedsMainWindow says so. The setting main skips zoom; the setting zoom skips main, unless
    // the zoom window isn't shown, when main is measured after all. Example for automatic: an
    // average that is ok in zoom with 2 edges is measured again in main, and that result replaces
    // it if main has samples; with 3 edges the first one stands.
    const bool zoom = IsShown(eWindow::zoom) && window != eMeasWindow::main;
    if (zoom) result.status = MeasureIn(eWindow::zoom, definition, result);
    const bool zoomOnly = zoom && window == eMeasWindow::zoom;
    if (IsShown(eWindow::main) && !zoomOnly && !IsSigPathHaltRequested() &&
        (!zoom || NeedsMainWindow(definition, result.status)))
        result.status = MeasureIn(eWindow::main, definition, result);
    if (IsSigPathHaltRequested()) result.status = eMeasStatus::aborted;
    RoundResolution(result);
    return result.status;
}

void cAnalyzer::MeasureInstalled() {
    // By source, so that its samples stay in the cache.
    std::vector<std::size_t> order(mDefinitions.size());
    // The indices are sorted, not the definitions, since mResults and mDefinitions belong together
    // by place. With sources ch2, ch1, ch2 and ch1 ordered first, order becomes 1, 0, 2; the
    // reports go out in that order too.
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [this](std::size_t i) { return mDefinitions[i].source1; });
    for (const std::size_t i : order) {
        // Set anew in each pass: SetMeasurements may have moved the vector's elements.
        mResults[i].definition = &mDefinitions[i];
        DoMeasurement(mResults[i]);
        if (IsSigPathHaltRequested()) return;  // the record still waits to be counted
    }
    // Asked only after the last measurement, so that a halted pass leaves the flag as it was.
    // Results of callbacks are reported but stay out of the statistics.
    const bool counted = RunState().Take(eRunFlag::statisticsIncrement);
    for (const std::size_t i : order) {
        tMeasResult& result = mResults[i];
        if (counted && !IsCallback(mDefinitions[i].type)) UpdateMeasStatistics(result);
        AnalysisResults().ReportMeasResults(result);
    }
    AnalysisResults().ReportMeasResultsComplete();
}

void cAnalyzer::MeasureMarkers() {
    for (const int marker : {0, 1}) {
        const auto i = static_cast<std::size_t>(marker);
        tMarkerReport report;
        if (mMarkers.kind == eMarkerKind::pattern) {
            // Without a zoom window the report keeps its initial noSignal, so the main window is
            // read. The same happens if the zoom record has none of the pattern's signals at this
            // time.
            if (IsShown(eWindow::zoom)) report = ReadPattern(mMarkers.pattern, mMarkers.times[i], eWindow::zoom);
            if (report.status != eMeasStatus::ok)
                report = ReadPattern(mMarkers.pattern, mMarkers.times[i], eWindow::main);
        } else {
            const tMeasDefinition definition{.type = eMeasType::valueAtTime,
                                             .source1 = mMarkers.sources[i],
                                             .time = mMarkers.times[i],
                                             .anyWindow = true};
            tMeasResult result;
            result.definition = &definition;
            report.status = DoMeasurement(result);
            report.value = result.value;
        }
        // Only now, because ReadPattern returns a whole new report with marker 0.
        report.marker = marker;
        AnalysisResults().ReportMarkerResults(report);
    }
    AnalysisResults().ReportMarkerResultsComplete();
}

// As long as somebody looks at them: of each record, but no faster than one can read while the instrument runs.
void cAnalyzer::MeasureAll() {
    if (AcqSetup().RunMode() == eRunMode::running && !mNextSnapshot.Expired()) return;
    mNextSnapshot = cDeadline(500ms);
    for (const eMeasType type : mAllMeasurements.types) {
        const tMeasDefinition definition{.type = type, .source1 = mAllMeasurements.source};
        tMeasResult result;
        result.definition = &definition;
        DoMeasurement(result);
        // Part of the snapshot is missing: the expired deadline lets the next pass start over at
        // once.
        if (IsSigPathHaltRequested()) return void(mNextSnapshot = cDeadline(0s));
        AnalysisResults().ReportMeasAllResults(result);
    }
    AnalysisResults().ReportMeasAllResultsComplete();
}

void cAnalyzer::ClearResults() {
    for (std::size_t i = 0; i < mDefinitions.size(); ++i) {
        // Set here too, because a clear may come before the first pass, when the results have no
        // definition yet.
        mResults[i].definition = &mDefinitions[i];
        mResults[i].status = eMeasStatus::noSignal;
        mResults[i].ClearMarkers();
        AnalysisResults().ReportMeasResults(mResults[i]);
    }
    if (!mDefinitions.empty()) AnalysisResults().ReportMeasResultsComplete();
    if (mMarkers.kind == eMarkerKind::off) return;
    for (const int marker : {0, 1}) AnalysisResults().ReportMarkerResults({.kind = mMarkers.kind, .marker = marker});
    AnalysisResults().ReportMarkerResultsComplete();
}

}  // namespace orvista
