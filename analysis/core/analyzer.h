#pragma once

// The analyzer: one pass over each acquisition, and measurements on request. Everybody reaches it as Analyzer().

#include <array>
#include <atomic>
#include <vector>

#include "analysis/core/markers.h"
#include "analysis/core/measurement.h"
#include "analysis/edges/thresholds.h"
#include "hardware/display/drivers.h"
#include "runtime/os_monitor.h"
#include "settings/enumerations/meas_window.h"
#include "settings/value_set.h"

namespace orvista {

// The snapshot: these types, measured once on one source.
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
    void AnalyzeSegments() override;
    int GetSegmentIndex() const override { return mSegment; }
    bool IsAnalysisBusy() const override;
    std::uint32_t GetPassCount() const override;
    void WaitForAnalysisDone() override;

    void SetMeasurements(const std::vector<tMeasDefinition>& definitions) override;
    void SetAllMeasSetup(const tAllMeasSetup& setup) override { mAllMeasurements = setup; }
    const tAllMeasSetup* GetAllMeasSetup() const override { return &mAllMeasurements; }
    void SetMeasWindow(eMeasWindow window) override { mMeasWindow = window; }
    void SetViews(std::uint32_t views) override { mViews = views; }
    void ResetMeasHistory() override;
    void SetStatisticsWindow(std::uint32_t results) override;
    void SetSourceThresholds(eChanId source, const tMeasThresholds& thresholds) override;
    bool GetSourceLevels(eChanId source, double& upper, double& middle, double& lower) override;
    void SetMarkerSetup(const tMarkerSetup& setup) override { mMarkers = setup; }

    eMeasStatus DoMeasurement(tMeasResult& result) override;
    bool MeasureByType(eChanId source, eMeasType type, double parameter, double& value) override;

    // Steps of the pass.
    void MeasureInstalled();
    void MeasureMarkers();
    void MeasureAll();

private:
    static constexpr std::size_t kInstalled = 6;

    void RunPass(bool full);
    eMeasStatus MeasureIn(eWindow window, tMeasResult& result);
    bool IsShown(eWindow window) const { return mViews >> Index(window) & 1; }

    std::atomic<bool> mRequested = false;
    std::atomic<int> mSegment = 0;
    mutable Os::cMonitor mMonitor;
    bool mBusy = false;         // guarded by the monitor
    std::uint32_t mPasses = 0;  // likewise

    std::uint32_t mViews = 1;
    eMeasWindow mMeasWindow = eMeasWindow::automatic;
    std::vector<tMeasDefinition> mDefinitions;
    std::array<tMeasResult, kInstalled> mResults;
    std::vector<cMeasHistory> mHistories;
    tAllMeasSetup mAllMeasurements;
    tMarkerSetup mMarkers;
};

}  // namespace orvista
