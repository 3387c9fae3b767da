/*
 * Works out how far the scale and delay of the main and zoom windows may go, and hands the results
 * to the driver's axes. Changes run downwards: mainScale bounds mainDelay and dlydScale, and all
 * of them bound dlydDelay. The scales reach the driver in their own routines, the delays through
 * calcMain and calcDlyd. Some limits are read back from the driver's main axis, so that axis has
 * to be up to date before they are computed.
 */
#include "settings/timebase/horizontal_scale.h"

#include <algorithm>

#include "hardware/records/signal_path.h"
#include "hardware/setup/delay_limits.h"
#include "runtime/number_rounding.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/display/display_controls.h"
#include "settings/display/lister.h"
#include "settings/math/automatic_scale.h"
#include "settings/power/power_controls.h"
#include "settings/search/search_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

constexpr Limits scaleLimits{500e-12, 50, 500e-12};
constexpr Limits delayLimits{-125e-6, 500, 20e-12, 100e-9};
// In seconds per division: the smallest scale in roll mode, the largest with segments, and the
// only one for XY while it acquires.
constexpr double slowestRoll = 50e-3, slowestSegment = 10, xyScale = 100e-6;
constexpr int screenDivisions = cDvrXAxis::kDivisions;

// The signal path is halted first, so that the axis doesn't change under a record in progress. The
// full scale is the width of the whole screen: with ten divisions, 100 µs per division make 1 ms.
void SetWindowScale(eWindow window, double secondsPerDivision) {
    HaltSigPath();
    cDvrXAxis& axis = TimeDriver().Window(window);
    axis.SetTimePerDiv(secondsPerDivision);
    axis.SetFullScale(secondsPerDivision * screenDivisions);
    axis.Apply();
}

// A stopped picture stays as it is until somebody moves it. What was limited comes back with the next run.
eCheck CheckStopped(cF64Ctrl& control) {
    return IsAcqRunning() || control.WasSet() ? control.StandardCheck() : control.CheckInstead(control);
}

// --- Main window

void AdjMainScale(cCtrl&) {
    // Later rules override earlier ones. Segments lower the upper end, roll raises the lower end,
    // XY pins both, and lockSweep comes last because it holds the present scale in whatever mode.
    // Roll and XY bind only a running instrument; a stopped picture may be scaled over the model's
    // range.
    const bool acquires = IsAcqRunning();
    const tRange model = PlatformProfile().secondsPerDivision;
    Limits limits = scaleLimits;
    limits.min = model.min;
    limits.max = segmentedState != eSegmentedMode::off ? slowestSegment : model.max;
    if (acquires && timeMode == eTimeMode::roll) limits.min = slowestRoll;
    if (acquires && timeMode == eTimeMode::xy) limits.min = limits.max = xyScale;
    if (lockSweep) limits.min = limits.max = mainScale;
    mainScale.SetLimits(limits);
    // The zoom starts from the limits of mainScale, and these can change while the main scale
    // itself keeps its value.
    dlydScale.ReviewAll();
}

eCheck ChkMainScale(cCtrl&) {
    const int digits = mainScale.Digits();
    // Roll mode checks with a single digit. The usual number has to be put back before the return,
    // as it belongs to the control and not to this check.
    if (timeMode == eTimeMode::roll) mainScale.SetDigits(1);
    const eCheck outcome = CheckStopped(mainScale);
    mainScale.SetDigits(digits);
    return outcome;
}

void EffMainScale(cCtrl&) {
    SetWindowScale(eWindow::main, mainScale);
    ChooseScaleForTimebase();
}

void AdjMainRange(cCtrl&) {
    mainRange.Pin(mainScale * screenDivisions);
}

// Allows two screens to either side. For a range of 1 ms the upper end becomes 2 ms; a lower end
// of -125 µs stays, as it is nearer to zero than -2 ms, while one of -5 ms is raised to -2 ms.
void LimitForSegments(Limits& limits, double range) {
    if (segmentedState == eSegmentedMode::off) return;
    limits.max = 2 * range;
    limits.min = std::max(limits.min, -limits.max);
}

// As far as the record reaches, and beyond that a few screens before the trigger and a thousand after it; with segments
// two. A roll record has no trigger: it can't be moved off the screen.
Limits StoppedDelays(double range) {
    constexpr double screensBefore = 5, screensAfter = 1000, always = 1;
    const tDelayRange record = RecordedDelays();
    Limits limits = delayLimits;
    if (timeMode == eTimeMode::roll) {
        // Zero stays within the limits even when the record lies wholly on one side of it.
        limits.min = std::min(record.min, 0.0);
        limits.max = std::max(record.max, 0.0);
        return limits;
    }
    limits.min = std::min(limits.min, -screensBefore * range);
    // A range of 100 µs would give 0.1 s and is raised to 1 s, 10 ms gives 10 s, and 1 s is cut
    // from 1000 s to the 500 s of delayLimits.
    limits.max = std::clamp(screensAfter * range, always, limits.max);
    LimitForSegments(limits, range);
    // The record is added behind the limit for segments, so that all of it can be reached even
    // where it extends beyond two screens.
    limits.min = std::min(limits.min, record.min);
    limits.max = std::max(limits.max, record.max);
    return limits;
}

// The order of the cases matters. XY is tested first and so has no delay even when stopped; roll
// gets its fixed delay only while running, as a stopped roll record is handled in StoppedDelays.
Limits MainDelays() {
    const double range = mainScale * screenDivisions;
    Limits limits = delayLimits;
    if (timeMode == eTimeMode::xy) {
        limits.min = limits.max = 0;
    } else if (!IsAcqRunning()) {
        limits = StoppedDelays(range);
    } else if (timeMode == eTimeMode::roll) {
        limits.min = limits.max = -range / 2;  // the newest sample is at the right edge
    } else {
        // The answer depends on the axis as the driver holds it, so EffMainScale must have applied
        // a new scale before.
        const tDelayRange delays = AcquirableDelays(TimeDriver().Main());
        limits.min = delays.min;
        limits.max = delays.max;
        LimitForSegments(limits, range);
    }
    return limits;
}

void AdjMainDelay(cCtrl&) {
    constexpr int stepsPerDivision = 64;
    Limits limits = MainDelays();
    // At 100 µs per division a 64th is 1.5625 µs, which is then moved to a step of the table. The
    // resolution is the least step, because one rounded down to 0 couldn't move the delay.
    const double step = NearestTableStepOfDouble(mainScale / stepsPerDivision);
    limits.step = std::max(RoundToResolution(step, limits.resolution), limits.resolution);
    if (lockSweep) limits.min = limits.max = mainDelay;
    mainDelay.SetLimits(limits);
    // Both are reviewed here because they may have to change even when the delay keeps its value.
    dlydDelay.ReviewAll();
    trigHoldoff.ReviewAll();
}

eCheck ChkMainDelay(cCtrl&) {
    return CheckStopped(mainDelay);
}

void EffMainDelay(cCtrl&) {
    if (!mainDelay.Is(byPartner)) FollowTraceInLister();
}

// The delay reaches the driver here and not in EffMainDelay, so a new reference or scale leads to
// the same place as a new delay.
void EffCalcMain(cCtrl&) {
    HaltSigPath();
    TimeDriver().Main().SetDelay(mainDelay);
    TimeDriver().Main().Apply();
}

// --- Zoom window

void AdjDlydScale(cCtrl&) {
    Limits limits = mainScale.GetLimits();
    // A locked sweep goes before a table, so the zoom keeps its own scale then. With a table it is
    // pinned to the main scale.
    if (lockSweep) {
        limits.min = limits.max = dlydScale;
    } else if (IsTableShown()) {
        limits.min = limits.max = mainScale;
    } else {
        // The zoom shows at most half of the main window: 100 µs per division allow up to 50 µs.
        // Halving can add a digit, as from 0.25 to 0.125, so one more is kept in the rounding. At
        // the fastest main scale the half would fall below the lower end, and the zoom gets that
        // end as its only scale.
        const double half = RoundToResolution(mainScale / 2, limits.resolution, dlydScale.Digits() + 1);
        limits.max = std::max(half, limits.min);
    }
    dlydScale.SetLimits(limits);
}

void EffDlydScale(cCtrl&) {
    SetWindowScale(eWindow::zoom, dlydScale);
}

void AdjDlydRange(cCtrl&) {
    dlydRange.Pin(dlydScale * screenDivisions);
}

// It stays within the main window.
void AdjDlydDelay(cCtrl&) {
    const cDvrXAxis& main = TimeDriver().Main();
    const double half = dlydScale * screenDivisions / 2;
    Limits limits = mainDelay.GetLimits();
    if (lockSweep) {
        limits.min = limits.max = dlydDelay;
    } else if (timeMode != eTimeMode::normal) {
        limits.min = limits.max = 0;
    } else if (IsTableShown()) {
        limits.min = limits.max = mainDelay;
    } else {
        // The middle of the zoom stays half its width away from either edge. With a main window
        // from -500 to 500 µs and a zoom 100 µs wide, that leaves -450 to 450 µs. The upper end is
        // held at or above the lower one, which rounding could otherwise undercut.
        limits.min = RoundToResolution(main.LeftEdge() + half, limits.resolution);
        limits.max = std::max(RoundToResolution(main.RightEdge() - half, limits.resolution), limits.min);
    }
    // Fifty steps make a division: 500 ns per division give steps of 10 ns.
    constexpr double divisionsPerStep = 0.02;
    limits.step = std::max(RoundToResolution(dlydScale * divisionsPerStep, limits.resolution, 3), limits.resolution);
    dlydDelay.SetLimits(limits);
}

void EffCalcDlyd(cCtrl&) {
    HaltSigPath();
    TimeDriver().Zoom().SetDelay(dlydDelay);
    // AdjDlydDelay counts half a width to each side, which fits a reference in the middle. With a
    // table the zoom has the scale and delay of the main window, and it needs the same reference
    // to cover the same time.
    TimeDriver().Zoom().SetReference(IsTableShown() ? TimeDriver().Main().Reference() : 0.5);
    TimeDriver().Zoom().Apply();
}

}  // namespace

// Goes through mainScale because mainRange only follows it: a range set there would be pinned back
// to the scale.
void SetMainRange(double seconds) {
    mainScale.Set(seconds / screenDivisions);
}

// clang-format off
cF64Ctrl mainScale({
    .group = Group::time, .index = 2, .name = "mainScale", .label = "Main Scale", .initial = 100e-6,
    .limits = scaleLimits, .digits = 4, .format = secondsPerDivision,
    .dependsOn = {&timeMode, &runMode, &configTimeMode, &segmentedState, &lockSweep},
    .adjustLimits = AdjMainScale, .check = ChkMainScale, .onChange = EffMainScale,
});
cF64Ctrl mainDelay({
    .group = Group::time, .index = 3, .name = "mainDelay", .label = "Main Delay", .limits = delayLimits, .digits = 15,
    .format = seconds,
    .dependsOn = {&timeMode, &timeRef, &configTimeMode, &segmentedState, &mainScale, &runMode, &acqMode, &neededChan,
                  &lockSweep},
    .adjustLimits = AdjMainDelay, .check = ChkMainDelay, .onChange = EffMainDelay,
});
// Stands between the main settings and the zoom: it depends on all that places the main window,
// and calcDlyd depends on it.
cMntCtrl calcMain({
    .group = Group::time, .index = 4, .name = "calcMain", .label = "Calc Main",
    .dependsOn = {&configTimeMode, &timeRef, &mainScale, &mainDelay},
    .onChange = EffCalcMain,
});
cF64Ctrl dlydScale({
    .group = Group::time, .index = 5, .name = "dlydScale", .label = "Zoom Scale", .initial = 500e-9,
    .limits = scaleLimits, .digits = 4, .format = secondsPerDivision,
    .dependsOn = {&configTimeMode, &mainScale, &searchMode, &lockSweep, &analyzeFeature, &pwrState, &pwrAnalysisMode,
                  &appDemoPower, &pwrHarmonicsDisp, &listerDisplay},
    .adjustLimits = AdjDlydScale, .onChange = EffDlydScale,
});
cF64Ctrl dlydDelay({
    .group = Group::time, .index = 6, .name = "dlydDelay", .label = "Zoom Delay", .limits = delayLimits, .digits = 15,
    .format = seconds,
    .dependsOn = {&timeMode, &configTimeMode, &segmentedState, &mainScale, &mainDelay, &dlydScale, &timeRef,
                  &searchMode, &lockSweep, &analyzeFeature, &pwrState, &pwrAnalysisMode, &appDemoPower,
                  &pwrHarmonicsDisp, &listerDisplay},
    .adjustLimits = AdjDlydDelay,
});
// The dependency on calcMain lets a move of the main window reach the zoom, whose reference may
// come from there.
cMntCtrl calcDlyd({
    .group = Group::time, .index = 7, .name = "calcDlyd", .label = "Calc Zoom",
    .dependsOn = {&calcMain, &configTimeMode, &timeRef, &dlydScale, &dlydDelay},
    .onChange = EffCalcDlyd,
});
cF64Ctrl mainRange({
    .group = Group::time, .index = 9, .name = "mainRange", .label = "Main Range", .initial = 1e-3,
    .limits = scaleLimits, .digits = 4, .format = seconds, .attributes = notRecalled | adjustOnly | noLimitMessage,
    .dependsOn = {&mainScale},
    .adjustLimits = AdjMainRange,
});
cF64Ctrl dlydRange({
    .group = Group::time, .index = 10, .name = "dlydRange", .label = "Zoom Range", .initial = 5e-6,
    .limits = scaleLimits, .digits = 4, .format = seconds, .attributes = notRecalled | adjustOnly | noLimitMessage,
    .dependsOn = {&dlydScale},
    .adjustLimits = AdjDlydRange,
});
// clang-format on

}  // namespace orvista::ctrl
