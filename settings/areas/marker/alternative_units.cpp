// The cursors' positions in degrees, percent or hertz.
#include <cfloat>

#include "settings/areas/display/display_controls.h"
#include "settings/areas/marker/marker_controls.h"
#include "settings/areas/power/power_controls.h"
#include "settings/areas/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

// No bounds in practice, but steps of 0.1 for the readouts that use it.
constexpr Limits tenths{-DBL_MAX, DBL_MAX, 0.1, 0.1};
// DBL_MIN is the smallest positive normal double, not the most negative one. That is why the lower
// bound is written -DBL_MAX, and why DBL_MIN can serve as a step so fine that it hardly rounds
// anything.
constexpr Limits anyNumber{-DBL_MAX, DBL_MAX, DBL_MIN, DBL_MIN};
// For values that follow from other controls, which a recalled setup therefore need not bring
// back.
constexpr unsigned readout = notRecalled | adjustOnly;

}  // namespace

// clang-format off
cEnumCtrl<eMarkerXUnits> markerXUnits({
    .group = Group::marker, .index = 19, .name = "markerXUnits", .label = "Marker X Units",
    .dependsOn = {&markerMode, &marker1Src, &marker2Src, &timeMode, &pwrState, &pwrAnalysisMode},
});
// Depends on gratType, where the X units depend on the power analysis instead; the readouts below
// keep the same division.
cEnumCtrl<eMarkerYUnits> markerYUnits({
    .group = Group::marker, .index = 20, .name = "markerYUnits", .label = "Marker Y Units",
    .dependsOn = {&markerMode, &marker1Src, &marker2Src, &gratType, &timeMode},
});

// Positions of 0 and 360 degrees, or of 0 and 100 percent.
cF64Ctrl markerXRatioStart({
    .group = Group::marker, .index = 29, .name = "markerXRatioStart", .label = "Marker X Ratio Start",
    .initial = -0.00025, .limits = anyNumber, .digits = 15, .format = blankUnit,
});
// With the initial -0.00025 and 0.00025 the span is 0.0005, so a cursor at 0 stands halfway, at
// 180 degrees or 50 percent.
cF64Ctrl markerXRatioEnd({
    .group = Group::marker, .index = 30, .name = "markerXRatioEnd", .label = "Marker X Ratio End",
    .initial = 0.00025, .limits = anyNumber, .digits = 15, .format = blankUnit,
});
// The Y reference starts above its end: 0 percent at 2.5 and 100 percent at -2.5, a span of -5.
// Code that uses the pair must keep the sign and not assume that the start is the smaller.
cF64Ctrl markerYRatioStart({
    .group = Group::marker, .index = 31, .name = "markerYRatioStart", .label = "Marker Y Ratio Start",
    .initial = 2.5, .limits = anyNumber, .digits = 15, .format = blankUnit,
});
cF64Ctrl markerYRatioEnd({
    .group = Group::marker, .index = 32, .name = "markerYRatioEnd", .label = "Marker Y Ratio End",
    .initial = -2.5, .limits = anyNumber, .digits = 15, .format = blankUnit,
});
cMntCtrl markerXRatioCfg({  // takes the cursors' positions for them
    .group = Group::marker, .index = 27, .name = "markerXRatioCfg", .label = "Marker X Ratio Config",
});
cMntCtrl markerYRatioCfg({
    .group = Group::marker, .index = 28, .name = "markerYRatioCfg", .label = "Marker Y Ratio Config",
});

// Depends on the reference positions as well as on the cursor. Moving markerXRatioEnd alone
// changes the reading in degrees or percent while marker1X stays where it is.
cF64Ctrl marker1XAlt({
    .group = Group::marker, .index = 21, .name = "marker1XAlt", .label = "Alt Marker X1",
    .limits = tenths, .digits = 15, .format = seconds, .attributes = readout,
    .dependsOn = {&marker1X, &markerXUnits, &markerXRatioCfg, &markerXRatioStart, &markerXRatioEnd, &pwrState,
                  &pwrAnalysisMode},
});
// The same list as for marker1XAlt with the other cursor in it; a new dependency belongs in both,
// or the two readings can be in step with different settings.
cF64Ctrl marker2XAlt({
    .group = Group::marker, .index = 22, .name = "marker2XAlt", .label = "Alt Marker X2",
    .limits = tenths, .digits = 15, .format = seconds, .attributes = readout,
    .dependsOn = {&marker2X, &markerXUnits, &markerXRatioCfg, &markerXRatioStart, &markerXRatioEnd, &pwrState,
                  &pwrAnalysisMode},
});
// Built on the two converted positions, not on marker1X and marker2X, so units and references
// reach it through them. A moved cursor 1 passes marker1XAlt first. It gives bounds only, without
// the steps of 0.1.
cF64Ctrl markerDeltaXAlt({
    .group = Group::marker, .index = 23, .name = "markerDeltaXAlt", .label = "Alt Delta X",
    .limits = {-DBL_MAX, DBL_MAX}, .digits = 15, .format = seconds, .attributes = readout,
    .dependsOn = {&marker1XAlt, &marker2XAlt},
});
// Has 4 digits where the X readouts have 15, and follows gratType rather than the power analysis.
cF64Ctrl marker1YAlt({
    .group = Group::marker, .index = 24, .name = "marker1YAlt", .label = "Alt Marker Y1",
    .limits = tenths, .digits = 4, .format = volts, .attributes = readout,
    .dependsOn = {&marker1Y, &markerYUnits, &markerYRatioCfg, &markerYRatioStart, &markerYRatioEnd, &gratType},
});
cF64Ctrl marker2YAlt({
    .group = Group::marker, .index = 25, .name = "marker2YAlt", .label = "Alt Marker Y2",
    .limits = tenths, .digits = 4, .format = volts, .attributes = readout,
    .dependsOn = {&marker2Y, &markerYUnits, &markerYRatioCfg, &markerYRatioStart, &markerYRatioEnd, &gratType},
});
cF64Ctrl markerDeltaYAlt({
    .group = Group::marker, .index = 26, .name = "markerDeltaYAlt", .label = "Alt Delta Y",
    .limits = tenths, .digits = 4, .format = volts, .attributes = readout,
    .dependsOn = {&marker1YAlt, &marker2YAlt, &gratType},
});
// clang-format on

}  // namespace orvista::ctrl
