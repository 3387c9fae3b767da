// The cursors' mode and sources, and what the analyzer is to find at them.
#include "settings/marker/marker_controls.h"

#include "analysis/core/measurement_dispatch.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_channels.h"
#include "settings/marker/results.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

constexpr unsigned markerOn = notRecalled | recalledAtPowerOn | factoryDefaultOnly;

bool ShowsPattern() {
    return markerMode == eMarkerMode::patternBinary || markerMode == eMarkerMode::patternHex;
}

// Cursors move by hand, or show where the last measurement was taken.
void AdjMarkerMode(cCtrl&) {
    using enum eMarkerMode;
    const bool xy = timeMode == eTimeMode::xy;
    // With cursors chosen, an XY plot still offers all four modes but allows only manual.
    // Otherwise the mode is not the user's choice: a single value is allowed, which follows from
    // measMode and timeMode.
    if (measMode == eMeasMode::cursor) {
        markerMode.OfferOnly({manual, trackWaveform, patternBinary, patternHex});
        markerMode.AllowOnly(xy ? cSet{manual} : markerMode.Offered());
    } else {
        markerMode.AllowOnly({measMode == eMeasMode::quickMeasure && !xy ? measurement : off});
        markerMode.OfferAllowed();
    }
}

// --- Sources

// The measurement that the cursors follow; `marker` finds its point on one of the two sources.
eChanId TrackedSource(int marker) {
    // What the analyzer found goes first; until it has reported a source, the measurement's
    // definition decides. For a measurement from ch1 to ch2, marker 0 gets ch1 and marker 1 gets
    // ch2; with one source both get ch1. Callers make sure that a measurement is tracked.
    if (const eChanId found = MarkerAnalyzerResults().Of(marker).source; found != eChanId::none) return found;
    const tMeasDefinition definition = MeasurementOf(GetTrackedMeasSlot());
    return marker == 1 && definition.source2 != eChanId::none ? definition.source2 : definition.source1;
}

void AdjMarker1Src(cCtrl&) {
    const cSourceSet buses = kDigitalBuses | kSerialSources;
    // Only displayed sources are allowed, but all available ones are offered, so that the choice
    // can show those that are off.
    cSourceSet sources = SignalSources().displayed.Get() - buses;
    marker1Src.OfferOnly(SignalSources().available.Get() - buses);
    if (markerMode == eMarkerMode::off) sources = {};
    if (markerMode == eMarkerMode::measurement && GetTrackedMeasSlot() >= 0) sources = {TrackedSource(0)};
    // The removals follow the assignments above, which could otherwise bring ch1 or f1 back.
    if (timeMode == eTimeMode::xy) sources.Remove(eChanId::ch1);
    if (ShowsPattern()) sources.Remove(eChanId::f1);
    marker1Src.AllowOnly(sources);
    // The second source copies the offered and allowed sets, which can change while the value of
    // marker1Src stays the same.
    marker2Src.Mark();
}

// Only two cursors that track can be on different waveforms: a difference of levels needs one scale.
void AdjMarker2Src(cCtrl&) {
    const bool isTracking = markerMode == eMarkerMode::trackWaveform;
    marker2Src.OfferOnly(marker1Src.Offered());
    // This set remains for cursors that track, and when marker1Src is empty; the branches below
    // narrow it to one source.
    marker2Src.AllowOnly(marker1Src.Allowed());
    // A measurement between two sources puts the second cursor on its own one, whatever the first
    // is on.
    if (markerMode == eMarkerMode::measurement && GetTrackedMeasSlot() >= 0)
        marker2Src.AllowOnly({TrackedSource(1)});
    else if (!isTracking && !marker1Src.IsEmpty())
        marker2Src.AllowOnly({marker1Src});
}

// Which digital channels a pattern shows: the last one stands for all, a bus for its own.
void AdjMarker1DigSrc(cCtrl&) {
    const eChanId all = PlatformProfile().digitalChannels == 8 ? eChanId::d7 : eChanId::d15;
    marker1DigSrc.OfferOnly(kDigitalBuses | cSourceSet{all});
    // The entry for all channels is allowed even with no bus displayed, so this set is never
    // empty.
    marker1DigSrc.AllowOnly((kDigitalBuses & SignalSources().displayed.Get()) | cSourceSet{all});
}

// --- Which of them are shown

bool IsShown(bool isX, eChanId source) {
    // Cursors for time are shown even if their source is off. Those for levels need a displayed
    // waveform, and a digital channel has no levels to point at. Patterns are read at times only.
    const bool displayed = SignalSources().displayed.IsMember(source);
    switch (markerMode) {
        case eMarkerMode::manual:
        case eMarkerMode::trackWaveform:
            return isX || (displayed && !kDigitalBits.IsMember(source));
        case eMarkerMode::patternBinary:
        case eMarkerMode::patternHex:
            return isX;
        default:
            return false;
    }
}

// The installed measurement's row tells which cursors it uses. The slot is tested first, since
// MeasurementOf is asked for that slot.
bool IsShownByMeasurement(const cCtrl& control, eChanId source) {
    if (GetTrackedMeasSlot() < 0 || !SignalSources().displayed.IsMember(source)) return false;
    const tMeasRow* row = FindMeasRow(MeasurementOf(GetTrackedMeasSlot()).type);
    if (!row) return false;
    if (&control == &marker1XOn) return row->HasMarker("x1");
    if (&control == &marker2XOn) return row->HasMarker("x2");
    // Only the two level cursors are left here, as AdjMarkerOn serves four controls and the time
    // cursors have returned above.
    return row->HasMarker(&control == &marker1YOn ? "y1" : "y2");
}

// Allows a single state, so a cursor's visibility follows from mode and source and cannot be
// chosen against them. The cast requires that each control using this is an on/off control.
void AdjMarkerOn(cCtrl& control) {
    const bool isFirst = &control == &marker1XOn || &control == &marker1YOn;
    const bool isX = &control == &marker1XOn || &control == &marker2XOn;
    const eChanId source = isFirst ? marker1Src : marker2Src;
    const bool on =
        markerMode == eMarkerMode::measurement ? IsShownByMeasurement(control, source) : IsShown(isX, source);
    static_cast<cEnumCtrl<eState>&>(control).AllowOnly({on ? eState::on : eState::off});
}

// Those that a hand can move. On a waveform only their times: it has the levels.
void AdjMarkerSelect(cCtrl&) {
    using enum eMarkerSelect;
    const bool isMoved = markerMode != eMarkerMode::measurement;
    const bool isLevelMoved = isMoved && markerMode != eMarkerMode::trackWaveform;
    cSet<eMarkerSelect> moved;
    if (isMoved && marker1XOn) moved.Add(x1);
    if (isMoved && marker2XOn) moved.Add(x2);
    // A pair can be moved only if both of its cursors are shown. In measurement mode nothing is
    // added, and markerSelect may be empty for that.
    if (isMoved && marker1XOn && marker2XOn) moved.Add(x1x2);
    if (isLevelMoved && marker1YOn) moved.Add(y1);
    if (isLevelMoved && marker2YOn) moved.Add(y2);
    if (isLevelMoved && marker1YOn && marker2YOn) moved.Add(y1y2);
    markerSelect.AllowOnly(moved);
    markerSelect.OfferAllowed();
}

// --- For the analyzer

tMarkerSetup PresentSetup() {
    // The times go along in every mode, while `kind` keeps its default unless the cursors track a
    // waveform or show a pattern.
    tMarkerSetup setup{.times = {marker1X, marker2X}};
    if (markerMode == eMarkerMode::trackWaveform && !marker1Src.IsEmpty()) {
        setup.kind = eMarkerKind::value;
        setup.sources = {marker1Src, marker2Src};
    } else if (ShowsPattern()) {
        const eChanId bits = marker1DigSrc;
        setup.kind = eMarkerKind::pattern;
        // The analog sources are always part of the pattern. A chosen bus adds just its own bits;
        // any other choice adds all digital channels.
        setup.pattern = kAnalogSources | (kDigitalBuses.IsMember(bits) ? BitsOfBus(bits) : kDigitalBits);
    }
    return setup;
}

void EffInstallMarkerMeas(cCtrl&) {
    // The setup that was last handed over, kept to tell what has changed since.
    static tMarkerSetup before;
    const tMarkerSetup setup = PresentSetup();
    // Acquisition is not halted when there was nothing to find and still is nothing. Going from a
    // value or pattern to off passes on, because the analyzer must be told of it.
    if (setup.kind == eMarkerKind::off && before.kind == eMarkerKind::off) return;
    HaltSigPath();
    Analyzer().RequestAnalysis();
    // The level on another waveform is none of this one, whose record may take its time.
    for (const int marker : {0, 1}) {
        // Only a cursor whose waveform has changed loses its result. Going from ch1 and ch1 to ch1
        // and ch2 clears marker 1 and leaves marker 0 its level.
        if (setup.kind != eMarkerKind::value || setup.sources[marker] == before.sources[marker]) continue;
        // Naming just the marker leaves the other fields at their defaults, which replaces the old
        // source and level.
        MarkerAnalyzerResults().ReportMarkerResults({.marker = marker});
        MarkCtrlList({&marker1Y, &marker2Y});
    }
    // Has to follow the loop, which still compares with the previous sources.
    before = setup;
    Analyzer().SetMarkerSetup(setup);
}

}  // namespace

// clang-format off
cEnumCtrl<eMarkerMode> markerMode({
    .group = Group::marker, .index = 0, .name = "markerMode", .label = "Marker Mode", .attributes = noLimitMessage,
    .dependsOn = {&measMode, &timeMode, &configTimeMode},
    .adjustLimits = AdjMarkerMode,
});
cEnumCtrl<eChanId> marker1Src({
    .group = Group::marker, .index = 1, .name = "marker1Src", .label = "Marker 1 Source", .initial = eChanId::none,
    .mayBeEmpty = true,
    .dependsOn = {&markerMode, &chanUnits, &chanOn, &digitalYScale, {&funcOn, 0}, {&funcOp, 0}, &wfmMemMasterState,
                  &wfmMemState, &installMeas, &configTimeMode},
    .adjustLimits = AdjMarker1Src,
});
// Depends on marker1Src besides what that depends on, since its offered and allowed sets are
// copied from there.
cEnumCtrl<eChanId> marker2Src({
    .group = Group::marker, .index = 2, .name = "marker2Src", .label = "Marker 2 Source", .initial = eChanId::none,
    .mayBeEmpty = true,
    .dependsOn = {&markerMode, &chanUnits, &chanOn, &digitalYScale, {&funcOn, 0}, {&funcOp, 0}, &wfmMemMasterState,
                  &wfmMemState, &installMeas, &configTimeMode, &marker1Src},
    .adjustLimits = AdjMarker2Src,
});
cEnumCtrl<eChanId> marker1DigSrc({
    .group = Group::marker, .index = 17, .name = "marker1DigSrc", .label = "Marker 1 Digital Source",
    .initial = eChanId::d0,
    .dependsOn = {&markerMode, &chanUnits, &chanOn, &digitalYScale, {&funcOn, 0}, {&funcOp, 0}, &installMeas,
                  &configTimeMode},
    .adjustLimits = AdjMarker1DigSrc,
});
// Follows the four on/off states, so that a cursor which disappears can no longer be the one that
// the knob moves.
cEnumCtrl<eMarkerSelect> markerSelect({
    .group = Group::marker, .index = 18, .name = "markerSelect", .label = "Marker Select", .mayBeEmpty = true,
    .attributes = noLimitMessage,
    .dependsOn = {&markerMode, &marker1XOn, &marker2XOn, &marker1YOn, &marker2YOn, &marker1Src, &marker2Src},
    .adjustLimits = AdjMarkerSelect,
});
cEnumCtrl<eState> marker1XOn({
    .group = Group::marker, .index = 3, .name = "marker1XOn", .label = "Marker 1 X On", .attributes = markerOn,
    .dependsOn = {&marker1Src, &measMode, &installMeas},
    .adjustLimits = AdjMarkerOn,
});
cEnumCtrl<eState> marker2XOn({
    .group = Group::marker, .index = 4, .name = "marker2XOn", .label = "Marker 2 X On", .attributes = markerOn,
    .dependsOn = {&marker2Src, &measMode, &installMeas},
    .adjustLimits = AdjMarkerOn,
});
cEnumCtrl<eState> marker1YOn({
    .group = Group::marker, .index = 7, .name = "marker1YOn", .label = "Marker 1 Y On", .attributes = markerOn,
    .dependsOn = {&markerMode, &marker1Src, &measMode, &installMeas},
    .adjustLimits = AdjMarkerOn,
});
cEnumCtrl<eState> marker2YOn({
    .group = Group::marker, .index = 8, .name = "marker2YOn", .label = "Marker 2 Y On", .attributes = markerOn,
    .dependsOn = {&markerMode, &marker2Src, &measMode, &installMeas},
    .adjustLimits = AdjMarkerOn,
});

// Set off by its dependencies: a moved cursor, another source or another mode each lead to a new
// setup for the analyzer.
cMntCtrl installMarkerMeas({
    .group = Group::marker, .index = 14, .name = "installMarkerMeas", .label = "Install Marker Meas",
    .dependsOn = {&markerMode, &marker1X, &marker2X, &marker1Src, &marker1DigSrc, &marker2Src, &chanOn, &digitalYScale, &funcOn, &measMode,
                  &wfmMemMasterState, &wfmMemState},
    .onChange = EffInstallMarkerMeas,
});
// clang-format on

}  // namespace orvista::ctrl
