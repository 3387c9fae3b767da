#pragma once

#include <cstdint>
#include <vector>

#include "controls/enumerations/meas_status.h"
#include "runtime/hooks/installed.h"

namespace orvista {

enum class eChanId : std::int32_t;
enum class eMeasType : int;
enum class eMeasWindow;
struct tMeasDefinition;
struct tMeasResult;
struct tAllMeasSetup;
struct tMarkerSetup;
struct tMathSetup;
struct tMeasThresholds;

// Turns finished acquisitions into numbers. Results leave it through the result stores. All set-up operations are
// called with the signal path halted; the next pass works with them.
class cUserAnalyzer {
public:
    virtual ~cUserAnalyzer() = default;

    // The signal path's. A request makes it process the record anew, once it goes on.
    virtual void RequestAnalysis() {}
    virtual bool IsAnalysisRequested() const { return false; }
    virtual void ClearAnalysisRequest() {}
    virtual void DoAnalysis() {}
    virtual void DoQuickAnalysis() {}                // when nothing asks for results but those of buses
    virtual void ClearAnalysis(bool /*history*/) {}  // the displayed record is gone

    // Installed measurements: at most six, each with its slot in the result store.
    virtual void SetMeasurements(const std::vector<tMeasDefinition>&) {}
    virtual void SetAllMeasSetup(const tAllMeasSetup&) {}
    virtual void SetMeasWindow(eMeasWindow) {}
    virtual void SetViews(std::uint32_t /*bit 0 main, bit 1 zoom*/) {}
    virtual void ResetMeasHistory() {}
    virtual void SetStatisticsWindow(std::uint32_t /*results*/) {}
    virtual void SetSourceThresholds(eChanId, const tMeasThresholds&) {}
    virtual bool GetSourceLevels(eChanId, double& /*upper*/, double& /*middle*/, double& /*lower*/) { return false; }

    // One measurement on the records as they are, with the signal path halted.
    virtual eMeasStatus DoMeasurement(tMeasResult&) { return eMeasStatus::noSignal; }
    // The same of all that each pass measures.
    virtual void MeasureInstalled() {}
    virtual void MeasureMarkers() {}

    virtual void SetMarkerSetup(const tMarkerSetup&) {}

    virtual void SetupMathFunction(eChanId /*function*/, const tMathSetup&) {}
    virtual void ClearMathLog() {}
};

inline cUserAnalyzer& Analyzer() {
    return Installed<cUserAnalyzer>();
}

}  // namespace orvista
