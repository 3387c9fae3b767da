// What the analyzer found at the two cursors. Their settings take positions from here, readouts the levels of patterns.
#pragma once

#include <array>
#include <cmath>

#include "analysis/core/markers.h"
#include "analysis/core/measurement.h"
#include "runtime/os_sync.h"

namespace orvista {

// What a position or a difference of them holds when there is none, with either sign.
inline constexpr double noPosition = 9.9e37;
inline bool IsPosition(double value) {
    return std::abs(value) < noPosition / 10;
}

struct tMarkerResult {
    eMeasStatus status = eMeasStatus::noSignal;
    double x = 0, y = 0;
    eChanId source = eChanId::none;  // on which the tracked measurement found it; none: on its own one
    // Of a pattern; a source that isn't present has no data there.
    cSourceSet high, changing, present;
};

class cMarkerAnalyzerResults {
public:
    void ReportMarkerResults(const tMarkerReport& report);
    void ReportMarkerResultsComplete();
    // Of the measurement that the cursors follow.
    void ReportTrackedMeasResults(const tMeasResult& result);

    tMarkerResult Of(int marker) const;  // 0 or 1

private:
    mutable Os::cLock mLock{"MarkerAnalyzerResultsLock"};
    std::array<tMarkerResult, 2> mMarkers;
};
cMarkerAnalyzerResults& MarkerAnalyzerResults();

namespace ctrl {
// Has cursors that follow something read an acquisition of now; for programs, which don't wait for the next results.
// False when there is none.
bool UpdateMarkers();
}  // namespace ctrl

}  // namespace orvista
