/*
 * Runs the start and the end of the instrument. StartUp prepares folders, the error log, the
 * secure store and the clock before the services start, then waits for the user interface;
 * ShutDown stops the services first, then timers and process waiters, and finishes writing files
 * last.
 */
#include "runtime/scope_manager.h"

#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"
#include "runtime/external_process.h"
#include "runtime/file_system.h"
#include "runtime/folder_tree.h"
#include "runtime/os_sync.h"
#include "runtime/os_threads.h"
#include "runtime/run_settings.h"
#include "runtime/secure_store.h"
#include "runtime/timer.h"
#include "runtime/version_info.h"

namespace orvista {

namespace {

using namespace std::chrono_literals;
constexpr auto longestSetupRecall = 30s;

// An empty battery leaves the clock in a year before the instrument was built.
void CheckClock() {
    std::tm now = ReadClock(), built = GetBuildDate();
    // A clock that is equal to or later than the build date is left alone.
    if (std::mktime(&now) >= std::mktime(&built)) return;
    SetClock(built);
    NoteStartupProblem(eStartupProblem::clockDefaulted);
}

}  // namespace

cScopeMgr::cScopeMgr() : mServices(RegisteredServices()) {}

bool cScopeMgr::StartUp(std::string& error) {
    DebugPrintf("Performing Startup\n");
    // Comes first, as the later steps work with files in these folders.
    if (!CreateStartupFolders()) {
        error = "The instrument's files can't be written below " + RunSettings().root + ".";
        return false;
    }
    if (LoadPreviousErrorLog(HostPath("\\Corvane Flash\\config\\errorLog.txt"))) {
        NoteStartupProblem(eStartupProblem::softwareFault);
        DebugPrintf("The run before ended with faults:\n%s", GetPreviousErrorLog().c_str());
    }
    OpenSecureStore();
    DebugPrintf("%s\n", GetSoftwareVersionText(true).c_str());
    CheckClock();

    if (!mServices.Start(error)) return false;
    Os::SignalEvent(Os::eEvent::localThreadStart);
    WaitForUserInterface();
    mStartupDone = true;
    DebugPrintf("Startup sequence is complete.\n");
    return true;
}

// Ends without an error after 30 s or on a request to shut down, so StartUp then goes on even if
// the user interface isn't ready. Without that service there is no wait.
void cScopeMgr::WaitForUserInterface() const {
    if (!mServices.IsRunning(eService::userInterface)) return;
    const cDeadline deadline(longestSetupRecall);
    while (!mUserInterfaceReady && !deadline.Expired() && !IsShutDownRequested()) Os::Sleep(5ms);
}

void cScopeMgr::ShutDown() {
    DebugPrintf("Performing Shutdown\n");
    // From here on IsStartupDone is false again, before any service stops.
    mStartupDone = false;
    HurryWriting();
    mServices.Stop();
    Os::EndTimers();
    StopProcessWaiters();
    FinishWriting();
}

cScopeMgr& ScopeMgr() {
    static cScopeMgr manager;
    return manager;
}

}  // namespace orvista
