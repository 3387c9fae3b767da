#pragma once

// Where the analyzer's results go. The result stores of the settings are installed here at start; until then results
// are dropped. All reports come from the thread that analyses, which is the signal path or has halted it.

#include "analysis/core/markers.h"
#include "analysis/core/measurement.h"
#include "analysis/math/math_setup.h"
#include "runtime/hooks/installed.h"

namespace orvista {

class cAnalysisResults {
public:
    virtual ~cAnalysisResults() = default;

    // Installed measurements; definition->slot tells which.
    virtual void ReportMeasResults(const tMeasResult&) {}
    virtual void ReportMeasResultsComplete() {}
    virtual void DropStatistics() {}
    // The snapshot of all measurements of a source; definition->type tells which.
    virtual void ReportMeasAllResults(const tMeasResult&) {}
    virtual void ReportMeasAllResultsComplete() {}
    virtual void ClearSnapshot() {}
    virtual void ReportMarkerResults(const tMarkerReport&) {}
    virtual void ReportMarkerResultsComplete() {}
    virtual void ReportMathResults(const tMathReport&) {}
    virtual void ReportMathResultsComplete() {}

    // What a power analysis measures between; asked before each measurement of its types.
    virtual void FillPowerParameters(tMeasDefinition&) {}
};

inline cAnalysisResults& AnalysisResults() {
    return Installed<cAnalysisResults>();
}

}  // namespace orvista
