/*
 * Defines the controls of segmented acquisition: how many segments are wanted, how many there are,
 * which one is looked at and when it was taken. The choice of a segment depends on acqSegments,
 * and the time tag on that choice. The indices 19 to 22, 25 and 26 are those that
 * acquisition_mode.cpp leaves free in Group::acq.
 */
#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/timebase/timebase_controls.h"

namespace orvista::ctrl {

// clang-format off
cI32Ctrl wantedSegments({
    .group = Group::acq, .index = 19, .name = "wantedSegments", .label = "Wanted Segments",
    .initial = 2, .limits = {2, 250, 1, 1}, .digits = 5,
});
// Counts from 1, while acqSegments starts at 0 for no segments yet.
cI32Ctrl indexSegment({
    .group = Group::acq, .index = 20, .name = "indexSegment", .label = "Index Segment",
    .initial = 1, .limits = {1, 250, 1, 1}, .digits = 5,
    .attributes = notRecalled, .dependsOn = {&runMode, &segmentedState, &acqSegments},
});
cI32Ctrl acqSegments({
    .group = Group::acq, .index = 21, .name = "acqSegments", .label = "Acq Segments",
    .initial = 0, .limits = {0, 250, 1, 1}, .digits = 5, .attributes = notRecalled,
});
// In seconds, from -125 microseconds to 600000, almost seven days.
cF64Ctrl indexedTimeTag({
    .group = Group::acq, .index = 22, .name = "indexedTimeTag", .label = "Segment Time",
    .initial = 0, .limits = {-0.000125, 600000, 2e-11, 1e-7}, .digits = 15, .format = seconds,
    .dependsOn = {&segmentedState, &indexSegment},
});
cMntCtrl analyzeSegments({
    .group = Group::acq, .index = 25, .name = "analyzeSegments", .label = "Analyze Segments",
});
cEnumCtrl<eState> analyzeSegmentsState({
    .group = Group::acq, .index = 26, .name = "analyzeSegmentsState", .label = "Analyze Segments State",
    .attributes = notRecalled,
});
// clang-format on

}  // namespace orvista::ctrl
