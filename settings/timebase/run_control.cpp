/*
 * Starts and stops acquisition and keeps the time modes, zoom, segmented memory and time reference
 * consistent with one another. A request for runMode goes through ChkRunMode, which translates it,
 * and then EffRunMode, which halts the path, hands the mode to the acquisition setup and ends in
 * StartRun or StopRun. The Adj functions work out from other controls what a control may be, and
 * the Eff functions carry a new value to the hardware and the display. What a stop leaves behind
 * is remembered for IsStoppedRecordViewable, and the kind of the last start for the mask counts.
 */
#include "settings/timebase/run_control.h"

#include "analysis/decode/lister_store.h"
#include "controls/engine.h"
#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/acquisition/segment_times.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/mask_monitor.h"
#include "hardware/records/orders.h"
#include "hardware/records/signal_path.h"
#include "hardware/screen/display_controller.h"
#include "hardware/screen/drawing.h"
#include "hardware/setup/acquisition_setup.h"
#include "hardware/setup/horizontal_axis.h"
#include "runtime/hooks/hooks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/reference_clock.h"
#include "settings/demo/demo_controls.h"
#include "settings/display/display_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/math/automatic_scale.h"
#include "settings/measurement/installed_measurements.h"
#include "settings/power/power_controls.h"
#include "settings/search/navigation.h"
#include "settings/search/search_controls.h"
#include "settings/timebase/horizontal_scale.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

// False until a run has been stopped, and false again as soon as StartRun begins to replace the
// record.
bool stoppedRecordWhole = false;
// StopRun leaves it alone, so a run that follows a stop can still be compared with the run before
// it. The initial value equals no start, so the first one counts as a change.
eRunMode lastStart = eRunMode::stopped;  // running or single, whichever was last

// --- Run control

// What the panel's keys ask for becomes one of the modes that the acquisition knows. A stop needs no more than a halt:
// memory holds each record in full.
eRunMode ModeFor(eRunMode asked) {
    const bool single = asked == eRunMode::single || asked == eRunMode::multipleSingle;
    // In such a mode the single key works as a toggle: running becomes stopped, and stopped
    // becomes running.
    if (single && timeMode != eTimeMode::normal)  // these never end by themselves
        return runMode == eRunMode::running ? eRunMode::stopped : eRunMode::running;
    if (asked == eRunMode::multipleSingle) return eRunMode::single;
    // The digitize modes pass through unchanged.
    return asked == eRunMode::deepStop || asked == eRunMode::softStop ? eRunMode::stopped : asked;
}

// Samples without a clock have no times.
void AdjRunMode(cCtrl&) {
    runMode.AllowAll();
    if (!IsPllLockScanIdle()) runMode.AllowOnly({eRunMode::stopped});
}

// Who asks for a run while only the panel hasn't heard yet that the last one has ended gets a new one.
eCheck ChkRunMode(cCtrl&) {
    // The translated mode replaces the request before StandardCheck() sees it. The control's
    // allowed list has no multipleSingle, deepStop or softStop, so these must be gone by then.
    runMode.Request(ModeFor(runMode.Requested()));
    if (runMode.WasSet() && IsAcqRunning() && Orders().IsCaptured()) runMode.Expect(forced);
    return runMode.StandardCheck();
}

// However the instrument was left, it comes up running.
void RclRunMode(cCtrl&) {
    if (CtrlSys().poweringOn) runMode.Set(eRunMode::running, quiet);
}

// A mask test that goes on for ever keeps its counts from one run to the next.
void StartMaskCounts() {
    // The digitize modes leave here, with the counts and lastStart untouched.
    const bool runs = runMode == eRunMode::running;
    if (!runs && runMode != eRunMode::single) return;
    // Stores the new kind and compares the old one in a single step. Running, stopped, running
    // gives true; running, stopped, single gives false.
    const bool again = std::exchange(lastStart, runMode) == runMode;
    if (!again) maskTestResetStats.Set();
    // A change of kind sets both resets. Single after single sets neither, so counts add up over
    // single runs; running after running sets this one unless the test runs for ever.
    if (!again || (runs && maskTestRunUntil != eMaskRunUntil::forever)) maskTestResetStatsCnd.Set();
}

// Who waits already gets his record by this order, too: with the same settings it shares the acquisition that runs.
void StartRun() {
    // Read before Give(), because it must tell of the orders that stood before this one.
    const bool isShared = Orders().IsAwaited();
    navigateTimeDir.Set(0);
    navigateSegsDir.Set(0);
    ListerResults().ClearResults();
    stoppedRecordWhole = false;
    ChooseOpenScales();
    // A restart would throw away the acquisition that the earlier order still waits for.
    if (!isShared) AcqSetup().Changes().Mark(eChange::restart);
    Orders().Give();
    if (isShared) AcqDriver().ServeOrder();
    // Without segments the count goes back to 0. With them a new acquisition begins at segment 0,
    // while a shared one keeps its index, since it may already be further on.
    if (segmentedState == eSegmentedMode::off)
        acqSegments.Set(0);
    else if (!isShared)
        AcqSetup().SetIndexSegment(0);
    analyzeSegmentsState.Set(eState::off);
    if (!isShared) SegTimeTags().ExpectAcquisition();
    StartMaskCounts();
    pwrSweepCompleted.Set(eState::off);
    hooks::remoteEvent(Happening::running);
}

// From now on rates and points are those of the record that stays.
void PublishRecord() {
    const tAcqSetup& record = LastAcqSetup();
    const double analogRate = record.GetAnalogSampleRate(), digitalRate = record.GetDigitalSampleRate();
    // No rate at all means no record to describe, so the controls keep their last values.
    if (analogRate == 0 && digitalRate == 0) return;
    // Analog values come first and digital ones stand in: with an analog rate of 0 and a digital
    // rate of 1e9, dataSampleRate becomes 1e9 and acqPoints takes the digital points.
    dataSampleRate.Set(analogRate != 0 ? analogRate : digitalRate);
    digitalSampleRate.Set(digitalRate);
    acqPoints.Set(int(analogRate != 0 ? record.GetAnalogPoints() : record.GetDigitalPoints()));
    digitalAcqPoints.Set(int(record.GetDigitalPoints()));
}

void StopRun() {
    Orders().End(eOrderEnd::stopped);
    // A stop that follows a stop must not change the answer. Averaging counts as whole only with a
    // count of 1; with 8 this gives false.
    if (runMode.Previous() != eRunMode::stopped) stoppedRecordWhole = acqMode != eAcqMode::averaging || avgCount == 1;
    hooks::remoteEvent(Happening::stopped);
    MaskMonitor().Begin(eRunMode::stopped);  // programs that ask next hear that the test has ended
    if (persistMode != ePersistMode::off) {
        DispDvr().ForceAutostore();
        DispDvr().ReleaseAutostoreStep();
    }
    PublishRecord();
    if (segmentedState == eSegmentedMode::off) return;
    // Without a record the time tags don't count, and the number shown is 0.
    acqSegments.Set(Orders().HasRecord() ? SegTimeTags().Count() : 0);
    if (runMode.Previous() != eRunMode::stopped) analyzeSegments.Set(quiet);
}

void EffRunMode(cCtrl&) {
    // runMode already holds the new value here, so this asks about the mode to come. The cast
    // drops the result of HaltSigPath(), since both arms of the operator must have the same type.
    IsAcqRunning() ? void(HaltSigPath()) : EndAcquisition(true);
    AcqSetup().SetRunMode(runMode);
    IsAcqRunning() ? StartRun() : StopRun();
}

// --- Time modes

void AdjTimeMode(cCtrl&) {
    // Opened fully first, so that a limit from an earlier call ends with its cause. The other
    // limit functions begin in the same way.
    timeMode.AllowAll();
    if (IsTableShown() || maskTestState || pwrState) timeMode.AllowOnly({eTimeMode::normal});
}

// A table takes precedence: it forces zoom on even where a logarithmic graticule or lockSweep
// would forbid it. Without a table these, a mask test or another time mode force it off.
void AdjZoomMode(cCtrl&) {
    const bool logarithmic = gratType == eGratType::logX || gratType == eGratType::logBoth;
    zoomMode.AllowAll();
    if (IsTableShown())
        zoomMode.Forbid(eState::off);
    else if (timeMode != eTimeMode::normal || maskTestState || lockSweep || logarithmic)
        zoomMode.Forbid(eState::on);
}

void EffConfigTimeMode(cCtrl&) {
    // One bit for each window: 1 is the main one alone, 1 + 2 = 3 adds the second.
    constexpr unsigned mainWindow = 1, bothWindows = 3;
    HaltSigPath();
    AcqSetup().SetTimeMode(timeMode);
    AcqSetup().SetZoom(bool(zoomMode));
    Analyzer().SetViews(zoomMode ? bothWindows : mainWindow);
    DispDvr().ClearDisplay(false);
    GuiDvr().SetAlternateColours(timeMode == eTimeMode::xy);
}

void AdjSegmentedState(cCtrl&) {
    segmentedState.AllowAll();
    if (timeMode != eTimeMode::normal || maskTestState || pwrState) segmentedState.AllowOnly({eSegmentedMode::off});
    segmentedState.OfferAllowed();
}

void EffSegmentedState(cCtrl&) {
    const bool on = segmentedState != eSegmentedMode::off;
    HaltSigPath();
    // Off means one segment, whatever number is wanted; wantedSegments itself stays for the next
    // time.
    AcqSetup().SetSegmentCount(on ? wantedSegments : 1);
    AcqSetup().SetSegmented(segmentedState);
    if (IsAcqRunning()) AcqSetup().Changes().Mark(eChange::restart);
    if (!on) ResetMeasStatistics();  // which may be those of segments
    // A recall is left out, so that this doesn't change the navigate mode while a setup is being
    // restored.
    if (!CtrlSys().recalling) SyncNavigateMode(eNavigateMode::segments, on);
}

void AdjTimeRef(cCtrl&) {
    timeRef.AllowAll();
    if (timeMode != eTimeMode::normal) timeRef.AllowOnly({eTimeRef::center});
    // The only choice left is the present value, so the reference can't move under a finished
    // sweep.
    if (lockSweep) timeRef.AllowOnly({timeRef});
}

void EffTimeRef(cCtrl&) {
    HaltSigPath();
    // The reference as a fraction of the width: a tenth in from either edge, or the middle for
    // every other value.
    TimeDriver().Main().SetReference(timeRef == eTimeRef::left ? 0.1 : timeRef == eTimeRef::right ? 0.9 : 0.5);
    TimeDriver().Main().Apply();
}

void AdjTimeVernier(cCtrl&) {
    timeVernier.AllowAll();
    if (timeMode == eTimeMode::xy) timeVernier.Forbid(eState::on);
}

// A plot of gain against frequency belongs to the time base that it was swept with.
void AdjLockSweep(cCtrl&) {
    // Exactly one value is ever allowed, so the control reports a state and nobody can choose it.
    // StartRun clears pwrSweepCompleted and thereby releases the lock.
    lockSweep.AllowOnly({pwrSweepCompleted && gratType == eGratType::logX ? eState::on : eState::off});
}

}  // namespace

bool IsAcqRunning() {
    return runMode != eRunMode::stopped;
}

void OrderRecord() {
    AcqSetup().Changes().Mark(eChange::restart);
    Orders().DisownRecord();
}

bool StopCapturedRun() {
    if (!IsAcqRunning() || !Orders().IsCaptured()) return false;
    runMode.Set(eRunMode::stopped);
    // Settles the change before returning, so that a caller who gets true goes on with the run
    // already stopped.
    ResolveCtrlSys();
    return true;
}

bool IsStoppedRecordViewable() {
    // Time mode and zoom are looked at now, not at the stop: zoom turned on later makes this
    // false, and turning it off makes it true again.
    return stoppedRecordWhole && timeMode == eTimeMode::normal && !zoomMode;
}

bool IsTableShown() {
    const bool harmonics = analyzeFeature == eAnalyzeFeature::power && pwrState &&
                           pwrAnalysisMode == ePwrAnls::harmonics && pwrHarmonicsDisp != ePwrHarmonicsDisp::off;
    return harmonics || listerDisplay != eListerDisp::off;
}

bool IsZoomAsked() {
    return (IsTableShown() ? zoomMode.Requested() : zoomMode.Get()) == eState::on;
}

void SetupTimebase(double range, double delay, eTimeRef reference) {
    // Comes before the reference, because outside normal mode AdjTimeRef allows only the center.
    timeMode.Set(eTimeMode::normal);
    zoomMode.Set(eState::off);
    SetMainRange(range);
    mainDelay.Set(delay);
    timeRef.Set(reference);
}

// clang-format off
cEnumCtrl<eTimeMode> timeMode({
    .group = Group::time, .index = 0, .name = "timeMode", .label = "Time Mode", .initial = eTimeMode::normal,
    .dependsOn = {&maskTestState, &searchMode, &analyzeFeature, &pwrState, &pwrAnalysisMode, &appDemoPower,
                  &pwrHarmonicsDisp, &listerDisplay},
    .adjustLimits = AdjTimeMode,
});
cEnumCtrl<eTimeRef> timeRef({
    .group = Group::time, .index = 1, .name = "timeRef", .label = "Time Ref", .initial = eTimeRef::center,
    .dependsOn = {&timeMode, &lockSweep},
    .adjustLimits = AdjTimeRef, .onChange = EffTimeRef,
});
cEnumCtrl<eState> timeVernier({
    .group = Group::time, .index = 8, .name = "timeVernier", .label = "Time Vernier",
    .dependsOn = {&timeMode},
    .adjustLimits = AdjTimeVernier,
});
cEnumCtrl<eRunMode> runMode({
    .group = Group::time, .index = 11, .name = "runMode", .label = "Run Mode", .initial = eRunMode::running,
    .allowed = {eRunMode::stopped, eRunMode::running, eRunMode::single, eRunMode::digitize, eRunMode::singleDigitize},
    .dependsOn = {&configTimeMode, &pllEvent, &pllEventClear, &acqRefSignalMode},
    .recall = RclRunMode, .adjustLimits = AdjRunMode, .check = ChkRunMode, .onChange = EffRunMode,
});
cEnumCtrl<eSegmentedMode> segmentedState({
    .group = Group::time, .index = 12, .name = "segmentedState", .label = "Segmented State",
    .initial = eSegmentedMode::off,
    .dependsOn = {&timeMode, &maskTestState, &pwrState},
    .adjustLimits = AdjSegmentedState, .onChange = EffSegmentedState,
});
// AdjZoomMode calls IsTableShown(), so the controls which that function reads are listed here and
// at timeMode. One that it newly reads must be added to both lists.
cEnumCtrl<eState> zoomMode({
    .group = Group::time, .index = 13, .name = "zoomMode", .label = "Zoom Mode",
    .dependsOn = {&timeMode, &maskTestState, &searchMode, &navigateMode, &lockSweep, &gratType, &analyzeFeature,
                  &pwrState, &pwrAnalysisMode, &appDemoPower, &pwrHarmonicsDisp, &listerDisplay},
    .adjustLimits = AdjZoomMode,
});
// timeMode and zoomMode have no onChange of their own; their common effect hangs on this control,
// and runMode depends on it in turn.
cMntCtrl configTimeMode({
    .group = Group::time, .index = 14, .name = "configTimeMode", .label = "Config Time Mode",
    .dependsOn = {&timeMode, &zoomMode},
    .onChange = EffConfigTimeMode,
});
cEnumCtrl<eState> lockSweep({
    .group = Group::time, .index = 16, .name = "lockSweep", .label = "Lock Sweep", .values = yesNoValues,
    .attributes = notRecalled,
    .dependsOn = {&pwrSweepCompleted, &menu},
    .adjustLimits = AdjLockSweep,
});
// clang-format on

}  // namespace orvista::ctrl
