/*
 * Runs a chain of instrument steps as one exclusive action and tidies up after it. RunSequence
 * waits for its turn and calls the steps; these take acquisitions with Capture, read them with
 * Measured and give up through Fail. The flag isAborted ties them together: it ends Capture's
 * wait, silences Fail and makes the sequence's result false.
 */
#include "applications/power/step_sequence.h"

#include <atomic>

#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "runtime/abort_service.h"
#include "runtime/action_turn.h"
#include "runtime/debug_output.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

using namespace std::chrono_literals;

std::atomic<bool> isAborted = false;
bool isRunning = false;
bool isReplaced = false;  // by a recalled setup, which stays as it is

// Each has the instrument to itself, but for what others do while it waits.
bool AwaitTurn() {
    // The permission for others lives for one pass only, so isRunning, a plain bool, is read again
    // after it has ended.
    while (isRunning) {
        const Os::cLetOthersAct others;
        if (!others || others.IsInVain()) return false;
        Os::Sleep(20ms);
    }
    return true;
}

}  // namespace

bool RunSequence(bool (*steps)(), Happening done) {
    if (!AwaitTurn()) return false;
    const cLockFrontPanel lock(true, eLockAction::runStopAborts);
    isRunning = true;
    isReplaced = false;
    // An inner scope, so that cAbortable ends before the tidying up. Steps that succeeded still
    // count as failed when the abort came late.
    const bool hasSucceeded = [steps] {
        const cAbortable abortable(isAborted);
        return steps() && !isAborted;
    }();
    isRunning = false;
    HaltSigPath();
    if (!isReplaced) {
        if (!hasSucceeded) clearMeas.Set(quiet);
        runMode.Set(eRunMode::running);
    }
    ResolveCtrlSys();
    isAborted = false;
    if (hasSucceeded) hooks::remoteEvent(done);
    return hasSucceeded;
}

void ReplaceSequence() {
    // Assigned from the right: with no sequence running both flags become false, so a recall
    // doesn't abort the next one.
    isReplaced = isAborted = isRunning;
}

bool Fail(eMessage reason, int line, const char* function) {
    DebugPrintfMasked(debugMeasurementLog, "Power App Error, Line:%d, Function:%s\n", line, function);
    if (!isAborted) hooks::showMessage({.id = reason, .type = MessageType::panelStays});
    return false;
}

bool Capture() {
    HaltSigPath();
    ResolveAndApply();
    const int averages = acqMode == eAcqMode::averaging ? avgCount.Get() : 1;
    // 16 averages of a 10 ms range count for 16 * (0.05 + 0.02) = 1.12 s, so the limit is 6.12 s.
    const std::chrono::duration<double> acquisitions(averages * (0.05 + 2 * mainRange));  // of a busy computer
    const auto limit = 5s + std::chrono::duration_cast<std::chrono::nanoseconds>(acquisitions);
    const eRunMode before = runMode;  // the next steps find it again
    const bool isThere = AcquireOnce(limit, [] { return !isAborted.load(); });
    if (isThere) runMode.Set(before);
    ResolveCtrlSys();
    return (isThere && !isAborted) || Fail(eMessage::noAcquisition);
}

std::optional<double> Measured(const tMeasDefinition& definition) {
    tMeasResult result;
    result.definition = &definition;
    if (Analyzer().DoMeasurement(result) != eMeasStatus::ok) return {};
    return result.value;
}

}  // namespace orvista::ctrl
