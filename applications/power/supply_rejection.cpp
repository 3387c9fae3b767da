// Power supply rejection: how much of a disturbance at a supply's input reaches its output, over the frequency. The
// wave generator disturbs, one frequency after the other; function 1 logs how input and output compare.
//
// A sweep goes on by itself, a step after each acquisition, until it is through or the user has had enough.
#include <algorithm>
#include <cmath>
#include <functional>

#include "analysis/math/measurement_trend.h"
#include "applications/power/auto_setup.h"
#include "applications/power/power_analysis.h"
#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "runtime/clocks.h"
#include "runtime/hooks/hooks.h"
#include "runtime/services.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/demo/demo_controls.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/power/sweep_axis.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista::ctrl {

namespace {

using namespace std::chrono_literals;

// With the action lock.
struct tSweep {
    bool isOn = false;  // a test sequence charts its own while pwrSweepIsRunning
    int point = 0;
    double frequency = 0;
    cDeadline settled{0s};
    bool isAsked = false;                       // the next record will bring the point's result
    std::function<void(const tMessage&)> tell;  // whoever has begun it
};
tSweep sweep;

// Filters and regulators need twenty divisions of time, more where the mains disturb.
std::chrono::milliseconds SettlingTime(double frequency) {
    // Reads mainScale, so the point's time base must be set before. 1 kHz at 1.1 ms per division
    // waits about 22 ms; 60 Hz at 4.17 ms lies in the band from 58 to 110 and waits about 125 ms
    // instead of 83.
    struct tBand {
        double from, to, factor;
    };
    constexpr tBand bands[] = {{8, 13, 1.5}, {19, 30, 1.5}, {58, 110, 1.5}, {180, 350, 1.5}, {350, 600, 2}};
    constexpr double divisions = 20;
    if (frequency >= 100e3) return 0ms;
    double wait = 1000 * divisions * mainScale;
    const auto* band = std::ranges::find_if(
        bands, [frequency](const tBand& each) { return frequency > each.from && frequency < each.to; });
    if (band != std::end(bands)) wait *= band->factor;
    return std::chrono::milliseconds(int(wait));
}

// The changes take effect, and then the point is measured.
void MeasurePoint(bool again) {
    EndAcquisition();
    ResolveCtrlSys();
    const auto wait = SettlingTime(sweep.frequency);
    sweep.settled = cDeadline(wait);
    // Without a wait the record is asked for at once; otherwise Step asks when the deadline has
    // passed.
    sweep.isAsked = wait == 0ms;
    if (again) LogSweep().Forgive();
    if (sweep.isAsked) LogSweep().Want();
    ResolveChanges(false);
}

// The demo signals are those of a regulator that gets slow towards 10 kHz.
void DisturbDemo(double frequency) {
    constexpr double corner = 10e3, highest = 0.05;
    demoPsrrFreq.Set(frequency, quiet);
    // The gain rises with the frequency and levels off at 0.05: 0.0005 at 100 Hz, 0.035 at 10 kHz.
    demoPsrrAmpGain.Set(highest * frequency / std::hypot(frequency, corner), quiet);
}

void GoToPoint(int point) {
    sweep.point = point;
    // Computed from the first frequency, not from the previous point, so rounding doesn't add up:
    // from 100 Hz with 10 points per decade, point 20 is at 10 kHz.
    sweep.frequency = pwrSweepMinFreq * std::pow(10, point / SweepPointsPerDecade());
    if (wavegenMode == eWgMode::demo)
        DisturbDemo(sweep.frequency);
    else
        fgenFrequency.Set(std::min(sweep.frequency, fgenFrequency.GetLimits().max), quiet);
    // On ten divisions this is 2.5 periods below 100 Hz and 11 from there on; eleven periods of 10
    // Hz would last 1.1 s. 50 Hz gets 5 ms per division, 1 kHz 1.1 ms.
    mainScale.Set((sweep.frequency < 100 ? 0.25 : 1.1) / sweep.frequency, quiet);
    MeasurePoint(false);
}

// --- Its end

// Whoever hears of it finds the reason.
void EndSweep(eMessage reason = eMessage::none) {
    // Cleared first: pwrSweepNeeds watches the generator's mode, which may change below, and
    // Review must find no sweep to end again.
    sweep.isOn = false;
    // A recalled setup brings its own generator mode, which must not be overwritten; recalling the
    // default doesn't count as one.
    const bool comesFromSetup = CtrlSys().recalling && !CtrlSys().recallingDefault;
    if (wavegenMode != eWgMode::demo && !comesFromSetup) wavegenMode.Set(eWgMode::off, quiet);
    pwrSweepIsRunning.Set(eState::off, quiet);
    pwrSweepCompleted.Set(eState::on, quiet);
    ResolveCtrlSys();
    hooks::closeDialog(eDialog::powerTest);
    if (reason != eMessage::none) sweep.tell({.id = reason, .type = MessageType::panelStays});
    hooks::remoteEvent(Happening::powerApplyDone);
}

// The curve stays, with a cursor at each third.
void Finish() {
    if (!sweep.isOn) return;
    EndSweep();
    // After EndSweep, since the run mode is watched too and Review would call Finish again.
    runMode.Set(eRunMode::stopped, quiet);
    clearMeas.Set(quiet);
    ResolveCtrlSys();
    measMode.Set(eMeasMode::cursor, quiet);
    markerMode.Set(eMarkerMode::trackWaveform, quiet);
    marker1Src.Set(eChanId::f1, quiet);
    marker2Src.Set(eChanId::f1, quiet);
    ResolveCtrlSys();
    // Only the part of the screen that has points is divided. With a range of 10 ms around 0 and
    // all points logged, the cursors stand at -1.67 and 1.66 ms; with half of them, at about -3.34
    // and -1.67 ms.
    const double start = mainDelay - mainRange / 2, width = mainRange * LogSweep().Logged() / sweepPoints;
    marker1X.Set(start + width * 0.333, quiet);
    marker2X.Set(start + width * 0.666, quiet);
    ResolveChanges(false);
}

// Unlike Finish it places no cursors, and it drops the log even when no sweep is on. The messages
// it clears are the two that Step can raise.
void Stop() {
    if (sweep.isOn) EndSweep();
    LogSweep().Drop();
    for (const eMessage reason : {eMessage::signalExceedsRange, eMessage::noVoltageAmplitude})
        hooks::clearMessage(MessageType::panelStays, reason);
}

// --- Its steps

// False: one of the channels can't show more.
bool ShowLarger(const cSourceSet& clipped) {
    constexpr double factor = 1.5;
    for (const eChanId source : {pwrVoltSrc2.Get(), pwrVoltSrc1.Get()}) {
        cF64Ctrl& scale = chanScale[IndexInKind(source)];
        if (scale >= scale.GetLimits().max) return false;
        // A signal that goes on clipping is widened by half each time: 20 mV per division becomes
        // 30, then 45.
        if (clipped.IsMember(source)) scale.Set(scale * factor, quiet);
    }
    return true;
}

// Takes one decision per call: wait, ask for a record, repeat the point, end the sweep or go to
// the next point.
void Step() {
    if (!sweep.isOn || !sweep.settled.Expired()) return;
    if (!sweep.isAsked) {
        sweep.isAsked = true;
        return LogSweep().Want();
    }
    // Clipping is looked at first, since such a point has to be measured again before the sweep
    // may move on.
    if (const cSourceSet clipped = LogSweep().Clipped(); !clipped.IsEmpty()) {
        if (ShowLarger(clipped)) return MeasurePoint(true);
        EndSweep(eMessage::signalExceedsRange);
    } else if (LogSweep().Logged() == 1 && LogSweep().IsSilent()) {
        EndSweep(eMessage::noVoltageAmplitude);
    } else if (LogSweep().Logged() == sweepPoints) {
        Finish();
    } else if (LogSweep().Logged() > sweep.point) {
        // Points count from 0: point 3 is done when four are logged. Until then the step changes
        // nothing and a later one looks again.
        GoToPoint(sweep.point + 1);
    }
}

// --- What it works with: whoever takes any of that away, a program for instance, ends the sweep

bool HasCurve() {
    return funcOn[0] && funcOp[0] == eFiltType::measLog && funcMeasTrend[0] == eMeasType::ratioScreen &&
           funcSrc1[0] == pwrVoltSrc1 && funcSrc2[0] == pwrVoltSrc2;
}
bool HasSignals() {
    return wavegenMode != eWgMode::off && IsSourceOn(pwrVoltSrc1) && IsSourceOn(pwrVoltSrc2);
}

void Review() {
    if (!sweep.isOn) return;
    // Checked before the run mode, because Finish puts its cursors on function 1. A sweep that has
    // lost its curve or its signals ends without a message.
    if (!HasCurve() || !HasSignals()) return EndSweep();
    if (runMode == eRunMode::stopped) Finish();
}

cMntCtrl pwrSweepNeeds({
    .group = Group::power,
    .index = 58,
    .name = "pwrSweepNeeds",
    .label = "Power Sweep Needs",
    .dependsOn = {&runMode,
                  {&funcOn, 0},
                  {&funcOp, 0},
                  {&funcMeasTrend, 0},
                  {&funcSrc1, 0},
                  {&funcSrc2, 0},
                  &wavegenMode,
                  {&chanOn, everyUnit},
                  &pwrVoltSrc1,
                  &pwrVoltSrc2},
    .onChange =
        [](cCtrl&) {
            if (sweep.isOn) AfterChanges(Review);
        },
});

// AC coupling at offset 0 takes away the supply's own level, so that a small ripple can be shown
// large. The vernier is for scales that aren't round: 0.2 V over 6 divisions is 33.3 mV.
void ShowChannel(eChanId channel, double scale) {
    const int unit = IndexInKind(channel);
    chanVernier[unit].Set(eState::on, quiet);
    chanScale[unit].Set(scale, quiet);
    chanOffset[unit].Set(0, quiet);
    chanCoupling[unit].Set(eCoupling::ac, quiet);
    chanBwLimit[unit].Set(eBwLimit::on, quiet);
}

void ShowSignals(eChanId input, eChanId output) {
    constexpr double divisions = 6;
    ShowOnly({input, output});
    ShowChannel(input, pwrWgenAmp / divisions);
    // How much gets through isn't known yet, so the output starts at its finest scale, and
    // ShowLarger widens it when it clips.
    ShowChannel(output, chanScale[IndexInKind(output)].GetLimits().min);
    chanTrigLevel[IndexInKind(input)].Set(0, quiet);
    edgeSlope.Set(eSlope::positive, quiet);
    ResolveCtrlSys();
}

void Disturb() {
    fgenAddNoise.Set(0, quiet);
    wgenModState.Set(eState::off, quiet);
    fgenImpedance.Set(pwrWgenImp, quiet);
    fgenSignal.Set(eFgenSig::sine, quiet);
    // Load and waveform are resolved before the amplitude is set, which is meant for that load.
    ResolveCtrlSys();
    fgenAmplitude.Set(pwrWgenAmp, quiet);
    fgenOffset.Set(0, quiet);
    if (!demoModeWarning) wavegenMode.Set(eWgMode::generator, quiet);
    ResolveCtrlSys();
}

void ShowCurve(eChanId input, eChanId output) {
    constexpr double divisions = 7;
    funcMeasTrend[0].Set(eMeasType::ratioScreen, quiet);
    funcMlogMaxLength[0].Set(sweepPoints, quiet);
    funcMlogMinTime[0].SetToDefault();
    SetUpFunction(0, eFiltType::measLog, input, output);
    funcMlogClear[0].Set(quiet);
    gratType.Set(eGratType::logX, quiet);
    // The range from 0 to pwrMaxRatio fills seven divisions around its middle: 70 gives 10 per
    // division, centred on 35.
    funcScale[0].Set(pwrMaxRatio / divisions, quiet);
    funcOffset[0].Set(pwrMaxRatio / 2, quiet);
    ShowLabels({{input, "V_IN"}, {output, "V_OUT"}, {eChanId::f1, "PSRR"}});
    ResolveCtrlSys();
}

bool Apply() {
    if (pwrVoltSrc2.IsEmpty()) return Fail(eMessage::noAcquisition);
    const eChanId input = pwrVoltSrc1, output = pwrVoltSrc2;
    PrepareScope();
    for (const eChanId channel : {input, output}) SetThresholdDefaults(channel);
    pwrSweepCompleted.Set(eState::off, quiet);
    pwrSweepIsRunning.Set(eState::on, quiet);
    acqMode.Set(eAcqMode::highResolution, quiet);
    timeVernier.Set(eState::on, quiet);
    mainDelay.Set(0, quiet);
    ResolveCtrlSys();
    Disturb();
    ShowSignals(input, output);
    HaltSigPath();
    LogSweep().Begin();
    ShowCurve(input, output);
    ShowPowerMenu();
    sweep.tell = hooks::messageLater();
    // Set only now: the lines above change controls that Review watches, and EndSweep needs
    // `tell`.
    sweep.isOn = true;
    GoToPoint(0);
    return true;
}

const cServiceEntry steps({
    .place = eService::hardware,
    .name = "supply rejection",
    .start =
        [](std::string&) {
            // Step is posted, not called here, because the sweep's state belongs to the action
            // lock. It checks sweep.isOn itself, as the control may be on for a test sequence.
            hooks::afterAnalysis = [] {
                if (pwrSweepIsRunning) hooks::postCall(Step, {.resolve = true});
            };
            return true;
        },
});

const cPowerAnalyses rejection({{ePwrAnls::psrr, {.apply = Apply, .stop = Stop, .finish = Finish}}});

}  // namespace

}  // namespace orvista::ctrl
