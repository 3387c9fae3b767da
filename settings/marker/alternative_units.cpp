// The cursors' positions in degrees, percent or hertz.
#include <cfloat>
#include <cmath>

#include "runtime/number_rounding.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/marker/results.h"
#include "settings/power/power_controls.h"
#include "settings/power/sweep_axis.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

// Starting limits only: Show replaces them with the resolution of the unit in use.
constexpr Limits tenths{-DBL_MAX, DBL_MAX, 0.1, 0.1};
// DBL_MIN is the smallest positive normal double, not the most negative number; so fine a step
// leaves room for very short times and small levels.
constexpr Limits anyNumber{-DBL_MAX, DBL_MAX, DBL_MIN, DBL_MIN};
constexpr unsigned readout = notRecalled | adjustOnly;

// --- Which units there are

// A plot against frequency has no time; a spectrum's axis is one already.
void AdjMarkerXUnits(cCtrl&) {
    const bool sweep = pwrState && (pwrAnalysisMode == ePwrAnls::gainPhase || pwrAnalysisMode == ePwrAnls::psrr);
    // The second source matters only when the cursors track, as in manual mode marker2Src is held
    // to marker1Src.
    const bool onFunction = kFunctions.IsMember(marker1Src) ||
                            (markerMode == eMarkerMode::trackWaveform && kFunctions.IsMember(marker2Src));
    markerXUnits.AllowAll();
    if (markerMode == eMarkerMode::measurement || timeMode == eTimeMode::xy || onFunction)
        markerXUnits.AllowOnly({sweep ? eMarkerXUnits::hertz : eMarkerXUnits::seconds});
}

// A ratio is left to cursors moved by hand on a waveform that is neither a function nor an XY
// plot. With the IRE graticule it is forbidden, because InYUnits then reads in IRE.
void AdjMarkerYUnits(cCtrl&) {
    markerYUnits.AllowAll();
    if (markerMode != eMarkerMode::manual || gratType == eGratType::ire || timeMode == eTimeMode::xy ||
        kFunctions.IsMember(marker1Src))
        markerYUnits.Forbid(eMarkerYUnits::ratio);
}

// Makes the present cursor positions the ends of the span. If both cursors stand in one place the
// span is zero, and InParts gives no position.
void EffMarkerXRatioCfg(cCtrl&) {
    markerXRatioStart.Set(marker1X);
    markerXRatioEnd.Set(marker2X);
}
void EffMarkerYRatioCfg(cCtrl&) {
    markerYRatioStart.Set(marker1Y);
    markerYRatioEnd.Set(marker2Y);
}

// --- Positions in these units

struct tScaled {
    double value;
    tUnit unit;
    double resolution;
};

// In parts of a span: `whole` is all of it.
tScaled InParts(const cF64Ctrl& position, double start, double end, double whole, const tUnit& unit) {
    // With the initial span from -0.00025 to 0.00025 and 360 for the whole, one second is 720,000
    // degrees, and a cursor at 0 reads (0 + 0.00025) * 720,000 = 180 degrees.
    const double perUnit = whole / (end - start), resolution = position.GetLimits().resolution;
    // An empty span has no parts, and one that is too narrow makes the quotient overflow to
    // infinity; both read as no position.
    if (start == end || !std::isfinite(perUnit)) return {noPosition, unit, 0};
    // The resolution is the cursor's own, scaled and brought to a power of ten, but never coarser
    // than one degree or percent.
    return {(position - start) * perUnit, unit, std::min(Pow10(DecadeExponentOf(resolution * perUnit)), 1.0)};
}

// As fine as the time that it comes from.
tScaled AsFrequency(const cF64Ctrl& time) {
    // Zero has no reciprocal, and a cursor without a position has no frequency.
    if (time == 0 || !IsPosition(time)) return {noPosition, hertz, 0};
    // A small step dt in time changes 1/t by about dt/t². At 1 ms with a resolution of 1 µs, the
    // reading is 1000 Hz and the step 1 Hz.
    return {1 / time, hertz, Pow10(DecadeExponentOf(time.GetLimits().resolution / (time * time)))};
}

// As fine as the curve's points.
tScaled AsSweepFrequency(const cF64Ctrl& place) {
    // Neighbouring points lie a constant factor of 10^(1/n) apart, n being the points per decade.
    // That factor less one, times the frequency, is the distance to the next point.
    const double frequency = SweepFrequencyAt(place), toNextPoint = std::pow(10, 1 / SweepPointsPerDecade()) - 1;
    return {frequency, hertz, Pow10(DecadeExponentOf(frequency * toNextPoint))};
}

// Works out one cursor's reading with its unit and resolution. Seconds, and positions that need no
// conversion, leave the switch and are returned in their own format.
tScaled InXUnits(const cF64Ctrl& position) {
    switch (markerXUnits) {
        case eMarkerXUnits::phase:
            return InParts(position, markerXRatioStart, markerXRatioEnd, 360, degrees);
        case eMarkerXUnits::ratio:
            return InParts(position, markerXRatioStart, markerXRatioEnd, 100, percents);
        case eMarkerXUnits::hertz:
            // On a spectrum the position is a frequency already; its reciprocal would be a time.
            if (position.Format() == hertz) break;
            // A place on a sweep's axis is no time, so it is looked up with SweepFrequencyAt
            // rather than inverted.
            return IsSweepShown() ? AsSweepFrequency(position) : AsFrequency(position);
        default:
            break;
    }
    return {position, position.Format(), position.GetLimits().resolution};
}

tScaled InYUnits(const cF64Ctrl& position) {
    constexpr double voltsPerIre = 0.007;  // as the graticule: 20 to a division of 140 mV
    // Goes before the ratio, so the graticule decides the unit: 0.7 V reads 100 IRE.
    if (gratType == eGratType::ire) return {position / voltsPerIre, eBaseUnits::ire, 0.01};
    if (markerYUnits == eMarkerYUnits::ratio)
        return InParts(position, markerYRatioStart, markerYRatioEnd, 100, percents);
    return {position, position.Format(), position.GetLimits().resolution};
}

// The common end of the alternative readings' checks: it sets unit, limits and value together, and
// reports `stored` only if the value differs from the one before.
eCheck Show(cF64Ctrl& alternative, const tScaled& scaled) {
    const bool valid = IsPosition(scaled.value);
    const double before = alternative;
    alternative.SetFormat(scaled.unit);
    alternative.SetLimits({-DBL_MAX, DBL_MAX, scaled.resolution});
    // noPosition is put as it is, without rounding, so that IsPosition still recognises it in the
    // differences.
    alternative.Put(valid ? RoundToResolution(scaled.value, scaled.resolution, alternative.Digits()) : noPosition);
    // Makes the request equal to the value just put, so that the two do not disagree.
    alternative.Request(alternative);
    return alternative == before ? eCheck::unchanged : eCheck::stored;
}

eCheck ChkMarkerXAlt(cCtrl& control) {
    // Both cursors share this check; the control's address tells which position to convert.
    return Show(static_cast<cF64Ctrl&>(control), InXUnits(&control == &marker1XAlt ? marker1X : marker2X));
}
eCheck ChkMarkerYAlt(cCtrl& control) {
    return Show(static_cast<cF64Ctrl&>(control), InYUnits(&control == &marker1YAlt ? marker1Y : marker2Y));
}

// Second less first, in the unit and resolution of the first: cursors at 90 and 270 degrees are
// 180 degrees apart. If either has no position, or the cursors are off, there is no difference.
eCheck ShowDifference(cF64Ctrl& difference, const cF64Ctrl& first, const cF64Ctrl& second) {
    const bool valid = markerMode != eMarkerMode::off && IsPosition(first) && IsPosition(second);
    return Show(difference, {valid ? second - first : noPosition, first.Format(), first.GetLimits().resolution});
}

// In hertz it is the frequency whose period lies between the cursors.
eCheck ChkMarkerDeltaXAlt(cCtrl&) {
    // Subtracting the two frequencies would be wrong here. Cursors at 1 ms and 2 ms read 1000 Hz
    // and 500 Hz, but the 1 ms between them is the period of 1000 Hz, not 500. On a spectrum or a
    // sweep the positions are frequencies themselves, and the plain difference holds.
    if (markerXUnits == eMarkerXUnits::hertz && marker1X.Format() != hertz && !IsSweepShown())
        return Show(markerDeltaXAlt, AsFrequency(deltaX));
    return ShowDifference(markerDeltaXAlt, marker1XAlt, marker2XAlt);
}
eCheck ChkMarkerDeltaYAlt(cCtrl&) {
    return ShowDifference(markerDeltaYAlt, marker1YAlt, marker2YAlt);
}

}  // namespace

// clang-format off
cEnumCtrl<eMarkerXUnits> markerXUnits({
    .group = Group::marker, .index = 19, .name = "markerXUnits", .label = "Marker X Units",
    .dependsOn = {&markerMode, &marker1Src, &marker2Src, &timeMode, &pwrState, &pwrAnalysisMode},
    .adjustLimits = AdjMarkerXUnits,
});
cEnumCtrl<eMarkerYUnits> markerYUnits({
    .group = Group::marker, .index = 20, .name = "markerYUnits", .label = "Marker Y Units",
    .dependsOn = {&markerMode, &marker1Src, &marker2Src, &gratType, &timeMode},
    .adjustLimits = AdjMarkerYUnits,
});

// Positions of 0 and 360 degrees, or of 0 and 100 percent.
cF64Ctrl markerXRatioStart({
    .group = Group::marker, .index = 29, .name = "markerXRatioStart", .label = "Marker X Ratio Start",
    .initial = -0.00025, .limits = anyNumber, .digits = 15, .format = blankUnit,
});
cF64Ctrl markerXRatioEnd({
    .group = Group::marker, .index = 30, .name = "markerXRatioEnd", .label = "Marker X Ratio End",
    .initial = 0.00025, .limits = anyNumber, .digits = 15, .format = blankUnit,
});
// The start may lie above the end. With the initial 2.5 and -2.5 one unit is 100 / -5 = -20
// percent, so a level of 0 reads (0 - 2.5) * -20 = 50 percent.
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
    .onChange = EffMarkerXRatioCfg,
});
cMntCtrl markerYRatioCfg({
    .group = Group::marker, .index = 28, .name = "markerYRatioCfg", .label = "Marker Y Ratio Config",
    .onChange = EffMarkerYRatioCfg,
});

cF64Ctrl marker1XAlt({
    .group = Group::marker, .index = 21, .name = "marker1XAlt", .label = "Alt Marker X1",
    .limits = tenths, .digits = 15, .format = seconds, .attributes = readout,
    .dependsOn = {&marker1X, &markerXUnits, &markerXRatioCfg, &markerXRatioStart, &markerXRatioEnd, &pwrState,
                  &pwrAnalysisMode},
    .check = ChkMarkerXAlt,
});
cF64Ctrl marker2XAlt({
    .group = Group::marker, .index = 22, .name = "marker2XAlt", .label = "Alt Marker X2",
    .limits = tenths, .digits = 15, .format = seconds, .attributes = readout,
    .dependsOn = {&marker2X, &markerXUnits, &markerXRatioCfg, &markerXRatioStart, &markerXRatioEnd, &pwrState,
                  &pwrAnalysisMode},
    .check = ChkMarkerXAlt,
});
// Depends on deltaX besides the two alternative positions, because the frequency between the
// cursors is taken from it directly.
cF64Ctrl markerDeltaXAlt({
    .group = Group::marker, .index = 23, .name = "markerDeltaXAlt", .label = "Alt Delta X",
    .limits = {-DBL_MAX, DBL_MAX}, .digits = 15, .format = seconds, .attributes = readout,
    .dependsOn = {&marker1XAlt, &marker2XAlt, &deltaX},
    .check = ChkMarkerDeltaXAlt,
});
cF64Ctrl marker1YAlt({
    .group = Group::marker, .index = 24, .name = "marker1YAlt", .label = "Alt Marker Y1",
    .limits = tenths, .digits = 4, .format = volts, .attributes = readout,
    .dependsOn = {&marker1Y, &markerYUnits, &markerYRatioCfg, &markerYRatioStart, &markerYRatioEnd, &gratType},
    .check = ChkMarkerYAlt,
});
cF64Ctrl marker2YAlt({
    .group = Group::marker, .index = 25, .name = "marker2YAlt", .label = "Alt Marker Y2",
    .limits = tenths, .digits = 4, .format = volts, .attributes = readout,
    .dependsOn = {&marker2Y, &markerYUnits, &markerYRatioCfg, &markerYRatioStart, &markerYRatioEnd, &gratType},
    .check = ChkMarkerYAlt,
});
cF64Ctrl markerDeltaYAlt({
    .group = Group::marker, .index = 26, .name = "markerDeltaYAlt", .label = "Alt Delta Y",
    .limits = tenths, .digits = 4, .format = volts, .attributes = readout,
    .dependsOn = {&marker1YAlt, &marker2YAlt, &gratType},
    .check = ChkMarkerDeltaYAlt,
});
// clang-format on

const cF64Ctrl& InChosenUnit(const cF64Ctrl& reading) {
    // Gives the control to read for a plain position or difference: its twin when another unit is
    // chosen, otherwise the reading itself. Controls are matched by address, so the caller must
    // pass the control and not a copy.
    struct tTwins {
        const cF64Ctrl &plain, &alternative;
    };
    // The tables keep references for the whole run, which holds because the controls are objects
    // of static duration.
    static const tTwins times[] = {{marker1X, marker1XAlt}, {marker2X, marker2XAlt}, {deltaX, markerDeltaXAlt}},
                        levels[] = {{marker1Y, marker1YAlt}, {marker2Y, marker2YAlt}, {deltaY, markerDeltaYAlt}};
    if (markerXUnits != eMarkerXUnits::seconds)
        for (const auto& [plain, alternative] : times)
            if (&plain == &reading) return alternative;
    // The IRE graticule needs the twins even though markerYUnits is not at ratio then.
    if (gratType == eGratType::ire || markerYUnits == eMarkerYUnits::ratio)
        for (const auto& [plain, alternative] : levels)
            if (&plain == &reading) return alternative;
    return reading;
}

}  // namespace orvista::ctrl
