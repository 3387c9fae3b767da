/*
 * Manages an acquisition in segments: how many are wanted, which one of a stopped record is shown
 * and when it was taken, and the analysis that goes through them all. The wanted number and the
 * shown index are passed to the acquisition setup, each after the signal path has been halted. The
 * number acquired bounds the index, and the index in turn decides the time tag. An analysis is
 * asked for with analyzeSegments, which switches analyzeSegmentsState on if there is something to
 * analyse; the effect of that state starts and ends the work and holds the panel locked in
 * between.
 */
#include <algorithm>

#include "controls/engine.h"
#include "hardware/acquisition/acquisition_routines.h"
#include "hardware/acquisition/segment_times.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "hardware/screen/plots.h"
#include "hardware/setup/acquisition_setup.h"
#include "runtime/abort_service.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/display/display_controls.h"
#include "settings/display/lister.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

bool IsSegmented() {
    return segmentedState != eSegmentedMode::off;
}

// Its place in the order of time, from 0. A stopped record has its segments also while the next one is to have none.
int ShownSegment() {
    return indexSegment - 1;
}

// Serves wantedSegments and acqSegments, so the control must be a cI32Ctrl. Each keeps its own
// lower limit, 2 or 0, and only the upper one comes from the platform.
void IniSegmentLimit(cCtrl& control) {
    auto& segments = static_cast<cI32Ctrl&>(control);
    segments.SetRange(segments.GetLimits().min, PlatformProfile().maxSegments);
}

void EffWantedSegments(cCtrl&) {
    HaltSigPath();
    // An acquisition without segments counts as one, which wantedSegments itself can't express, as
    // it begins at 2.
    AcqSetup().SetSegmentCount(IsSegmented() ? wantedSegments : 1);
}

// Only a stopped acquisition can be paged through. Each new one begins with its first segment.
void AdjIndexSegment(cCtrl&) {
    const bool complete = !IsSegmented() || !IsAcqRunning();
    if (!complete) indexSegment.Request(1);
    // The upper limit is at least 1, or the range would be empty before anything is acquired. With
    // 40 segments acquired it is 1 to 40 once the run has stopped, and 1 to 1 while a segmented
    // run goes on.
    indexSegment.SetRange(1, complete ? std::max(1, acqSegments.Get()) : 1);
}

void RclIndexSegment(cCtrl&) {
    // The index isn't recalled with a setup, so that the segment on view stays; the default setup
    // alone puts it back to 1.
    if (CtrlSys().recallingDefault) indexSegment.SetToDefault();
}

void EffIndexSegment(cCtrl&) {
    HaltSigPath();
    AcqSetup().SetIndexSegment(ShownSegment());
    // The lister follows the index, except where the change is marked as coming from the partner.
    if (!indexSegment.Is(byPartner)) FollowTraceInLister();
}

void AdjIndexedTimeTag(cCtrl&) {
    // The time is never entered but pinned to that of the shown segment, and worked out again when
    // the index, the number acquired or the mode changes.
    indexedTimeTag.Pin(SegTimeTags().SegmentTime(ShownSegment()));
}

// A run that still fills the memory is analysed at its end.
void EffAnalyzeSegments(cCtrl&) {
    if (CanAnalyzeSegments()) analyzeSegmentsState.Set(eState::on);
}

// Meanwhile the panel knows one key, Run/Stop, which ends it.
void EffAnalyzeSegmentsState(cCtrl&) {
    if (analyzeSegmentsState) {
        HaltSigPath();
        hooks::lockPanel(true, eLockAction::runStopAborts);
        hooks::showMessage({.id = eMessage::analyzingSegments, .type = MessageType::lineStays});
        // Earlier results have to go before the start, or the segments would be added to them.
        Analyzer().ClearAnalysis(true);
        FuncPlotDriver().ClearMath();
        StartSegmentAnalysis();
        AtAbort(EndSegmentAnalysis);
    } else {
        // What the other branch has set up is undone here: the abort entry, the message and the
        // lock. The state must therefore go to off after an analysis that ended by itself, too, or
        // the panel stays locked.
        ClearAbort(EndSegmentAnalysis);
        EndSegmentAnalysis();
        hooks::clearMessage(MessageType::lineStays, eMessage::analyzingSegments);
        hooks::unlockPanel();
    }
}

}  // namespace

// Only with something to add up: measurements, packets, or plots that stay behind each other.
bool CanAnalyzeSegments() {
    // The segmented mode isn't asked for, since it speaks of the next run, while the segments of
    // the stopped one can still be analysed.
    const bool isWanted =
        measMode == eMeasMode::quickMeasure || persistMode != ePersistMode::off || listerDisplay != eListerDisp::off;
    return !IsAcqRunning() && acqSegments > 0 && !SignalSources().needed.Get().IsEmpty() && isWanted;
}

// clang-format off
cI32Ctrl wantedSegments({
    .group = Group::acq, .index = 19, .name = "wantedSegments", .label = "Wanted Segments",
    .initial = 2, .limits = {2, 250, 1, 1}, .digits = 5,
    .initialise = IniSegmentLimit, .onChange = EffWantedSegments,
});
cI32Ctrl indexSegment({
    .group = Group::acq, .index = 20, .name = "indexSegment", .label = "Index Segment",
    .initial = 1, .limits = {1, 250, 1, 1}, .digits = 5,
    .attributes = notRecalled, .dependsOn = {&runMode, &segmentedState, &acqSegments},
    .recall = RclIndexSegment, .adjustLimits = AdjIndexSegment, .onChange = EffIndexSegment,
});
cI32Ctrl acqSegments({
    .group = Group::acq, .index = 21, .name = "acqSegments", .label = "Acq Segments",
    .initial = 0, .limits = {0, 250, 1, 1}, .digits = 5, .attributes = notRecalled,
    .initialise = IniSegmentLimit,
});
cF64Ctrl indexedTimeTag({
    .group = Group::acq, .index = 22, .name = "indexedTimeTag", .label = "Segment Time",
    .initial = 0, .limits = {-0.000125, 600000, 2e-11, 1e-7}, .digits = 15, .format = seconds,
    .dependsOn = {&segmentedState, &indexSegment, &acqSegments},
    .adjustLimits = AdjIndexedTimeTag,
});
cMntCtrl analyzeSegments({
    .group = Group::acq, .index = 25, .name = "analyzeSegments", .label = "Analyze Segments",
    .onChange = EffAnalyzeSegments,
});
cEnumCtrl<eState> analyzeSegmentsState({
    .group = Group::acq, .index = 26, .name = "analyzeSegmentsState", .label = "Analyze Segments State",
    .attributes = notRecalled,
    .onChange = EffAnalyzeSegmentsState,
});
// clang-format on

}  // namespace orvista::ctrl
