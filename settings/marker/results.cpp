/*
 * Keeps what the analyzer found at the two cursors and passes it on to their settings. Reports are
 * stored under a lock, then an event is signalled; its handler marks the controls that the current
 * mode makes dependent on the results. When these are adjusted they fetch their positions through
 * Of. UpdateMarkers takes the same path at once, without waiting for the event.
 */
#include "settings/marker/results.h"

#include <mutex>

#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "runtime/hooks/event_handlers.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/marker/marker_controls.h"

namespace orvista {

namespace {

using namespace ctrl;

eEventOutcome PublishMarkerResults() {
    switch (markerMode) {
        case eMarkerMode::trackWaveform:
            MarkCtrlList({&marker1Y, &marker2Y});
            return eEventOutcome::resolve;
        case eMarkerMode::measurement:
            // The sources are marked along with the positions, because a tracked measurement also
            // tells on which source it found each level.
            MarkCtrlList({&marker1Src, &marker2Src, &marker1X, &marker2X, &marker1Y, &marker2Y});
            return eEventOutcome::resolve;
        case eMarkerMode::patternBinary:
        case eMarkerMode::patternHex:
            marker1DigSrc.GuiMark();  // what readouts of patterns name
            return eEventOutcome::redraw;
        default:
            return eEventOutcome::nothing;
    }
}
const cEventHandler found(Os::eEvent::markers, PublishMarkerResults);

// A value that is only a bound, or comes from a clipped signal, still gives the cursor a level.
bool HasValue(eMeasStatus status) {
    return status == eMeasStatus::ok || status == eMeasStatus::less || status == eMeasStatus::greater ||
           status == eMeasStatus::clipped;
}

// Where a marker's line goes when the measurement has no level for it.
double NoLevel(eChanId source, double none) {
    if (kAnalogSources.IsMember(source)) return none;
    return kDigitalBits.IsMember(source) ? 0.5 : 0.0;
}

}  // namespace

cMarkerAnalyzerResults& MarkerAnalyzerResults() {
    static cMarkerAnalyzerResults results;
    return results;
}

void cMarkerAnalyzerResults::ReportMarkerResults(const tMarkerReport& report) {
    const std::scoped_lock lock(mLock);
    tMarkerResult& marker = mMarkers.at(std::size_t(report.marker));
    marker.status = report.status;
    // A pattern report leaves y alone, and a level report leaves the pattern fields alone. Without
    // an ok status no source counts as present.
    if (report.kind == eMarkerKind::pattern) {
        marker.high = report.high;
        marker.changing = report.changing;
        marker.present = report.status == eMeasStatus::ok ? report.present : cSourceSet{};
    } else {
        marker.y = HasValue(report.status) ? report.value : noPosition;
    }
}

void cMarkerAnalyzerResults::ReportMarkerResultsComplete() {
    Os::SignalEvent(Os::eEvent::markers);
}

void cMarkerAnalyzerResults::ReportTrackedMeasResults(const tMeasResult& result) {
    const auto place = [](tMarkerResult& marker, std::optional<double> x, std::optional<double> y, eChanId found,
                          eChanId own, double none) {
        marker.source = found;
        // A missing x takes the opposite sign of a missing analog level: the first cursor gets x
        // -9.9e37 and y 9.9e37, the second the reverse. IsPosition rejects both signs.
        marker.x = x.value_or(-none);
        marker.y = y.value_or(NoLevel(found == eChanId::none ? own : found, none));
    };
    const std::scoped_lock lock(mLock);
    place(mMarkers[0], result.x1, result.y1, result.y1Source, marker1Src, noPosition);
    place(mMarkers[1], result.x2, result.y2, result.y2Source, marker2Src, -noPosition);
}

// Returns a copy made under the lock, so a report arriving meanwhile can't mix old and new fields.
tMarkerResult cMarkerAnalyzerResults::Of(int marker) const {
    const std::scoped_lock lock(mLock);
    return mMarkers.at(std::size_t(marker));
}

bool ctrl::UpdateMarkers() {
    // Settings still pending are resolved first, since the mode and sources read below depend on
    // them.
    ResolveCtrlSys();
    if (markerMode != eMarkerMode::trackWaveform && markerMode != eMarkerMode::measurement) return true;
    const bool ofReferences = markerMode == eMarkerMode::trackWaveform && HoldReferences({marker1Src, marker2Src});
    if (ofReferences) Analyzer().MeasureMarkers();
    const bool isThere = ofReferences || HoldPresentRecord();
    PublishMarkerResults();
    // Publishing only marks the controls; this second pass makes them take the new positions
    // before the caller reads them.
    ResolveCtrlSys();
    return isThere;
}

}  // namespace orvista
