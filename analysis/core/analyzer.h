#pragma once

// The analyzer: one pass over each acquisition, and measurements on request. There is one, which everybody reaches as
// Analyzer(). Passes run when something asks for them: installed measurements, markers and the snapshot do so here.

#include <array>
#include <atomic>
#include <vector>

#include "analysis/core/analysis_pass.h"
#include "analysis/core/markers.h"
#include "analysis/core/measurement.h"
#include "analysis/edges/thresholds.h"
#include "controls/enumerations/meas_window.h"
#include "controls/value_set.h"
#include "hardware/records/analyzer.h"
#include "runtime/clocks.h"

namespace orvista {

// The snapshot: these types of one source.
struct tAllMeasSetup {
    eChanId source = eChanId::none;
    cSet<eMeasType> types;
};

class cAnalyzer : public cUserAnalyzer {
public:
    cAnalyzer();

    void RequestAnalysis() override { mRequested = true; }
    bool IsAnalysisRequested() const override { return mRequested; }
    void ClearAnalysisRequest() override { mRequested = false; }
    void DoAnalysis() override;
    void DoQuickAnalysis() override;
    void ClearAnalysis(bool history) override;

    void SetMeasurements(const std::vector<tMeasDefinition>& definitions) override;
    void SetAllMeasSetup(const tAllMeasSetup& setup) override;
    void SetMeasWindow(eMeasWindow window) override { mMeasWindow = window; }
    void SetViews(std::uint32_t views) override { mViews = views; }
    void ResetMeasHistory() override;
    void SetStatisticsWindow(std::uint32_t results) override;
    void SetSourceThresholds(eChanId source, const tMeasThresholds& thresholds) override;
    bool GetSourceLevels(eChanId source, double& upper, double& middle, double& lower) override;
    void SetMarkerSetup(const tMarkerSetup& setup) override;
    void SetupMathFunction(eChanId function, const tMathSetup& setup) override;
    void ClearMathLog() override;

    eMeasStatus DoMeasurement(tMeasResult& result) override;

    // Steps of a pass.
    void MeasureInstalled() override;
    void MeasureMarkers() override;
    void MeasureAll();
    void ClearResults();

private:
    static constexpr std::size_t kInstalled = 6;

    eMeasStatus MeasureIn(eWindow window, const tMeasDefinition& definition, tMeasResult& result);
    bool IsShown(eWindow window) const { return mViews >> Index(window) & 1; }

    std::atomic<bool> mRequested = false;
    std::uint32_t mViews = 1;
    eMeasWindow mMeasWindow = eMeasWindow::automatic;
    std::vector<tMeasDefinition> mDefinitions;
    std::array<tMeasResult, kInstalled> mResults;  // of the definition at the same place
    std::vector<cMeasHistory> mHistories;
    tAllMeasSetup mAllMeasurements;
    cDeadline mNextSnapshot{std::chrono::seconds(0)};
    tMarkerSetup mMarkers;
};

}  // namespace orvista
