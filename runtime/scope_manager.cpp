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
    std::tm now = readClock(), built = getBuildDate();
    if (std::mktime(&now) >= std::mktime(&built)) return;
    setClock(built);
    noteStartupProblem(eStartupProblem::clockDefaulted);
}

}  // namespace

cScopeMgr::cScopeMgr() : mServices(RegisteredServices()) {}

bool cScopeMgr::StartUp(std::string& error) {
    debugPrintf("Performing Startup\n");
    if (!createStartupFolders()) {
        error = "The instrument's files can't be written below " + RunSettings().root + ".";
        return false;
    }
    if (loadPreviousErrorLog(hostPath("\\Corvane Flash\\config\\errorLog.txt"))) {
        noteStartupProblem(eStartupProblem::softwareFault);
        debugPrintf("The run before ended with faults:\n%s", getPreviousErrorLog().c_str());
    }
    openSecureStore();
    debugPrintf("%s\n", getSoftwareVersionText(true).c_str());
    CheckClock();

    if (!mServices.Start(error)) return false;
    Os::SignalEvent(Os::eEvent::localThreadStart);
    WaitForUserInterface();
    mStartupDone = true;
    debugPrintf("Startup sequence is complete.\n");
    return true;
}

void cScopeMgr::WaitForUserInterface() const {
    if (!mServices.IsRunning(eService::userInterface)) return;
    const cDeadline deadline(longestSetupRecall);
    while (!mUserInterfaceReady && !deadline.Expired() && !IsShutDownRequested()) Os::Sleep(5ms);
}

void cScopeMgr::ShutDown() {
    debugPrintf("Performing Shutdown\n");
    mStartupDone = false;
    hurryWriting();
    mServices.Stop();
    Os::EndTimers();
    StopProcessWaiters();
    finishWriting();
}

cScopeMgr& ScopeMgr() {
    static cScopeMgr manager;
    return manager;
}

}  // namespace orvista
