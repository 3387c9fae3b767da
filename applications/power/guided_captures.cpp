// Inrush current, turn on and off, transient response: what happens once. Prompts lead the user through preparing,
// switching and reading; one single acquisition catches the event, and its record stays for the measurements.
#include <algorithm>
#include <atomic>
#include <cmath>

#include "applications/power/auto_setup.h"
#include "applications/power/power_analysis.h"
#include "controls/engine.h"
#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/records/orders.h"
#include "hardware/records/signal_path.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/clocks.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "runtime/timer.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/patterns.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

using namespace std::chrono_literals;

// --- The capture

enum class eCaptureState { none, prepares, waits, holdsRecord };
// Also read while somebody waits for the event, without the lock of those who act.
std::atomic<eCaptureState> state = eCaptureState::none;
// The count of armings just before the capture began. Once the driver's count differs, the
// instrument is armed for this capture.
std::atomic<unsigned> armedBefore = 0;

// Whoever switches the instrument off meanwhile finds it acquiring all the time, as after each other end of a capture.
void RclPwrCapture(cCtrl&);
// Says as on or off whether a capture is under way. Being recalled at power-on, it lets
// RclPwrCapture notice a capture that was cut short.
cEnumCtrl<eState> pwrCapture({
    .group = Group::power,
    .index = 57,
    .name = "pwrCapture",
    .label = "Power Capture",
    .attributes = notRecalled | recalledAtPowerOn,
    .recall = RclPwrCapture,
});

// Keeps state and pwrCapture in step; changes go through here, except where RclPwrCapture prepares
// for Restore.
void SetState(eCaptureState to) {
    state = to;
    pwrCapture.Set(to == eCaptureState::none ? eState::off : eState::on, quiet);
}

// A range of 0.1 s and a delay of 0.03 s give 2 + 0.13 s, so 2130 ms. The delay counts by its
// size, whichever way it points.
std::chrono::milliseconds LongestWait() {
    constexpr double reserve = 2;
    return std::chrono::milliseconds(std::int64_t(1000 * (reserve + mainRange + std::abs(mainDelay))));
}

bool HasRecord() {
    return Orders().IsCaptured();
}

// From now on an event is captured; or one was already.
bool IsReady() {
    // Any state but waits counts as ready, so nobody waits for a capture that has ended. A fast
    // event may leave a record before the arming is noticed, so the record counts too.
    return state != eCaptureState::waits || HasRecord() || AcqDriver().CountTriggers().armed != armedBefore;
}

// The old acquisition is ended and the armings are counted before the single run starts. Counted
// later, the number could already include the new arming, and IsReady would miss it. The state
// changes last, when armedBefore is valid.
void BeginCapture() {
    EndAcquisition();
    armedBefore = AcqDriver().CountTriggers().armed;
    Put(runMode, eRunMode::single);
    runMode.Mark();
    ResolveCtrlSys();
    SetState(eCaptureState::waits);
}

// The record that is complete, or will be soon: whoever says that the event is over may be a little early.
bool TakeRecord() {
    // Two limits: without a trigger the wait ends after about a second, while a triggered
    // acquisition gets the full LongestWait to fill its record. A requested stop ends both.
    const cDeadline event(1s), end(LongestWait());
    while (!HasRecord() && !end.Expired() && !Os::StopRequested()) {
        if (event.Expired() && !TrigDriver().ReadTrigStatus(false).triggered) break;
        Os::Sleep(5ms);
    }
    // The loop also ends without a record, so it is asked for once more.
    if (!HasRecord()) return Fail(eMessage::noWaveformCaptured);
    // Acquiring is stopped before the state says holdsRecord, so that nothing overwrites what the
    // measurements will read.
    Put(runMode, eRunMode::stopped);
    ResolveCtrlSys();
    HaltSigPath();
    SetState(eCaptureState::holdsRecord);
    return true;
}

// Back to acquiring all the time.
void Restore() {
    // Without a capture there is nothing to undo, and the user's own run mode and sweep stay. This
    // also makes a second call harmless.
    if (state == eCaptureState::none) return;
    SetState(eCaptureState::none);
    Put(trigSweepMode, eTrigSweepMode::automatic);
    HaltSigPath();
    Put(acqMode, eAcqMode::normal);
    Put(runMode, eRunMode::running);
}

void RclPwrCapture(cCtrl&) {
    if (!CtrlSys().poweringOn || pwrCapture.Requested() == eState::off) return;
    // Restore returns at once in state none, which is the state after a start. Pretending to
    // prepare makes it do its work, and it switches pwrCapture off again.
    state = eCaptureState::prepares;
    Restore();
}

// --- Prompts

std::atomic<eMessage> nextPrompt = eMessage::none;
void PromptIfReady();
// Looks every 20 ms whether the instrument is armed, as the arming comes some time after
// BeginCapture returns.
Os::cTimer promptTimer("power prompt", 20ms, PromptIfReady);

void ClearPrompts() {
    // The timer goes first, or it could bring up a new prompt behind the clearing.
    promptTimer.Stop();
    for (const eMessage prompt : {eMessage::switchSupplyOff, eMessage::switchSupplyOn, eMessage::changeLoad})
        hooks::clearMessage(MessageType::panelStays, prompt);
}

// Clears the others first, so that one instruction stands at a time.
void Prompt(eMessage message) {
    ClearPrompts();
    hooks::showMessage({.id = message, .type = MessageType::panelStays});
}

// Nobody is asked to switch before that would be seen.
void PromptIfReady() {
    if (!IsReady()) return;
    promptTimer.Stop();
    // The message is copied now, but shown later by the posted call. The state is asked again
    // there, because the capture may have been stopped or finished in between.
    const auto prompt = [message = nextPrompt.load()] {
        if (state == eCaptureState::waits) Prompt(message);
    };
    hooks::postCall(prompt, {});
}

void PromptWhenReady(eMessage message) {
    ClearPrompts();
    // Stored before the timer starts, which reads it from its own call.
    nextPrompt = message;
    promptTimer.Restart();
}

void ShowPromptMenu() {
    Put(analyzeFeature, eAnalyzeFeature::power);
    Put(menu, eMenuId::powerPrompt);
}
void LeavePromptMenu() {
    // A user who has gone to another menu meanwhile is left there.
    if (menu == eMenuId::powerPrompt) ShowPowerMenu();
}

// --- What the three have in common

struct tGuide {
    // What differs between the three analyses. Lead uses them in the order preparing, capture,
    // switching, measure; capture makes the settings, and BeginCapture then starts the
    // acquisition.
    bool (*capture)() = nullptr;
    bool (*measure)() = nullptr;        // on the record; tells why it can't
    eMessage (*preparing)() = nullptr;  // none: the capture begins at once
    eMessage (*switching)() = nullptr;
};

// Measures only when a record was taken. After a failure the instrument acquires again; after a
// success the state stays holdsRecord and the record remains. The prompt is completed either way,
// but the remote event tells of success alone.
void Measure(const tGuide& guide) {
    const bool isMeasured = TakeRecord() && guide.measure();
    if (!isMeasured) Restore();
    pwrUserPrompt.Set(ePwrUserPrompt::completed, quiet);
    if (isMeasured) hooks::remoteEvent(Happening::powerApplyDone);
}

void Capture(const tGuide& guide) {
    // PrepareScope undoes settings, so it must come before the guide makes its own. If the guide
    // refuses, the dialogue is completed and no acquisition starts.
    PrepareScope();
    if (!guide.capture()) return void(pwrUserPrompt.Set(ePwrUserPrompt::completed, quiet));
    BeginCapture();
    PromptWhenReady(guide.switching());
}

// Each value of pwrUserPrompt is one step of the dialogue. With preparing, first asks for it,
// second captures and third measures. Without it, as for the transient, everything moves up by
// one: first captures and second measures.
void Lead(const tGuide& guide) {
    switch (pwrUserPrompt) {
        case ePwrUserPrompt::first:
            ShowPromptMenu();
            SetState(eCaptureState::prepares);
            return guide.preparing ? Prompt(guide.preparing()) : Capture(guide);
        case ePwrUserPrompt::second:
            return guide.preparing ? Capture(guide) : Measure(guide);
        case ePwrUserPrompt::third:
            return Measure(guide);
        case ePwrUserPrompt::completed:
        case ePwrUserPrompt::interrupted:
            ClearPrompts();
            // A finished record is kept for its measurements; a capture left halfway is undone.
            if (state != eCaptureState::holdsRecord) Restore();
            LeavePromptMenu();
    }
}

// A setup that is recalled says itself how the instrument acquires.
void Stop() {
    ClearPrompts();
    // Unlike the end of Lead, this gives up a held record too.
    CtrlSys().recalling ? SetState(eCaptureState::none) : Restore();
    pwrUserPrompt.SetToDefault();
    LeavePromptMenu();
}

// --- Signals

// From bottom to top: so many divisions of it are `height`.
void ShowChannel(eChanId source, double height, double divisions, double middle = 0) {
    const int channel = IndexInKind(source);
    // The vernier allows scales between the fixed steps: 400 V on 7 divisions need about 57.1 V
    // each.
    Put(chanVernier[channel], eState::on);
    Put(chanScale[channel], height / divisions);
    Put(chanOffset[channel], middle);
}

void TriggerOn(eChanId source, eSlope slope, double level) {
    Put(trigMode, eTrigMode::edge);
    Put(edgeSrc, source);
    Put(edgeSlope, slope);
    Put(trigSweepMode, eTrigSweepMode::normal);
    // The level follows once the new source is resolved. Callers have scaled that channel before.
    ResolveCtrlSys();
    Put(chanTrigLevel[IndexInKind(source)], level);
}

// --- Inrush current

bool CaptureInrush() {
    // Five percent of the expected current: with 3 A the trigger lies at 0.15 A, above the rest
    // state but early in the surge.
    constexpr double threshold = 0.05;
    const eChanId voltage = pwrVoltSrc1, current = pwrCurrSrc1;
    ShowLabels({{voltage, "V"}, {current, "I"}});
    ShowOnly({voltage, current});
    ShowChannel(voltage, pwrInrushMaxVolt, 6);
    ShowChannel(current, pwrInrushExp, 3);
    Put(trigNRej, eNRejLimit::off);
    Put(trigHfRej, eBwLimit::on);
    Put(mainScale, 0.01);
    TriggerOn(current, eSlope::either, threshold * pwrInrushExp);
    // The edge on the current set above remains where this mode is not allowed. Otherwise an edge
    // of either channel will do, so the voltage needs a level as well; TriggerOn gave one to the
    // current alone. The patterns start from their default, so that no earlier choice joins in.
    if (trigMode.Allows(eTrigMode::anyEdge)) {
        Put(trigMode, eTrigMode::anyEdge);
        orData.SetToDefault();
        for (const eChanId source : {voltage, current}) SetPatternChar(orData, source, ePattern::eitherEdge);
        Put(chanTrigLevel[IndexInKind(voltage)], threshold * pwrInrushMaxVolt);
    }
    // Keeps short peaks that would fall between the samples of a slow time base.
    Put(acqMode, eAcqMode::peakDetect);
    return true;
}

bool MeasureInrush() {
    return AddMeasurements({{.type = eMeasType::peakCurrent, .source1 = pwrCurrSrc1}});
}

// The supply must be off before the capture is armed, or the surge would already be over.
constexpr tGuide inrush{.capture = CaptureInrush,
                        .measure = MeasureInrush,
                        .preparing = [] { return eMessage::switchSupplyOff; },
                        .switching = [] { return eMessage::switchSupplyOn; }};

// --- Turn on and off

bool TurnsOn() {
    return pwrTurnOnOff == ePwrTurnOnOff::on;
}

bool CaptureTurn() {
    // Refused here, the capture never begins, and the dialogue is completed by the caller.
    if (pwrVoltSrc2.IsEmpty()) return Fail(eMessage::noAcquisition);
    const eChanId input = pwrVoltSrc1, output = pwrVoltSrc2;
    const double maximum = TurnsOn() ? pwrTurnOnMaxVolt : pwrTurnOffMaxVolt;
    const double steady = TurnsOn() ? pwrTurnOnSteadyVolt : pwrTurnOffSteadyVolt;
    ShowLabels({{input, "V_IN"}, {output, "V_OUT"}});
    ShowOnly({input, output});
    ShowChannel(input, maximum, 7);
    // With a steady 12 V this gives 2 V per division around 6 V; with -12 V the size stays and the
    // middle becomes -6 V. So zero and the steady level are both in view.
    ShowChannel(output, std::abs(steady), 6, steady / 2);
    Put(chanBwLimit[IndexInKind(output)], eBwLimit::on);
    if (TurnsOn()) {
        Put(mainScale, pwrTurnOnDuration / 10);
        Put(mainDelay, 0.0);
        // What matters follows the trigger, so the reference moves to the left and leaves the
        // screen to the rise. The input triggers at a tenth of its maximum: 2 V of 20 V.
        Put(timeRef, eTimeRef::left);
        TriggerOn(input, eSlope::positive, 0.1 * maximum);
    } else {
        Put(mainScale, pwrTurnOffDuration / 10);
        // The output triggers late, at a fifth of its steady level: falling through 2.4 V for 12
        // V, rising through -2.4 V for -12 V. The input has gone before that, hence the negative
        // delay.
        Put(mainDelay, -0.2 * pwrTurnOffDuration);
        TriggerOn(output, steady >= 0 ? eSlope::negative : eSlope::positive, 0.2 * steady);
    }
    Put(acqMode, eAcqMode::highResolution);
    return true;
}

bool MeasureTurn() {
    const double steady = TurnsOn() ? pwrTurnOnSteadyVolt : pwrTurnOffSteadyVolt;
    // Switching on a positive output or switching off a negative one rises; the other two cases
    // fall. For -12 V switched off, the level is 0.1 * -12 = -1.2 V, and its first rising crossing
    // is sought.
    const bool rises = TurnsOn() == (steady >= 0);
    const auto passed = Measured({.type = eMeasType::timeAtValue,
                                  .source1 = pwrVoltSrc2,
                                  .level = (TurnsOn() ? 0.9 : 0.1) * steady,
                                  .crossing = rises ? 1 : -1});
    // Checked beforehand, so that the user learns that the output did not get there instead of
    // seeing a time without a value.
    if (!passed) return Fail(TurnsOn() ? eMessage::outputNotUp : eMessage::outputNotDown);
    return AddMeasurements({{.type = TurnsOn() ? eMeasType::turnOnTime : eMeasType::turnOffTime,
                             .source1 = pwrVoltSrc1,
                             .source2 = pwrVoltSrc2}});
}

// The two prompts are mirrored: whatever is to be switched must first be in the opposite state.
constexpr tGuide turn{.capture = CaptureTurn,
                      .measure = MeasureTurn,
                      .preparing = [] { return TurnsOn() ? eMessage::switchSupplyOff : eMessage::switchSupplyOn; },
                      .switching = [] { return TurnsOn() ? eMessage::switchSupplyOn : eMessage::switchSupplyOff; }};

// --- Transient response

bool CaptureTransient() {
    const eChanId voltage = pwrVoltSrc1, current = pwrCurrSrc1;
    // Half of this sum lies midway between both loads. For 1 A and 3 A that is 2 A, which serves
    // as the middle of the screen and as the trigger level.
    const double currents = pwrTransInitial + pwrTransNew;
    Put(displayMeasStats, eState::off);
    ShowLabels({{voltage, "V"}, {current, "I"}});
    ShowOnly({voltage, current});
    // Takes the steady voltage away, so that the small deviation can be shown large around zero.
    Put(chanCoupling[IndexInKind(voltage)], eCoupling::ac);
    // One division spans the allowed overshoot to both sides: 5 percent of 12 V is 0.6 V, so the
    // scale is 1.2 V.
    ShowChannel(voltage, 2 * pwrOvershoot / 100.0 * std::abs(pwrTransientSteadyVolt), 1);
    ShowChannel(current, currents, 6, currents / 2);
    Put(mainScale, pwrTransientDuration / 10);
    Put(mainDelay, 0.0);
    Put(timeRef, eTimeRef::left);
    // The load may rise or fall, and either way it passes the middle.
    TriggerOn(current, eSlope::either, currents / 2);
    Put(acqMode, eAcqMode::highResolution);
    return true;
}

bool MeasureTransient() {
    return AddMeasurements({{.type = eMeasType::settlingTime, .source1 = pwrVoltSrc1}});
}

// No preparing: the supply stays on, and the first prompt already starts the capture.
constexpr tGuide transient{
    .capture = CaptureTransient, .measure = MeasureTransient, .switching = [] { return eMessage::changeLoad; }};

// All three share one capture state, so Stop and IsReady are the same for each; only the guide
// differs.
const cPowerAnalyses rows({{ePwrAnls::inrush, {.stop = Stop, .prompt = [] { Lead(inrush); }, .isReady = IsReady}},
                           {ePwrAnls::turnOnOff, {.stop = Stop, .prompt = [] { Lead(turn); }, .isReady = IsReady}},
                           {ePwrAnls::transient,
                            {.stop = Stop, .prompt = [] { Lead(transient); }, .isReady = IsReady}}});

}  // namespace

}  // namespace orvista::ctrl
