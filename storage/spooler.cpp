/*
 * Runs save and print jobs one at a time, with `busy` as the claim on the spooler. Begin makes the
 * driver, waits for its data, claims the spooler and lets the driver prepare, all on the caller's
 * thread. Then the job is written: by SpoolThread after StartPrintJob, or by the caller itself in
 * RunPrintJob. Whoever ends a job must clear `busy` and announce spoolDone, also when preparing
 * fails.
 */
#include "storage/spooler.h"

#include <algorithm>
#include <atomic>
#include <mutex>

#include "controls/engine.h"
#include "runtime/action_turn.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_sync.h"
#include "runtime/os_threads.h"
#include "runtime/services.h"
#include "settings/system/system_controls.h"
#include "storage/file_error_messages.h"

namespace orvista {
namespace {

struct tPreparedJob {
    tPrintJob job;
    std::unique_ptr<cPrintDvr> driver;
    std::string settings;  // in words
};

// `busy` holds from the claim in TakeSpooler until the job has ended. The lock guards just `next`,
// the handover to the thread; the two flags are atomic because several threads use them.
struct tSpooler {
    std::atomic<bool> busy = false, aborted = false;
    std::mutex lock;
    std::unique_ptr<tPreparedJob> next;
    Os::cThread thread{"tSpooler"};
};
tSpooler& Spooler() {
    static tSpooler spooler;
    return spooler;
}

// The job's own message comes first, but not for a cancelled job. Otherwise the file error is
// reported, with writeFailed if nobody has set one.
void ReportFailure(eMessage failed = eMessage::none) {
    if (failed != eMessage::none && LastFileError() != eFileError::aborted) return hooks::showMessage({failed});
    if (LastFileError() == eFileError::none) SetLastFileError(eFileError::writeFailed);
    ReportFileError();
}

// False, with the reason, when there is nothing to write.
bool Prepare(tPreparedJob& prepared) {
    if (!prepared.driver->Prepare()) return false;
    if (!prepared.job.request.factors) return true;
    prepared.settings = hooks::describeSettings();
    // A driver that puts the settings into its own file returns true; clearing the text then keeps
    // WriteAll from adding a setup.txt.
    if (prepared.driver->TakeSettings(prepared.settings)) prepared.settings.clear();
    return true;
}

bool WriteAll(tPreparedJob& prepared) {
    cPrintIo& port = *prepared.job.port;
    if (!prepared.driver->Write(port)) return false;
    const bool hasSettings = !prepared.settings.empty();
    if (hasSettings && !(port.Open("setup", "txt") && port.Write(prepared.settings))) return false;
    // The last chance to cancel: if ContinueJob says no, Commit isn't called.
    return ContinueJob(1) && port.Commit();
}

eJobResult Write(tPreparedJob& prepared) {
    // Otherwise an error from earlier work could be reported as this job's.
    SetLastFileError(eFileError::none);
    const tJobMessages& messages = prepared.job.messages;
    hooks::startProgress({.id = messages.working, .texts = {prepared.job.name}});
    const bool isWritten = WriteAll(prepared);
    const std::string files = prepared.job.port->Files();
    hooks::endProgress(
        {.id = isWritten ? messages.done : eMessage::none, .texts = {files.empty() ? prepared.job.name : files}});
    // Replaces whatever error the broken-off writing left, so that ReportFailure speaks of the
    // cancelling.
    if (!isWritten && IsPrintAborted()) SetLastFileError(eFileError::aborted);
    return isWritten ? eJobResult::done : eJobResult::failed;
}

void SpoolThread() {
    while (Os::WaitForEvent(Os::eEvent::spoolerRequest)) {
        std::unique_ptr<tPreparedJob> job;
        {
            const std::scoped_lock lock(Spooler().lock);
            // Only the handover needs the lock; the job is written after it is released.
            job = std::move(Spooler().next);
        }
        if (!job) continue;
        if (Write(*job) == eJobResult::failed) ReportFailure(job->job.messages.failed);
        // The order matters: `ended` is saved from the job, the job with its port and driver is
        // destroyed, and then the spooler is given free. `ended` comes after that because it may
        // start the next job.
        const std::function<void()> ended = std::move(job->job.ended);
        job.reset();
        Spooler().busy = false;
        if (ended) ended();
        hooks::postControl(ctrl::spoolDone, {});
    }
}

// Until others' file is written. False: it is in vain, or nobody else can act meanwhile.
bool AwaitSpooler() {
    const Os::cLetOthersAct others;
    if (!others) return false;
    while (Spooler().busy && !others.IsInVain()) Os::Sleep(std::chrono::milliseconds(5));
    return !others.IsInVain();
}

// With what is to be saved at hand: while one waits for that, others have the spooler.
eJobResult TakeSpooler(tPreparedJob& prepared) {
    const bool mayWait = prepared.job.request.mayWait;
    for (;;) {
        // Each round begins anew: after waiting for another job, the driver has to await its data
        // again. `done` means here that the spooler is claimed, not that anything is written.
        SetLastFileError(eFileError::none);
        if (mayWait && !prepared.driver->Await()) return eJobResult::failed;
        // Sets the flag and gets its old value in one step, so two callers can't both find it
        // free.
        if (!Spooler().busy.exchange(true)) return eJobResult::done;
        if (!mayWait || !AwaitSpooler()) return eJobResult::busy;
    }
}

// Null: the spooler is busy, or there was nothing to write.
std::unique_ptr<tPreparedJob> Begin(tPrintJob job, eJobResult& result) {
    auto prepared = std::make_unique<tPreparedJob>();
    prepared->job = std::move(job);
    const tPrintRequest& request = prepared->job.request;
    if (request.createWriter) prepared->driver = request.createWriter(request);
    // Stands as the reason when there is no driver; TakeSpooler clears it otherwise.
    SetLastFileError(eFileError::illegalOperation);
    result = prepared->driver ? TakeSpooler(*prepared) : eJobResult::failed;
    if (result == eJobResult::failed) ReportFailure();
    if (result != eJobResult::done) return nullptr;
    // Not before the claim, or it would undo the cancelling of the job that still runs.
    Spooler().aborted = false;
    if (Prepare(*prepared)) return prepared;
    result = eJobResult::failed;
    ReportFailure();
    // No Write follows to end this job, so the claim is given back here.
    Spooler().busy = false;
    hooks::postControl(ctrl::spoolDone, {});
    return nullptr;
}

const cServiceEntry service({
    .place = eService::spooler,
    .name = "tSpooler",
    .start = [](std::string&) { return Spooler().busy = false, Spooler().thread.Start(SpoolThread); },
    .stop = [] { Spooler().thread.Stop(); },
});

}  // namespace

eJobResult StartPrintJob(tPrintJob job) {
    eJobResult result;
    // Read now, since the job is moved away in the next step.
    const bool isLong = job.request.isLong;
    std::unique_ptr<tPreparedJob> prepared = Begin(std::move(job), result);
    if (!prepared) return result;
    {
        const std::scoped_lock lock(Spooler().lock);
        // `next` is empty at this point: the claim was free, so the thread had already taken the
        // job before.
        Spooler().next = std::move(prepared);
    }
    Os::SignalEvent(Os::eEvent::spoolerRequest);
    if (isLong) hooks::showCancelMenu(true);  // until spoolDone
    return result;
}

eJobResult RunPrintJob(tPrintJob job) {
    eJobResult result;
    // Makes Begin wait for the data and for a running job. It can still return busy, when nobody
    // else can act meanwhile.
    job.request.mayWait = true;
    const std::unique_ptr<tPreparedJob> prepared = Begin(std::move(job), result);
    if (!prepared) return result;
    ctrl::ResolveChanges(false);  // the instrument goes on
    {
        // Others may act while the file is written; the scope ends that before the result is
        // reported.
        const Os::cLetOthersAct others;
        result = Write(*prepared);
        Spooler().busy = false;
    }
    if (result == eJobResult::failed) ReportFailure(prepared->job.messages.failed);
    ctrl::spoolDone.Set();
    return result;
}

bool IsSpoolerBusy() {
    return Spooler().busy;
}

void AbortPrintJob() {
    Spooler().aborted = true;
}

bool IsPrintAborted() {
    return Spooler().aborted;
}

// Takes the share done and returns whether to go on. 0.374 shows as 37, and 1.2 is held at 100.
bool ContinueJob(double done) {
    hooks::setProgress(static_cast<int>(100 * std::clamp(done, 0.0, 1.0)));
    return !IsPrintAborted() && !Os::StopRequested();
}

}  // namespace orvista
