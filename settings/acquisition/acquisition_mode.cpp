// Mode, sample rates, numbers of points, and what passes them to the hardware.
#include <algorithm>

#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/acquisition_setup.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"
#include "settings/demo/demo_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wavegen/wavegen_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"

namespace orvista::ctrl {

namespace {

// Also the lower limit in the definitions of the point controls below.
constexpr int fewestPoints = 100;

// What changes how samples are stored begins a new acquisition.
tAcqSetup& SetupToChange() {
    // Halted before the setup is handed out, so the setters called on the result find the signal
    // path at rest.
    HaltSigPath();
    return AcqSetup();
}
void Restart() {
    // While the acquisition is stopped nothing is marked, so a change of mode by itself asks for
    // no restart then.
    if (IsAcqRunning()) AcqSetup().Changes().Mark(eChange::restart);
}

// --- Mode

void AdjAcqMode(cCtrl&) {
    // Each adjustment begins with all modes, or what an earlier state had forbidden would stay
    // forbidden. XY comes first because it narrows the choice furthest; averaging is excluded
    // there as well.
    acqMode.AllowAll();
    if (timeMode == eTimeMode::xy) {
        acqMode.AllowOnly({eAcqMode::normal, eAcqMode::highResolution});
    } else if (runMode == eRunMode::single || timeMode == eTimeMode::roll || segmentedState != eSegmentedMode::off) {
        acqMode.Forbid(eAcqMode::averaging);
    }
}

// One acquisition can't be averaged. High resolution is what comes nearest.
eCheck ChkAcqMode(cCtrl&) {
    // The standard check has to run first, because a refusal shows only in its result: averaging
    // was requested, and the control now holds something else. In a single run that substitute is
    // replaced by high resolution, which AdjAcqMode permits in every time mode, XY included. The
    // outcome is then always `coerced`, since the value differs from the one requested.
    const eCheck outcome = acqMode.StandardCheck();
    const bool refused = acqMode.Requested() == eAcqMode::averaging && acqMode != eAcqMode::averaging;
    if (!refused || runMode != eRunMode::single) return outcome;
    acqMode.Put(eAcqMode::highResolution);
    return eCheck::coerced;
}

void EffAcqMode(cCtrl&) {
    SetupToChange().SetAcqMode(acqMode);
    Restart();
}

void AdjAvgCount(cCtrl&) {
    avgCount.SetLimits({2, 65536, 1, 1});
    // The 1 lies below the range of 2 to 65536, so the pin has to follow SetLimits, which would
    // bring the range back.
    if (acqMode == eAcqMode::highResolution || timeMode != eTimeMode::normal) avgCount.Pin(1);
}

void EffAvgCount(cCtrl&) {
    SetupToChange().SetAvgCount(avgCount);
}

// Against aliases the instants of the samples vary, which spectra, slopes and programs that digitize don't bear.
void AdjDither(cCtrl&) {
    // A stop leaves the limits as they are, and so the dither with which the record was taken.
    if (runMode == eRunMode::stopped) return;
    // Only the function with index 0 counts, as in the control's dependsOn. Whatever else is read
    // here must be listed there too, or its changes would go unnoticed.
    const bool needsEvenSamples = runMode == eRunMode::digitize ||
                                  (funcOn[0] && (funcOp[0] == eFiltType::fft || funcOp[0] == eFiltType::differentiate));
    // Exactly one state is allowed at a time, so the dither follows from the other settings and
    // isn't a choice of its own.
    dither.AllowOnly({wfmAntialiasing && !needsEvenSamples ? eState::on : eState::off});
}

// Equivalent time needs one acquisition after the other of the same signal.
void AdjRealtime(cCtrl&) {
    // Two different reasons to insist on real time. A model without equivalent time doesn't even
    // offer `off`; on the others a single run, roll, segments or a mask test only forbid it for as
    // long as they last. The message tells which of the two it is.
    const bool isOffered = PlatformProfile().equivalentTime;
    const bool isExcluded = runMode == eRunMode::single || timeMode == eTimeMode::roll ||
                            segmentedState != eSegmentedMode::off || maskTestState;
    realtime.AllowAll();
    if (!isOffered || isExcluded) realtime.Forbid(eState::off);
    if (!isOffered) realtime.OfferAllowed();
    realtime.RefuseWith(isOffered ? eMessage::needsRealtime : eMessage::modelIsRealtime);
}

void EffDither(cCtrl&) {
    SetupToChange().SetDither(dither == eState::on);
}

void EffRealtime(cCtrl&) {
    SetupToChange().SetRealtime(bool(realtime));
    Restart();
}

void AdjUpdateRate(cCtrl&) {
    constexpr int automatic = -1, fastest = 55000;
    const bool isShown = wavegenMode == eWgMode::demo && demoSignal == eDemoSig::updateRate;
    // Outside the demo both limits are -1, which leaves automatic as the only value; within it the
    // range is -1 to 55000.
    updateRate.SetRange(automatic, isShown ? fastest : automatic);
}

void EffUpdateRate(cCtrl&) {
    // The rate goes to the driver directly and not through SetupToChange, so the halt has to be
    // made here.
    HaltSigPath();
    AcqDriver().SetUpdateRate(updateRate);
}

// --- Rates and points

void EffAcqXConfig(cCtrl&) {
    HaltSigPath();
    // Comes before the getters below, because the configuration decides the rates and points that
    // they return.
    AcqDriver().ApplyXConfig();
    const tAcqSetup& setup = AcqSetup();
    const double analogRate = setup.GetAnalogSampleRate(), digitalRate = setup.GetDigitalSampleRate();
    // A rate of 0 means that no analog rate applies. With 0 analog and 1e9 digital, acqSampleRate
    // becomes 1e9; the points are chosen in the same way.
    const double rate = analogRate != 0 ? analogRate : digitalRate;
    acqSampleRate.Set(rate, quiet);
    if (!IsAcqRunning()) return;  // data and points are still those of the last record
    const auto points = setup.GetAnalogPoints() != 0 ? setup.GetAnalogPoints() : setup.GetDigitalPoints();
    acqPoints.Set(int(points));
    dataSampleRate.Set(rate);
    digitalSampleRate.Set(digitalRate);
}

void AdjMeasSampleRate(cCtrl&) {
    // The control has no value of its own: each adjustment pins it to what the setup reports for
    // the main window.
    measSampleRate.Pin(AcqSetup().GetMeasSampleRate(eWindow::main));
}

// How many points a transfer can bring: those of the window, or all that a stopped record has.
void AdjWavePoints(cCtrl&) {
    auto most = int(AcqSetup().GetMeasPoints(eWindow::main));
    // A window with 5000 points of a stopped record of 1000000 can still yield 1000000. The
    // digital part counts as well, as it may be the longer one.
    if (IsStoppedRecordViewable()) most = std::max({most, acqPoints.Get(), digitalAcqPoints.Get()});
    // The smaller of the two keeps the limits in order: 50000 points give 100 to 50000, but 60
    // points give 60 to 60.
    wavePoints.SetRange(std::min(fewestPoints, most), most);
}

void AdjAcqComplete(cCtrl&) {
    acqComplete.Pin(timeMode == eTimeMode::normal ? 100 : 0);
}

}  // namespace

// clang-format off
cEnumCtrl<eAcqMode> acqMode({
    .group = Group::acq, .index = 0, .name = "acqMode", .label = "Acq Mode",
    .initial = eAcqMode::normal, .dependsOn = {&timeMode, &runMode, &segmentedState},
    .adjustLimits = AdjAcqMode, .check = ChkAcqMode, .onChange = EffAcqMode,
});
// Depends on acqMode as well, so when a single run turns averaging into high resolution, the count
// is adjusted to 1 in its turn.
cI32Ctrl avgCount({
    .group = Group::acq, .index = 1, .name = "avgCount", .label = "Avg Count",
    .initial = 16, .limits = {2, 65536, 1, 1}, .digits = 5, .dependsOn = {&timeMode, &acqMode},
    .adjustLimits = AdjAvgCount, .onChange = EffAvgCount,
});
// Not recalled, because AdjDither derives the state from the controls listed here.
cEnumCtrl<eState> dither({
    .group = Group::acq, .index = 2, .name = "dither", .label = "Dither",
    .initial = eState::on, .attributes = notRecalled,
    .dependsOn = {&runMode, &wfmAntialiasing, {&funcOn, 0}, {&funcOp, 0}},
    .adjustLimits = AdjDither, .onChange = EffDither,
});
cEnumCtrl<eState> realtime({
    .group = Group::acq, .index = 4, .name = "realtime", .label = "Realtime",
    .initial = eState::on,
    .dependsOn = {&timeMode, &runMode, &acqMode, &segmentedState, &maskTestState},
    .adjustLimits = AdjRealtime, .onChange = EffRealtime,
});
// Both limits begin at the initial -1; AdjUpdateRate opens the range when the demo signal is
// chosen.
cI32Ctrl updateRate({
    .group = Group::acq, .index = 27, .name = "updateRate", .label = "Update Rate",
    .initial = -1, .limits = {-1, -1, 1, 1}, .digits = 5, .dependsOn = {&wavegenMode, &demoSignal, &menu},
    .adjustLimits = AdjUpdateRate, .onChange = EffUpdateRate,
});

// --- The steps that configure an acquisition
cMntCtrl calcPathSkews({
    .group = Group::acq, .index = 9, .name = "calcPathSkews", .label = "Calc Path Skews",
    .dependsOn = {&neededChan, &chanSkew, &trigConfig},
});
// Has no value to set: it gathers what bears on the horizontal configuration, and its onChange
// passes that to the driver. EffAvgCount, for example, only stores the count in the setup; the
// driver's ApplyXConfig is reached because avgCount is listed here. A new setting that matters to
// that step needs an entry too.
cMntCtrl acqXConfig({
    .group = Group::acq, .index = 10, .name = "acqXConfig", .label = "Acq X Config",
    .dependsOn = {&acqMode, &avgCount, &dither, &neededChan, &realtime, &wantedSegments,
                  &serialDecodeMasterState, &serialDecodeState, &serialDecodeMode, &serialDecodeWordSize,
                  &acqComplete, &calcPathSkews, &maskTestState, &maskTestAutoCreateDone,
                  &runMode, &configTimeMode, &segmentedState, &calcMain, &calcDlyd, &trigConfig, &deepAnalysisMode,
                  &updateRate, &vectors},
    .onChange = EffAcqXConfig,
});
// Gathers the vertical settings in the same way, but its definition carries no action.
cMntCtrl acqYConfig({
    .group = Group::acq, .index = 11, .name = "acqYConfig", .label = "Acq Y Config",
    .dependsOn = {&acqMode, &chanYScale, &digitalConfigPosition, &digitalYScale},
});

// --- Rates and points: the hardware chooses them
cF64Ctrl measSampleRate({
    .group = Group::acq, .index = 5, .name = "measSampleRate", .label = "Meas Sample Rate",
    .initial = 2e8, .limits = {0, 1e30, 1, 1}, .digits = 3, .format = samplesPerSecond,
    .attributes = notRecalled | adjustOnly, .dependsOn = {&plotXConfig},
    .adjustLimits = AdjMeasSampleRate,
});
// Without dependsOn or adjustment: EffAcqXConfig sets it, also while the acquisition is stopped.
cF64Ctrl acqSampleRate({
    .group = Group::acq, .index = 13, .name = "acqSampleRate", .label = "Acq Sample Rate",
    .initial = 2e8, .limits = {0, 1e30, 1, 1}, .digits = 3, .format = samplesPerSecond, .attributes = notRecalled,
});
cF64Ctrl dataSampleRate({
    .group = Group::acq, .index = 14, .name = "dataSampleRate", .label = "Data Sample Rate",
    .initial = 2e8, .limits = {0, 1e30, 1, 1}, .digits = 3, .format = samplesPerSecond,
    .attributes = notRecalled | noLimitMessage,
});
// Set only while the acquisition runs, and to the digital rate even when an analog one exists.
cF64Ctrl digitalSampleRate({
    .group = Group::acq, .index = 23, .name = "digitalSampleRate", .label = "Digital Sample Rate",
    .initial = 2e8, .limits = {0, 1e30, 1, 1}, .digits = 3, .format = samplesPerSecond,
    .attributes = notRecalled | noLimitMessage,
});
// The highest limit, 2e9, still fits into 32 bits with a sign, whose maximum is 2147483647.
cI32Ctrl acqPoints({
    .group = Group::acq, .index = 7, .name = "acqPoints", .label = "Acq Points",
    .initial = 2'000'000'000, .limits = {100, 2e9, 1, 1}, .digits = 8, .format = points,
    .attributes = notRecalled | noLimitMessage,
});
cI32Ctrl digitalAcqPoints({
    .group = Group::acq, .index = 24, .name = "digitalAcqPoints", .label = "Digital Acq Points",
    .initial = 2'000'000'000, .limits = {100, 2e9, 1, 1}, .digits = 8, .format = points,
    .attributes = notRecalled | noLimitMessage,
});
// Begins at its upper limit, so that the first adjustment brings it down to as many points as
// there are.
cI32Ctrl wavePoints({
    .group = Group::acq, .index = 15, .name = "wavePoints", .label = "Wave Points",
    .initial = 2'000'000'000, .limits = {100, 2e9, 1, 1}, .digits = 8, .format = points, .attributes = notRecalled,
    .dependsOn = {&timeMode, &acqMode, &avgCount, &plotXConfig, &runMode, &configTimeMode},
    .adjustLimits = AdjWavePoints,
});
// The 0 that AdjAcqComplete pins outside the normal time mode lies below these limits, which
// describe only the initial state.
cI32Ctrl acqComplete({
    .group = Group::acq, .index = 12, .name = "acqComplete", .label = "Acq Complete",
    .initial = 100, .limits = {1, 100, 1, 1}, .digits = 3, .format = percents,
    .attributes = adjustOnly, .dependsOn = {&timeMode},
    .adjustLimits = AdjAcqComplete,
});

// clang-format on

}  // namespace orvista::ctrl
