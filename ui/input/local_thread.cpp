#include "ui/input/local_thread.h"

#include <atomic>

#include "controls/engine.h"
#include "hardware/acquisition/acquisition_routines.h"
#include "hardware/panel/keyboard_link.h"
#include "hardware/panel/panel_keys.h"
#include "hardware/records/signal_path.h"
#include "runtime/action_turn.h"
#include "runtime/build_variant.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/file_system.h"
#include "runtime/hooks/event_handlers.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "runtime/run_settings.h"
#include "runtime/scope_manager.h"
#include "runtime/services.h"
#include "runtime/work_queue.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/system/system_controls.h"
#include "settings/wavegen/generator_routines.h"
#include "ui/input/dispatcher.h"
#include "ui/input/input_locks.h"
#include "ui/input/key_scan.h"
#include "ui/input/panel_lamps.h"
#include "ui/input/press_handlers.h"
#include "ui/input/startup_problems.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using Os::eEvent;

constexpr std::string_view factoryDefaultMarker = "\\Secure\\orvista\\factoryDefault.txt";

Os::cThread tLocal("tLocal");
std::optional<cWorkQueue> actions;  // of the panel's keys, as far as they wait
std::optional<cWorkQueue> savings;  // a slow disk keeps nobody from the keys
std::int64_t quietSince = 0;

// --- Start

// Whoever left the marker, or holds a key while the instrument starts, wants it as it left the factory.
bool IsFactoryDefaultWanted() {
    const bool marked = FileExists(factoryDefaultMarker);
    if (marked) DeletePath(factoryDefaultMarker);
    return marked || IsAnyKeyDown();
}

void StartUp() {
    FinishKeyboardStart();
    ctrl::cCtrlEngineOperator::Get().PowerOn(
        {.useDefaults = IsFactoryDefaultWanted(), .quickSave = RunSettings().quickSave});
    ctrl::ResolveChanges(false);
    ReportStartupProblems();
    UpdateLamps();
    EnableKeyScan(true);
    PopFpInDeviceLock();
    quietSince = GetTimeMs();
    Os::SignalEvent(eEvent::userInterfaceUp);
    ScopeMgr().SetUserInterfaceReady();
    DebugPrintf("-----> Orvista is running <-----\n");
}

// --- Messages

// Serves what waits; true when the user changed the setup. Somebody who never stops turning a knob doesn't keep remote
// control out: it has its turn after `longestPass`.
bool ServeMessages(std::optional<FpInputMsg> message) {
    const cDeadline longestPass(50ms);
    bool changed = false;
    for (; message; message = longestPass.Expired() ? std::nullopt : QLocalMsg().Receive(0s)) {
        changed |= DispatchFpMsg(*message);
    }
    return changed;
}

void SaveWhatChanged() {
    static bool isTold = false;
    // Who acts on the instrument now may go on changing it: then later.
    const Os::cSemaphoreGuard action(Os::ActionSem(), 0s);
    if (!action) return;
    const Os::cActionTurn turn;
    const bool isArbSaved = ctrl::SaveArbIfChanged();
    const bool fails = ctrl::cCtrlEngineOperator::Get().SaveIfDirty() == ctrl::eSetupResult::notWritten || !isArbSaved;
    if (fails && !isTold) hooks::showMessage({eMessage::storageFails});
    isTold = fails;
}

// A changed setup is written once the user has left it alone for a while, so never while they turn a knob.
void HandleLocalMsgQ() {
    bool changed = false;
    if (std::optional<FpInputMsg> first = QLocalMsg().Receive(100ms)) {
        const Os::cSemaphoreGuard action(Os::ActionSem());
        if (!action) return;
        const Os::cActionTurn turn;
        changed = ServeMessages(std::move(first));
    }
    if (QLocalMsg().Count() > 0) Os::Sleep(1ms);
    if (!changed) {
        if (GetTimeMs() - quietSince < BuildVariant().quietMsBeforeSave) return;
        if (!savings->InProgress()) savings->Add(SaveWhatChanged);
    }
    quietSince = GetTimeMs();
}

// --- Events

constexpr Os::cEventSet actingEvents{eEvent::counterStrobe,       eEvent::redraw,          eEvent::spoolerDone,
                                     eEvent::clockTick,           eEvent::lanChanged,      eEvent::networkPrinterReady,
                                     eEvent::measurements,        eEvent::markers,         eEvent::math,
                                     eEvent::segmentAnalysisDone, eEvent::allMeasurements, eEvent::voltmeter};

eEventOutcome Press(ctrl::cMntCtrl& control, eEventOutcome outcome) {
    control.Set(ctrl::quiet);
    return outcome;
}
const cEventHandler redrawAsked(eEvent::redraw, [] { return eEventOutcome::redraw; });
const cEventHandler spoolerDone(eEvent::spoolerDone, [] { return Press(ctrl::spoolDone, eEventOutcome::apply); });
const cEventHandler clockTick(eEvent::clockTick, [] { return Press(ctrl::updateClock, eEventOutcome::resolve); });
const cEventHandler printerReady(eEvent::networkPrinterReady,
                                 [] { return Press(ctrl::networkPrintConfigComp, eEventOutcome::resolve); });
const cEventHandler voltmeterRead(eEvent::voltmeter, [] { return Press(ctrl::dvmPublish, eEventOutcome::resolve); });
const cEventHandler segmentsAnalyzed(eEvent::segmentAnalysisDone, [] {
    if (!IsSegmentAnalysisPending())
        ctrl::analyzeSegmentsState.Set(eState::off, ctrl::quiet);  // else of the one before
    return eEventOutcome::resolve;
});

// Published results don't restart the acquisition that they come from, unless a routine had to halt it.
void SettlePublished() {
    const bool ran = !IsSigPathParked();
    ctrl::ResolveCtrlSys();
    if (ran && IsSigPathParked()) return ApplyResolvedSettings();
    hooks::resolveViews();
}

void Settle(eEventOutcome outcome) {
    if (outcome == eEventOutcome::apply) return ctrl::ResolveChanges(false);
    if (outcome == eEventOutcome::resolve) return SettlePublished();
    if (outcome == eEventOutcome::redraw) hooks::resolveViews();
}

void HandleLocalEvents() {
    const Os::cEventSet events = Os::WaitForAnyEvent(actingEvents, 0s);
    if (!events.Any()) return;
    const Os::cSemaphoreGuard action(Os::ActionSem());
    if (!action) return;
    const Os::cActionTurn turn;
    Settle(RunEventHandlers(events));
}

void LocalThread() {
    if (!Os::WaitForEvent(eEvent::localThreadStart)) return;
    StartUp();
    Os::ActionSem().Release();
    while (!Os::StopRequested()) {
        HandleLocalMsgQ();
        HandleLocalEvents();
        UpdateLamps();
    }
}

// The panel goes on while an action that its user has asked for waits.
void ActBeside(std::function<void()> action) {
    if (!tLocal.IsCurrent()) return action();
    actions->Add([action = std::move(action)] {
        const Os::cSemaphoreGuard lock(Os::ActionSem());
        if (!lock) return;
        const Os::cActionTurn turn;
        action();
    });
}

void ServeDialog() {
    if (!tLocal.IsCurrent()) return;
    const auto isWanted = [](const FpInputMsg& message) {
        return IsPanelToken(message.token) || message.type == eFpMsg::callAlone;
    };
    while (const std::optional<FpInputMsg> message = QLocalMsg().Take(isWanted)) DispatchFpMsg(*message);
}

// --- Service

void ConnectHooks() {
    hooks::serveDialog = ServeDialog;
    hooks::actAfterChanges = ActBeside;
    hooks::lockPanel = LockFrontPanel;
    hooks::unlockPanel = PopFpInDeviceLock;
    hooks::postKey = [](eToken token) { PostFpKeyMsg(token); };
    hooks::postKnob = [](eToken token, eTurn turn) { PostFpMsg(token, eFpMsg::knobTurn, turn); };
    hooks::postControl = [](ctrl::cCtrl& control, std::optional<double> value) {
        PostCtrlMsg(control, value ? tCtrlValue(*value) : tCtrlValue());
    };
    hooks::postCall = [](std::function<void()> call, tCallOptions options) {
        PostLocalCall(std::move(call), {.urgent = options.urgent, .resolve = options.resolve});
    };
}

// Nobody acts on the instrument, from no side, until the settings are up.
bool StartLocal(std::string& error) {
    (void)Os::ActionSem().Wait(0s);  // free when an instrument ran in this process before
    QLocalMsg().Clear();
    ResetFpInput();
    ResetMenuStates();
    InitKeyScan();
    LockFrontPanel(false, eLockAction::swallow);
    actions.emplace("tActions");
    savings.emplace("tSavings");
    if (actions->Start() && savings->Start() && tLocal.Start(LocalThread)) return true;
    error = "The user interface can't start.";
    return false;
}

// Before there are threads that post.
const cServiceEntry inputLink({
    .place = eService::settings,
    .name = "panel input",
    .start = [](std::string&) { return ConnectHooks(), true; },
});

void StopLocal() {
    StopKeyScan();
    tLocal.Stop();
    actions.reset();
    savings.reset();
}

const cServiceEntry service(
    {.place = eService::userInterface, .name = "tLocal", .start = StartLocal, .stop = StopLocal});

}  // namespace

bool IsLocalThread() {
    return tLocal.IsCurrent();
}

bool ProcessLocalMsgs(bool wait) {
    std::optional<FpInputMsg> message;
    if (wait) {
        Os::ActionSem().Release();
        message = QLocalMsg().Receive();
        if (!Os::ActionSem().Wait()) return false;
    } else {
        message = QLocalMsg().Receive(0s);
    }
    ServeMessages(std::move(message));
    return !Os::StopRequested();
}

}  // namespace orvista
