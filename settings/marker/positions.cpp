// Where the cursors are, and how far apart.
#include <algorithm>
#include <array>
#include <cfloat>
#include <cmath>

#include "controls/engine.h"
#include "hardware/setup/horizontal_axis.h"
#include "runtime/number_rounding.h"
#include "settings/channel/channel_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/marker/results.h"
#include "settings/marker/source_axes.h"
#include "settings/math/automatic_scale.h"
#include "settings/math/math_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

constexpr Limits axis{-DBL_MAX, DBL_MAX};  // the axis of the cursor's source sets them
constexpr unsigned readout = notRecalled | adjustOnly;

// True only for a value that was just set, not by the partner control and not while a setup is
// recalled. The Dual controls set both cursors with byPartner, so those sets don't count as a
// hand's.
bool IsSetByHand(const cCtrl& position) {
    return position.WasSet() && !position.Is(byPartner) && !CtrlSys().recalling;
}

// --- Positions

struct tSeen {
    // Source and axis that the position was last followed on. Follow needs them to turn the old
    // position into a fraction of the screen before it applies the new axis.
    eChanId source = eChanId::none;
    tMarkerAxis axis;
    bool hasPlaceAlone = false;  // on the screen, but no level: that comes with the function's scale
};
std::array<tSeen, 2> seenX, seenY;

// On another axis a cursor stays at the same place of the screen; on its own one at the same time or level. Where a
// measurement puts it for a while changes nothing of that.
void Follow(cF64Ctrl& position, tSeen& seen, eChanId source, const tMarkerAxis& axis, bool isAxisKnown = true) {
    // Without a source the range is opened and seen stays as it was, so the next source is still
    // compared with the last real axis.
    if (source == eChanId::none) return position.SetRange(-DBL_MAX, DBL_MAX);
    position.SetFormat(axis.unit);
    position.SetLimits(axis.limits);
    // An unknown scale gives no edges worth holding a cursor to, so the range is opened while unit
    // and steps still apply.
    if (!isAxisKnown) position.SetRange(-DBL_MAX, DBL_MAX);
    // Returning before seen is updated keeps the axis from before the measurement, which is what
    // the cursor is compared with once the mode is left.
    if (markerMode == eMarkerMode::measurement) return;
    // A new scale on the same source and unit doesn't count as another axis: the cursor keeps its
    // level and shifts on the screen. A new source with an identical axis moves nothing either.
    const bool isOther = axis.unit != seen.axis.unit || (source != seen.source && !(axis == seen.axis));
    const bool moves = (isOther || seen.hasPlaceAlone) && !position.WasSet();
    // From -4 to 4 V, a cursor at 1 V has the fraction 0.625; on an axis from -0.4 to 0.4 V it
    // lands at 0.1 V. A position that was just set skips this, as it already belongs to the new
    // axis.
    if (moves) position.Request(axis.At(seen.axis.FractionOf(position.Requested())));
    // The flag stays up while the scale is unknown, so the first call with a known scale places
    // the cursor again by its fraction. A level set by hand clears it, because that is meant as a
    // level.
    seen = {source, axis, !isAxisKnown && (moves || (position.WasSet() && !IsSetByHand(position)))};
}

bool HasKnownScale(eChanId source) {
    return !kFunctions.IsMember(source) || !IsScaleUnknown(IndexInKind(source));
}

// Zoomed, the knob steps by the pixels of the window in which the cursor is.
void StepByWindow(cF64Ctrl& position) {
    // Must run after Follow, whose SetLimits would overwrite the finer step. It applies only to a
    // position in seconds that lies inside the zoom window; one outside keeps the step of the main
    // axis.
    const cDvrXAxis& window = TimeDriver().Zoom();
    if (!zoomMode || position.Format() != seconds || position < window.LeftEdge() || position > window.RightEdge())
        return;
    Limits limits = position.GetLimits();
    limits.step = dlydDelay.GetLimits().step;
    position.SetLimits(limits);
}

void AdjMarkerX(cCtrl& control) {
    // Both X cursors share this handler, and the address of the control tells which of them is
    // being adjusted.
    const int marker = &control == &marker1X ? 0 : 1;
    cF64Ctrl& position = marker == 0 ? marker1X : marker2X;
    const eChanId source = marker == 0 ? marker1Src : marker2Src;
    Follow(position, seenX[marker], source, GetMarkerSourceAxes(source).x);
    StepByWindow(position);
    if (markerMode == eMarkerMode::measurement) position.Pin(MarkerAnalyzerResults().Of(marker).x);
}

void AdjMarkerY(cCtrl& control) {
    const int marker = &control == &marker1Y ? 0 : 1;
    cF64Ctrl& position = marker == 0 ? marker1Y : marker2Y;
    const eChanId source = marker == 0 ? marker1Src : marker2Src;
    Follow(position, seenY[marker], source, GetMarkerSourceAxes(source).y, HasKnownScale(source));
    // In these two modes the level comes from the analyzer's result, so it is pinned after Follow
    // has set unit and limits. When tracking a waveform only Y is pinned; X stays adjustable.
    if (markerMode == eMarkerMode::measurement || markerMode == eMarkerMode::trackWaveform)
        position.Pin(MarkerAnalyzerResults().Of(marker).y);
    else if (kDigitalBits.IsMember(source))
        position.Pin(noPosition);  // no scale to stand on
}

// A hand moves a cursor on the screen only. It may leave it with its time or level, when the screen shows others.
eCheck ChkPosition(cCtrl& control) {
    cF64Ctrl& position = static_cast<cF64Ctrl&>(control);
    const Limits limits = position.GetLimits();
    // Equal limits mark a pinned position. It is stored as it is, and the comparison is made
    // before Put, since afterwards it would always be equal.
    if (limits.min == limits.max) {  // found by the analyzer: not rounded
        const bool same = position == limits.min;
        position.Put(limits.min);
        return same ? eCheck::unchanged : eCheck::stored;
    }
    // A set by the partner or a recall, or no set at all, may leave the position off the screen,
    // so the range is opened for StandardCheck. The copy taken above restores the limits
    // afterwards.
    if (!IsSetByHand(position)) position.SetRange(-DBL_MAX, DBL_MAX);
    const eCheck outcome = position.StandardCheck();
    position.SetLimits(limits);
    // Makes the checked value the requested one too, so Follow later computes its fraction from
    // where the cursor really ended up.
    position.Request(position);
    return outcome;
}

// --- Both at once

// It stands for the first one. One of the two stays on the screen.
void AdjMarkerDual(cF64Ctrl& both, const cF64Ctrl& first, const cF64Ctrl& second) {
    const double apart = second - first;
    Limits limits = first.GetLimits();
    // The range grows by the distance on the side where the second cursor is still visible. On an
    // axis from 0 to 10 with the second one 3 above the first, the range is -3 to 10: at -3 the
    // second stands at 0, at 10 the first is still on the edge.
    apart > 0 ? limits.min -= apart : limits.max -= apart;
    both.SetFormat(first.Format());
    both.SetLimits(limits);
    if (markerMode == eMarkerMode::measurement) both.Pin(first);
    // Unless a hand has just moved it, the dual position follows the first cursor.
    if (!IsSetByHand(both)) both.Request(first);
}

void EffMarkerDual(const cF64Ctrl& both, cF64Ctrl& first, cF64Ctrl& second) {
    // The dual position also changes when it merely follows the first cursor; without this check
    // that would be taken for a move of both.
    if (!IsSetByHand(both)) return;
    // The second cursor goes first because the shift is measured from the first one's old
    // position. With cursors at 1 and 4 and the dual set to 3, the second goes to 6, then the
    // first to 3. In the other order the shift would be 0.
    second.Set(second + (both - first), byPartner);
    first.Set(both, byPartner);
}

void AdjMarkerDualX(cCtrl&) {
    AdjMarkerDual(markerDualX, marker1X, marker2X);
}
void AdjMarkerDualY(cCtrl&) {
    AdjMarkerDual(markerDualY, marker1Y, marker2Y);
}
void EffMarkerDualX(cCtrl&) {
    EffMarkerDual(markerDualX, marker1X, marker2X);
}
void EffMarkerDualY(cCtrl&) {
    EffMarkerDual(markerDualY, marker1Y, marker2Y);
}

// Cursors that lie on each other are spread over the screen when they appear.
void EffMarkerDfltLocation(cCtrl&) {
    // Cursors count as lying on each other within a tenth of a knob step, which absorbs rounding.
    const auto meet = [](const cF64Ctrl& a, const cF64Ctrl& b) { return std::abs(a - b) <= a.GetLimits().Step() / 10; };
    const bool isManual = markerMode == eMarkerMode::manual;
    if (CtrlSys().recalling || markerMode == eMarkerMode::off || markerMode == eMarkerMode::measurement) return;
    // In manual mode both X and Y must coincide before anything is spread; cursors that share a
    // time but differ in level are left alone. In other modes X alone decides.
    if (!meet(marker1X, marker2X) || (isManual && !meet(marker1Y, marker2Y))) return;
    const tMarkerAxes axes = GetMarkerSourceAxes(marker1Src);
    // Both are placed on the axis of the first cursor's source. From -5 to 5 ms they go to -3 and
    // 3 ms.
    marker1X.Set(axes.x.At(0.2), quiet);
    marker2X.Set(axes.x.At(0.8), quiet);
    if (!isManual || marker1Src.IsEmpty()) return;
    // With byPartner these don't count as set by hand, so on a function whose scale is still
    // unknown Follow remembers them as places and puts them right later.
    marker1Y.Set(axes.y.At(0.25), quiet | byPartner);
    marker2Y.Set(axes.y.At(0.75), quiet | byPartner);
}

// --- Differences

eCheck Show(cF64Ctrl& difference, double value) {
    // Compared before storing, so that an unchanged difference is reported as unchanged.
    const bool same = difference == value;
    difference.Request(value);
    difference.Put(value);
    return same ? eCheck::unchanged : eCheck::stored;
}

// Two levels that are told in decibels over something lie so many decibels apart.
tUnit UnitOfDifference(const tUnit& unit) {
    return unit == tUnit{eBaseUnits::dBV} || unit == tUnit{eBaseUnits::dBm} ? decibels : unit;
}

eCheck ShowDifference(cF64Ctrl& difference, const cF64Ctrl& first, const cF64Ctrl& second, bool shown) {
    const Limits& steps = first.GetLimits();
    const Limits limits{-DBL_MAX, DBL_MAX, steps.resolution, steps.step};
    difference.SetFormat(UnitOfDifference(first.Format()));
    if (difference.GetLimits() != limits) difference.SetLimits(limits);  // the screen may be reading them
    // Positions in different units, such as seconds and hertz, have no difference, and neither has
    // one the analyzer didn't find. All of these show noPosition.
    if (!shown || !IsPosition(first) || !IsPosition(second) || first.Format() != second.Format())
        return Show(difference, noPosition);
    // Signed: negative when the second cursor lies before or below the first.
    return Show(difference, RoundToResolution(second - first, steps.resolution, difference.Digits()));
}

eCheck ChkDeltaX(cCtrl&) {
    return ShowDifference(deltaX, marker1X, marker2X, markerMode != eMarkerMode::off);
}

eCheck ChkDeltaY(cCtrl&) {
    const bool shown = markerMode == eMarkerMode::manual || markerMode == eMarkerMode::trackWaveform ||
                       markerMode == eMarkerMode::measurement;
    return ShowDifference(deltaY, marker1Y, marker2Y, shown);
}

eCheck ChkMarkerFreq(cCtrl&) {
    constexpr int digits = 5;
    // Cursors at the same place would divide by zero, and a missing difference would give a tiny
    // but false frequency.
    if (!IsPosition(deltaX) || deltaX == 0) return Show(markerFreq, noPosition);
    // The sign is dropped: 2 ms apart in either order gives 500 Hz.
    return Show(markerFreq, RoundToResolution(std::abs(1 / deltaX), 1e-8, digits));
}

}  // namespace

// Position and remembered axis are converted together, so the fraction of the screen still holds.
// With a factor of 10, 0.2 V on -0.4 to 0.4 V becomes 2 V on -4 to 4 V, at 0.75 both times.
void KeepCursorsOn(eChanId trace, double factor, double shift) {
    const auto convert = [&](double level) { return level * factor + shift; };
    const auto keep = [&](cF64Ctrl& position, tSeen& seen) {
        position.Convert(convert);
        // A negative factor swaps the edges: -1 to 3 times -1 gives 1 and -3, which must be stored
        // as -3 to 1.
        const auto [min, max] = std::minmax({convert(seen.axis.limits.min), convert(seen.axis.limits.max)});
        seen.axis.limits.min = min, seen.axis.limits.max = max;
    };
    // In XY mode channel 1 is the horizontal axis and channel 2 the vertical one for both cursors,
    // whatever their sources. Otherwise a trace concerns only the levels of cursors last followed
    // on it.
    const bool isXy = timeMode == eTimeMode::xy;
    for (const int marker : {0, 1}) {
        if (isXy && trace == eChanId::ch1) keep(marker == 0 ? marker1X : marker2X, seenX[marker]);
        if (trace == (isXy ? eChanId::ch2 : seenY[marker].source))
            keep(marker == 0 ? marker1Y : marker2Y, seenY[marker]);
    }
    // The ratio's levels are tied to the first cursor's source alone.
    if (trace != seenY[0].source) return;
    markerYRatioStart.Convert(convert);
    markerYRatioEnd.Convert(convert);
}

// clang-format off
cF64Ctrl marker1X({
    .group = Group::marker, .index = 5, .name = "marker1X", .label = "Marker X1",
    .limits = axis, .digits = 15, .format = seconds,
    .dependsOn = {&markerMode, &marker1Src, {&funcOp, 0}, {&funcFftSpan, 0}, {&funcFftCenter, 0},
                  {&funcAutoscaleDone, 0}, &configTimeMode, &calcMain, &calcDlyd, &zoomMode},
    .adjustLimits = AdjMarkerX, .check = ChkPosition,
});
cF64Ctrl marker2X({
    .group = Group::marker, .index = 6, .name = "marker2X", .label = "Marker X2",
    .limits = axis, .digits = 15, .format = seconds,
    .dependsOn = {&markerMode, &marker2Src, {&funcOp, 0}, {&funcFftSpan, 0}, {&funcFftCenter, 0},
                  {&funcAutoscaleDone, 0}, &configTimeMode, &calcMain, &calcDlyd, &zoomMode},
    .adjustLimits = AdjMarkerX, .check = ChkPosition,
});
// Its dependencies are what the level axis is built from, where the X cursors list time base and
// FFT settings instead. An input newly read by GetMarkerSourceAxes belongs in these lists too.
cF64Ctrl marker1Y({
    .group = Group::marker, .index = 9, .name = "marker1Y", .label = "Marker Y1",
    .limits = axis, .digits = 15, .format = volts,
    .dependsOn = {&markerMode, &marker1Src, &chanYScale, {&funcOp, 0}, {&funcScale, 0}, {&funcOffset, 0},
                  {&funcAutoscaleDone, 0}},
    .adjustLimits = AdjMarkerY, .check = ChkPosition,
});
cF64Ctrl marker2Y({
    .group = Group::marker, .index = 10, .name = "marker2Y", .label = "Marker Y2",
    .limits = axis, .digits = 15, .format = volts,
    .dependsOn = {&markerMode, &marker2Src, &chanYScale, {&funcOp, 0}, {&funcScale, 0}, {&funcOffset, 0},
                  {&funcAutoscaleDone, 0}},
    .adjustLimits = AdjMarkerY, .check = ChkPosition,
});
cF64Ctrl markerDualX({  // moves both
    .group = Group::marker, .index = 15, .name = "markerDualX", .label = "Marker Dual X",
    .limits = axis, .digits = 15, .format = seconds, .dependsOn = {&marker1X, &marker2X, &zoomMode},
    .adjustLimits = AdjMarkerDualX, .onChange = EffMarkerDualX,
});
cF64Ctrl markerDualY({
    .group = Group::marker, .index = 16, .name = "markerDualY", .label = "Marker Dual Y",
    .limits = axis, .digits = 15, .format = volts, .dependsOn = {&marker1Src, &marker2Src, &marker1Y, &marker2Y},
    .adjustLimits = AdjMarkerDualY, .onChange = EffMarkerDualY,
});
cMntCtrl markerDfltLocation({
    .group = Group::marker, .index = 33, .name = "markerDfltLocation", .label = "Marker Default Location",
    .dependsOn = {&markerMode},
    .onChange = EffMarkerDfltLocation,
});

// The value is worked out in the check from the two positions, so there is no adjustLimits;
// ShowDifference sets unit and limits itself.
cF64Ctrl deltaX({
    .group = Group::marker, .index = 12, .name = "deltaX", .label = "Delta X",
    .limits = axis, .digits = 15, .format = seconds, .attributes = readout,
    .dependsOn = {&markerMode, &marker1Src, &marker2Src, &marker1X, &marker2X, &configTimeMode},
    .check = ChkDeltaX,
});
cF64Ctrl deltaY({
    .group = Group::marker, .index = 11, .name = "deltaY", .label = "Delta Y",
    .limits = axis, .digits = 15, .format = volts, .attributes = readout,
    .dependsOn = {&markerMode, &marker1Src, &marker2Src, &marker1Y, &marker2Y},
    .check = ChkDeltaY,
});
cF64Ctrl markerFreq({
    .group = Group::marker, .index = 13, .name = "markerFreq", .label = "Marker Frequency",
    .limits = axis, .digits = 15, .format = hertz, .attributes = readout, .dependsOn = {&markerMode, &deltaX},
    .check = ChkMarkerFreq,
});
// clang-format on

}  // namespace orvista::ctrl
