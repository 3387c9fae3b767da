// When a mask test runs and ends, what it does when a waveform fails, and the window that its mask is scaled to.
#include <atomic>
#include <cfloat>

#include "applications/mask_test/failure_pictures.h"
#include "applications/mask_test/mask_settings.h"
#include "applications/mask_test/mask_test.h"
#include "applications/mask_test/sigma.h"
#include "applications/mask_test/test_sequences.h"
#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "hardware/screen/display_controller.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/display/display_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/power/power_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

// The number of tests after which the run ends, or 0 when tests do not limit it. The default of 6
// sigma comes to about 294,000 tests.
std::uint64_t LastTest() {
    if (maskTestRunUntil == eMaskRunUntil::minTests) return std::uint64_t(maskTestRunUntilNumTests);
    return maskTestRunUntil == eMaskRunUntil::minSigma ? TestsForSigma(maskTestRunUntilSigma) : 0;
}

// A recall of the defaults ends a running data log; other recalls leave it alone.
void RclMaskTestConfig(cCtrl&) {
    if (CtrlSys().recallingDefault) EndDataLog();
}
// All of them at once, when any has changed.
void EffMaskTestConfig(cCtrl&) {
    EndAcquisition();
    // Everything is handed over in one structure, so the test never sees a mixture of old and new
    // settings. An empty source switches the test off, and channel 1 only fills the field. At most
    // one of lastTest and lastSecond is above 0; with both at 0 the run has no such limit.
    MaskTest().Configure({
        .isOn = maskTestState && !maskTestSrc.IsEmpty(),
        .source = maskTestSrc.IsEmpty() ? eChanId::ch1 : maskTestSrc.Get(),
        .isAllChannels = maskTestAllChans == eState::on,
        .isLocked = maskTestSrcLock == eState::on,
        .window = {maskTestX, maskTestDeltaX, maskTestY1, maskTestY2},
        .stops = maskTestStopOnError == eState::on,
        .saves = maskTestSaveOnError == eState::on,
        .prints = maskTestPrintOnError == eState::on,
        .measures = maskTestMeasOnError == eState::on,
        .lastTest = LastTest(),
        .lastSecond = maskTestRunUntil == eMaskRunUntil::minTime ? maskTestRunUntilTime.Get() : 0,
    });
}

// Limits are worked out afresh each time: first everything is allowed, then what does not fit is
// forbidden. A power analysis excludes the mask test, and the dependency on pwrState brings this
// back when the analysis starts or ends.
void AdjMaskTestState(cCtrl&) {
    maskTestState.AllowAll();
    if (pwrState) maskTestState.Forbid(eState::on);
}
void EffMaskTestState(cCtrl&) {
    HaltSigPath();
    // Persistence is restored only when the test is switched off by itself, not when a recall does
    // it, which sets the instrument up as a whole.
    if (!maskTestState && !CtrlSys().recalling) RestorePersistence();
    dispClearPersist.Set(quiet);  // when the persistence has changed: else it collects one more waveform
}

void EffMaskTestClear(cCtrl&) {
    ClearMask();
}

// The signal path is halted first, so that no waveform is counted while the statistics are being
// reset.
void EffMaskTestResetStats(cCtrl&) {
    HaltSigPath();
    MaskTest().ResetStatistics();
}
// Runs when the source, the all-channels choice or a channel's display changes. Counts from before
// would then describe other signals, but with the test off there is nothing to restart.
void EffMaskTestResetStatsCnd(cCtrl&) {
    if (maskTestState) maskTestResetStats.Set(quiet);
}

// Whether moving the delay also clears the persistence. Atomic because it is read and written
// through plain functions, outside the settings engine.
std::atomic<bool> clearsOnDelay = true;

// The mask stays with the signal.
void EffMaskTestReloadMask(cCtrl& control) {
    // Only a mask that is locked to its source follows the signal, and only while the test is on.
    if (!maskTestState || !maskTestSrcLock) return;
    EndAcquisition();
    MaskTest().Reapply();
    // Both reload controls share this handler and are told apart by address. A change of scale,
    // offset or time reference always clears the picture; a change of delay does so only if
    // clearsOnDelay is set.
    if (&control != &maskTestReloadMaskCnd || clearsOnDelay) DispDvr().ClearPersistence();
}

// --- On failure

void AllowOnError(cEnumCtrl<eState>& action, bool isPossible) {
    action.AllowAll();
    if (!isPossible || !maskTestAllowOnError) action.Forbid(eState::on);
}
void AdjMaskTestStopOnError(cCtrl&) {
    AllowOnError(maskTestStopOnError, true);
}
void AdjMaskTestPrintOnError(cCtrl&) {
    AllowOnError(maskTestPrintOnError, FailurePictures().CanPrint());
}
void AdjMaskTestSaveOnError(cCtrl&) {
    AllowOnError(maskTestSaveOnError, FailurePictures().CanSave());
}
// Measuring on failure is ruled out while acquisitions are averaged; acqMode is among the
// dependencies for that reason.
void AdjMaskTestMeasOnError(cCtrl&) {
    AllowOnError(maskTestMeasOnError, acqMode != eAcqMode::averaging);
}

// There is one picture of a failure: it is saved or printed.
void EffMaskTestPrintOnError(cCtrl&) {
    if (maskTestPrintOnError) maskTestSaveOnError.Set(eState::off, quiet);
}
void EffMaskTestSaveOnError(cCtrl&) {
    if (maskTestSaveOnError) maskTestPrintOnError.Set(eState::off, quiet);
}
// Statistics begin anew, so that they hold only measurements taken under the new rule.
void EffMaskTestMeasOnError(cCtrl&) {
    if (maskTestMeasOnError) resetMeasStats.Set(quiet);
}

// --- Source and window

void AdjMaskTestSrc(cCtrl&) {
    maskTestSrc.AllowOnly(cSourceSet(SignalSources().displayed.Get() & kAnalogSources));
}

// Serves Y1 and Y2 only, both cF64Ctrl, which is what makes the cast valid. With an empty source,
// unit and limits stay as they are; with maskTestBindY on, only the unit follows the channel.
void AdjMaskTestY(cCtrl& control) {
    auto& level = static_cast<cF64Ctrl&>(control);
    if (maskTestSrc.IsEmpty()) return;
    const int channel = IndexInKind(maskTestSrc);
    level.SetFormat(chanUnits[channel].Get());
    if (maskTestBindY) return;
    // Limits grow with the probe. A 10:1 probe gives -1150 to 1150 and a step of 0.125, while 1:1
    // gives the limits in the table below.
    const double most = 115 * chanProbeAtten[channel];
    level.SetLimits({-most, most, 2.5e-6, 0.0125 * chanProbeAtten[channel]});
}
void AdjMaskTestDeltaY(cCtrl&) {
    if (!maskTestSrc.IsEmpty()) maskTestDeltaY.SetFormat(chanUnits[IndexInKind(maskTestSrc)].Get());
}
// Delta Y is not set on its own but follows from the two levels: with the defaults, 3 - (-3) = 6.
// The standard check then runs on that request.
eCheck ChkMaskTestDeltaY(cCtrl&) {
    maskTestDeltaY.Request(maskTestY2 - maskTestY1);
    return maskTestDeltaY.StandardCheck();
}

}  // namespace

bool ClearsOnDelay() {
    return clearsOnDelay;
}
void SetClearsOnDelay(bool on) {
    clearsOnDelay = on;
}

// clang-format off
cMntCtrl maskTestClear({
    .group = Group::maskTest, .index = 0, .name = "maskTestClear", .label = "Mask Test Clear",
    .onChange = EffMaskTestClear,
});
cEnumCtrl<eState> maskTestState({
    .group = Group::maskTest, .index = 1, .name = "maskTestState", .label = "Mask Test State",
    .dependsOn = {&pwrState},
    .adjustLimits = AdjMaskTestState, .onChange = EffMaskTestState,
});
cEnumCtrl<eState> maskTestShowStats({
    .group = Group::maskTest, .index = 2, .name = "maskTestShowStats", .label = "Mask Test Show Stats",
    .initial = eState::on,
});
cMntCtrl maskTestResetStats({
    .group = Group::maskTest, .index = 29, .name = "maskTestResetStats", .label = "Mask Test Reset Stats",
    .onChange = EffMaskTestResetStats,
});
// Separate from maskTestResetStats, which resets in any case when it is asked to; this one is
// triggered by its dependencies and looks at the state of the test first.
cMntCtrl maskTestResetStatsCnd({
    .group = Group::maskTest, .index = 30, .name = "maskTestResetStatsCnd", .label = "Mask Test Reset Stats",
    .dependsOn = {&maskTestAllChans, &maskTestSrc, &chanOn},
    .onChange = EffMaskTestResetStatsCnd,
});
cEnumCtrl<eMaskRunUntil> maskTestRunUntil({
    .group = Group::maskTest, .index = 3, .name = "maskTestRunUntil", .label = "Mask Test Run Until",
});
// From one second to one day.
cF64Ctrl maskTestRunUntilTime({
    .group = Group::maskTest, .index = 4, .name = "maskTestRunUntilTime", .label = "Mask Test Run Until Time",
    .initial = 1, .limits = {1, 86400, 1, 1}, .digits = 5, .format = seconds,
});
cF64Ctrl maskTestRunUntilNumTests({
    .group = Group::maskTest, .index = 5, .name = "maskTestRunUntilNumTests",
    .label = "Mask Test Run Until Num Tests", .initial = 1000, .limits = {1, 2e9, 1, 1}, .digits = 10,
});
// Range and step match the 93 rows of the sigma table. A value between the steps would find no row
// and ask for a single test.
cF64Ctrl maskTestRunUntilSigma({
    .group = Group::maskTest, .index = 6, .name = "maskTestRunUntilSigma", .label = "Mask Test Run Until Sigma",
    .initial = 6, .limits = {0.1, 9.3, 0.1, 0.1}, .digits = 2,
});
// Has no value of its own. It lists what EffMaskTestConfig and LastTest read, so a change to any
// of these hands the configuration over again. A setting newly read there must be added here, or
// its changes would go unnoticed.
cMntCtrl maskTestConfig({
    .group = Group::maskTest, .index = 33, .name = "maskTestConfig", .label = "Mask Test Config",
    .dependsOn = {&maskTestState, &maskTestSrc, &maskTestAllChans, &maskTestSrcLock, &maskTestX, &maskTestDeltaX, &maskTestY1,
                  &maskTestY2, &maskTestRunUntil, &maskTestRunUntilTime, &maskTestRunUntilNumTests,
                  &maskTestRunUntilSigma, &maskTestStopOnError, &maskTestSaveOnError, &maskTestPrintOnError,
                  &maskTestMeasOnError},
    .recall = RclMaskTestConfig, .onChange = EffMaskTestConfig,
});

// Master switch for the four actions below. It is not recalled, and LeaveEye sets it back to on
// after an eye.
cEnumCtrl<eState> maskTestAllowOnError({
    .group = Group::maskTest, .index = 8, .name = "maskTestAllowOnError", .label = "Mask Test Allow On Error",
    .initial = eState::on, .attributes = notRecalled,
});
cEnumCtrl<eState> maskTestStopOnError({
    .group = Group::maskTest, .index = 7, .name = "maskTestStopOnError", .label = "Mask Test Stop On Error",
    .dependsOn = {&maskTestAllowOnError},
    .adjustLimits = AdjMaskTestStopOnError,
});
// The printer settings are dependencies because CanPrint has to be asked again when they change.
cEnumCtrl<eState> maskTestPrintOnError({
    .group = Group::maskTest, .index = 9, .name = "maskTestPrintOnError", .label = "Mask Test Print On Error",
    .dependsOn = {&printDriver, &networkPrintConfig, &networkPrintConfigComp, &maskTestAllowOnError},
    .adjustLimits = AdjMaskTestPrintOnError, .onChange = EffMaskTestPrintOnError,
});
cEnumCtrl<eState> maskTestSaveOnError({
    .group = Group::maskTest, .index = 10, .name = "maskTestSaveOnError", .label = "Mask Test Save On Error",
    .dependsOn = {&saveRecallReadDir, &saveRecallSelectFile, &maskTestAllowOnError},
    .adjustLimits = AdjMaskTestSaveOnError, .onChange = EffMaskTestSaveOnError,
});
cEnumCtrl<eState> maskTestMeasOnError({
    .group = Group::maskTest, .index = 34, .name = "maskTestMeasOnError", .label = "Mask Test Meas On Error",
    .dependsOn = {&acqMode, &maskTestAllowOnError},
    .adjustLimits = AdjMaskTestMeasOnError, .onChange = EffMaskTestMeasOnError,
});

// May be empty, as it is possible that no analog channel is displayed. A change of units or of the
// displayed channels leads to new limits.
cEnumCtrl<eChanId> maskTestSrc({
    .group = Group::maskTest, .index = 11, .name = "maskTestSrc", .label = "Mask Test Source",
    .initial = eChanId::ch1, .allowed = kAnalogSources, .mayBeEmpty = true, .attributes = noBounceBack,
    .dependsOn = {&chanUnits, &chanOn},
    .adjustLimits = AdjMaskTestSrc,
});
cEnumCtrl<eState> maskTestSrcLock({
    .group = Group::maskTest, .index = 12, .name = "maskTestSrcLock", .label = "Mask Test Source Lock",
    .initial = eState::on,
});
cEnumCtrl<eState> maskTestAllChans({
    .group = Group::maskTest, .index = 13, .name = "maskTestAllChans", .label = "Mask Test All Chans",
});
cEnumCtrl<eState> maskTestBindY({
    .group = Group::maskTest, .index = 15, .name = "maskTestBindY", .label = "Mask Test BindY",
});
// Y1 is bound below Y2 and Y2 above Y1, so the window cannot turn upside down and Delta Y does not
// become negative.
cF64Ctrl maskTestY1({
    .group = Group::maskTest, .index = 16, .name = "maskTestY1", .label = "Mask Test Y1",
    .initial = -3, .limits = {-115, 115, 2.5e-6, 0.0125}, .digits = 6, .format = volts, .below = &maskTestY2,
    .dependsOn = {&maskTestSrc, &maskTestBindY, &maskTestY2, &chanProbeAtten},
    .adjustLimits = AdjMaskTestY,
});
cF64Ctrl maskTestY2({
    .group = Group::maskTest, .index = 17, .name = "maskTestY2", .label = "Mask Test Y2",
    .initial = 3, .limits = {-115, 115, 2.5e-6, 0.0125}, .digits = 6, .format = volts, .above = &maskTestY1,
    .dependsOn = {&maskTestSrc, &maskTestBindY, &maskTestY1, &chanProbeAtten},
    .adjustLimits = AdjMaskTestY,
});
// Left out of recalls because Y1 and Y2 determine it; a stored value could contradict them.
cF64Ctrl maskTestDeltaY({
    .group = Group::maskTest, .index = 19, .name = "maskTestDeltaY", .label = "Mask Test Delta Y",
    .initial = 6, .limits = {0, DBL_MAX, 2.5e-6, 0.0125}, .digits = 6, .format = volts,
    .attributes = notRecalled | adjustOnly, .dependsOn = {&maskTestSrc, &maskTestY1, &maskTestY2},
    .adjustLimits = AdjMaskTestDeltaY, .check = ChkMaskTestDeltaY,
});
cF64Ctrl maskTestX({
    .group = Group::maskTest, .index = 18, .name = "maskTestX", .label = "Mask Test X",
    .initial = 0.0002, .limits = {-500, 500, 2e-11, 1e-7}, .digits = 15, .format = seconds,
});
// The lower limit is above zero, so the window to which the mask is scaled always has a width.
cF64Ctrl maskTestDeltaX({
    .group = Group::maskTest, .index = 20, .name = "maskTestDeltaX", .label = "Mask Test Delta X",
    .initial = 0.0004, .limits = {5e-10, 500, 2e-11, 1e-7}, .digits = 15, .format = seconds,
});
cMntCtrl maskTestReloadMask({
    .group = Group::maskTest, .index = 31, .name = "maskTestReloadMask", .label = "Mask Test Reload Mask",
    .dependsOn = {&chanScale, &chanOffset, &timeRef, &mainScale},
    .onChange = EffMaskTestReloadMask,
});
// The delay has a control of its own so that the shared handler can tell its changes from those of
// scale and offset, and leave the picture standing.
cMntCtrl maskTestReloadMaskCnd({
    .group = Group::maskTest, .index = 32, .name = "maskTestReloadMaskCnd", .label = "Mask Test Reload Mask",
    .dependsOn = {&mainDelay},
    .onChange = EffMaskTestReloadMask,
});
// clang-format on

}  // namespace orvista::ctrl
