// What was measured: the latest results of the four installed measurements, and of the snapshot of all types. The
// analyzer brings them; readouts, remote programs and files take them from here. Any thread may.
#pragma once

#include <array>
#include <map>
#include <string>

#include "analysis/core/analysis_results.h"
#include "runtime/os_sync.h"

namespace orvista {

// All that the panel can measure on one signal.
struct tMeasSnapshot {
    eChanId source = eChanId::none;
    std::map<eMeasType, tMeasResult> results;
    int passes = 0;  // that have measured it since somebody asked for it
};

class cMeasAnalyzerResults : public cAnalysisResults {
public:
    static constexpr int slots = 4;

    cMeasAnalyzerResults();

    void ReportMeasResults(const tMeasResult& result) override;
    void ReportMeasResultsComplete() override;
    void DropStatistics() override { ClearStats(); }
    void ReportMeasAllResults(const tMeasResult& result) override;
    void ReportMeasAllResultsComplete() override;
    void ClearSnapshot() override;  // it isn't wanted any more
    void ReportMarkerResults(const tMarkerReport& report) override;
    void ReportMarkerResultsComplete() override;
    void ReportMathResults(const tMathReport& report) override;
    void ReportMathResultsComplete() override;
    void FillPowerParameters(tMeasDefinition& definition) override;

    tMeasResult Slot(int slot) const;
    tMeasSnapshot Snapshot() const;  // what was measured since the last clear

    // For the settings, with the signal path halted.
    void SetStatus(int slot, eMeasStatus status);
    void MoveSlots(const std::array<int, slots>& from);  // for each slot, where its result was; -1: it is new
    void ClearStats();

    // For files: a column for each installed measurement, in lines.
    std::string Titles() const;
    std::string Values() const;

private:
    mutable Os::cLock mLock{"MeasAnalyzerResultsLock"};
    std::array<tMeasResult, slots> mSlots;
    tMeasSnapshot mSnapshot;
};
cMeasAnalyzerResults& MeasAnalyzerResults();

}  // namespace orvista
