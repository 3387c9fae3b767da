// The cursors' mode, sources and positions.
#include "settings/areas/marker/marker_controls.h"

#include <cfloat>

#include "settings/areas/channel/channel_controls.h"
#include "settings/areas/digital/digital_controls.h"
#include "settings/areas/math/math_controls.h"
#include "settings/areas/measurement/measurement_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

constexpr Limits axis{-DBL_MAX, DBL_MAX};  // the axis of the cursor's source sets them
// Whether a cursor is on belongs to the instrument rather than to a setup: recalling a setup
// leaves it alone, and power-on restores it.
constexpr unsigned markerOn = notRecalled | recalledAtPowerOn | factoryDefaultOnly;
constexpr unsigned readout = notRecalled | adjustOnly;

}  // namespace

// clang-format off
cEnumCtrl<eMarkerMode> markerMode({
    .group = Group::marker, .index = 0, .name = "markerMode", .label = "Marker Mode", .attributes = noLimitMessage,
    .dependsOn = {&measMode, &timeMode, &configTimeMode},
});
// Starts with no source and may be without one again. The dependencies are what can take a source
// away or change its unit: channels, digital traces, function 0 and waveform memories. A new kind
// of source belongs here, in marker2Src and in installMarkerMeas.
cEnumCtrl<eChanId> marker1Src({
    .group = Group::marker, .index = 1, .name = "marker1Src", .label = "Marker 1 Source", .initial = eChanId::none,
    .mayBeEmpty = true,
    .dependsOn = {&markerMode, &chanUnits, &chanOn, &digitalYScale, {&funcOn, 0}, {&funcOp, 0}, &wfmMemMasterState,
                  &wfmMemState, &installMeas, &configTimeMode},
});
// Depends on marker1Src besides the shared list, but not the other way round. Adding the reverse
// would make the two depend on each other in a circle.
cEnumCtrl<eChanId> marker2Src({
    .group = Group::marker, .index = 2, .name = "marker2Src", .label = "Marker 2 Source", .initial = eChanId::none,
    .mayBeEmpty = true,
    .dependsOn = {&markerMode, &chanUnits, &chanOn, &digitalYScale, {&funcOn, 0}, {&funcOp, 0}, &wfmMemMasterState,
                  &wfmMemState, &installMeas, &configTimeMode, &marker1Src},
});
// Unlike the two sources above it has no mayBeEmpty and starts at D0. Only digital channels are
// allowed, so the waveform memories are not among its dependencies.
cEnumCtrl<eChanId> marker1DigSrc({
    .group = Group::marker, .index = 17, .name = "marker1DigSrc", .label = "Marker 1 Digital Source",
    .initial = eChanId::d0, .allowed = kDigitalBits,
    .dependsOn = {&markerMode, &chanUnits, &chanOn, &digitalYScale, {&funcOn, 0}, {&funcOp, 0}, &installMeas,
                  &configTimeMode},
});
// May be empty, as all four cursor lines can be off. It depends on each of their states, so that
// the choice can follow when the selected line is switched off.
cEnumCtrl<eMarkerSelect> markerSelect({
    .group = Group::marker, .index = 18, .name = "markerSelect", .label = "Marker Select", .mayBeEmpty = true,
    .attributes = noLimitMessage,
    .dependsOn = {&markerMode, &marker1XOn, &marker2XOn, &marker1YOn, &marker2YOn, &marker1Src, &marker2Src},
});
// markerMode is not listed, but still arrives through marker1Src, which depends on it. The Y
// states below name it directly as well.
cEnumCtrl<eState> marker1XOn({
    .group = Group::marker, .index = 3, .name = "marker1XOn", .label = "Marker 1 X On", .attributes = markerOn,
    .dependsOn = {&marker1Src, &measMode, &installMeas},
});
cEnumCtrl<eState> marker2XOn({
    .group = Group::marker, .index = 4, .name = "marker2XOn", .label = "Marker 2 X On", .attributes = markerOn,
    .dependsOn = {&marker2Src, &measMode, &installMeas},
});
cEnumCtrl<eState> marker1YOn({
    .group = Group::marker, .index = 7, .name = "marker1YOn", .label = "Marker 1 Y On", .attributes = markerOn,
    .dependsOn = {&markerMode, &marker1Src, &measMode, &installMeas},
});
cEnumCtrl<eState> marker2YOn({
    .group = Group::marker, .index = 8, .name = "marker2YOn", .label = "Marker 2 Y On", .attributes = markerOn,
    .dependsOn = {&markerMode, &marker2Src, &measMode, &installMeas},
});

// The span and centre of the FFT count because the X axis of a spectrum is frequency: a change
// there moves the axis under the cursor. The timebase controls do the same for sources shown over
// time.
cF64Ctrl marker1X({
    .group = Group::marker, .index = 5, .name = "marker1X", .label = "Marker X1",
    .limits = axis, .digits = 15, .format = seconds,
    .dependsOn = {&markerMode, &marker1Src, {&funcOp, 0}, {&funcFftSpan, 0}, {&funcFftCenter, 0},
                  {&funcAutoscaleDone, 0}, &configTimeMode, &calcMain, &calcDlyd, &zoomMode},
});
// Apart from its source, the list is that of marker1X. Keep them alike, or one cursor misses a
// change that the other follows.
cF64Ctrl marker2X({
    .group = Group::marker, .index = 6, .name = "marker2X", .label = "Marker X2",
    .limits = axis, .digits = 15, .format = seconds,
    .dependsOn = {&markerMode, &marker2Src, {&funcOp, 0}, {&funcFftSpan, 0}, {&funcFftCenter, 0},
                  {&funcAutoscaleDone, 0}, &configTimeMode, &calcMain, &calcDlyd, &zoomMode},
});
// Follows the vertical scale and offset of the source, not the timebase, so zooming or a new time
// scale does not reach it by this list.
cF64Ctrl marker1Y({
    .group = Group::marker, .index = 9, .name = "marker1Y", .label = "Marker Y1",
    .limits = axis, .digits = 15, .format = volts,
    .dependsOn = {&markerMode, &marker1Src, &chanYScale, {&funcOp, 0}, {&funcScale, 0}, {&funcOffset, 0},
                  {&funcAutoscaleDone, 0}},
});
cF64Ctrl marker2Y({
    .group = Group::marker, .index = 10, .name = "marker2Y", .label = "Marker Y2",
    .limits = axis, .digits = 15, .format = volts,
    .dependsOn = {&markerMode, &marker2Src, &chanYScale, {&funcOp, 0}, {&funcScale, 0}, {&funcOffset, 0},
                  {&funcAutoscaleDone, 0}},
});
cF64Ctrl markerDualX({  // moves both
    .group = Group::marker, .index = 15, .name = "markerDualX", .label = "Marker Dual X",
    .limits = axis, .digits = 15, .format = seconds, .dependsOn = {&marker1X, &marker2X, &zoomMode},
});
// Depends on both positions, so it is brought up to date when either cursor moves alone. It lists
// the two sources, where markerDualX lists zoomMode.
cF64Ctrl markerDualY({
    .group = Group::marker, .index = 16, .name = "markerDualY", .label = "Marker Dual Y",
    .limits = axis, .digits = 15, .format = volts, .dependsOn = {&marker1Src, &marker2Src, &marker1Y, &marker2Y},
});
// Follows the mode only. The four positions depend on markerMode themselves and not on this
// control, so the table sets no order between them and it.
cMntCtrl markerDfltLocation({
    .group = Group::marker, .index = 33, .name = "markerDfltLocation", .label = "Marker Default Location",
    .dependsOn = {&markerMode},
});
// Depends on funcOn as a whole, where the sources above name only its entry 0, and on
// marker1DigSrc, which no other control here lists.
cMntCtrl installMarkerMeas({
    .group = Group::marker, .index = 14, .name = "installMarkerMeas", .label = "Install Marker Meas",
    .dependsOn = {&markerMode, &marker1Src, &marker1DigSrc, &marker2Src, &chanOn, &digitalYScale, &funcOn, &measMode,
                  &wfmMemMasterState, &wfmMemState},
});

// Comes after both positions. Sources and mode are listed too, as a change of either can alter the
// difference or its unit.
cF64Ctrl deltaX({
    .group = Group::marker, .index = 12, .name = "deltaX", .label = "Delta X",
    .limits = axis, .digits = 15, .format = seconds, .attributes = readout,
    .dependsOn = {&markerMode, &marker1Src, &marker2Src, &marker1X, &marker2X, &configTimeMode},
});
cF64Ctrl deltaY({
    .group = Group::marker, .index = 11, .name = "deltaY", .label = "Delta Y",
    .limits = axis, .digits = 15, .format = volts, .attributes = readout,
    .dependsOn = {&markerMode, &marker1Src, &marker2Src, &marker1Y, &marker2Y},
});
// Depends on deltaX rather than on the two positions, so a moved cursor goes through deltaX first
// and the frequency never needs the positions themselves.
cF64Ctrl markerFreq({
    .group = Group::marker, .index = 13, .name = "markerFreq", .label = "Marker Frequency",
    .limits = axis, .digits = 15, .format = hertz, .attributes = readout, .dependsOn = {&markerMode, &deltaX},
});
// clang-format on

}  // namespace orvista::ctrl
