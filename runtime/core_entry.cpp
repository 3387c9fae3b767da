#include "runtime/core_entry.h"

#include <fcntl.h>
#include <malloc.h>
#include <signal.h>
#include <sys/file.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <thread>
#include <vector>

#include "board/bus.h"
#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"
#include "runtime/os_monitor.h"
#include "runtime/platform_profile.h"
#include "runtime/ports.h"
#include "runtime/run_settings.h"
#include "runtime/scope_manager.h"

namespace orvista {

namespace {

std::atomic<bool> restartRequested = false;
std::atomic<bool> endedByOthers = false;

bool IsRestarting() {
    return restartRequested && !endedByOthers;
}

sigset_t StopSignals() {
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaddset(&signals, signal);
    return signals;
}

// Blocked in every thread that starts from here on, so that the main thread alone takes them, when it waits.
class cStopSignals {
public:
    cStopSignals() : mSignals(StopSignals()) {
        signal(SIGPIPE, SIG_IGN);  // a client that hangs up is an error of its socket
        pthread_sigmask(SIG_BLOCK, &mSignals, &mBefore);
    }
    // From here on a signal ends the program at once if it is about to start anew, and else comes too late.
    ~cStopSignals() {
        for (const int each : {SIGINT, SIGTERM, SIGHUP}) signal(each, IsRestarting() ? SIG_DFL : SIG_IGN);
        pthread_sigmask(SIG_SETMASK, &mBefore, nullptr);
    }
    void Wait() {
        siginfo_t first{};
        while (sigwaitinfo(&mSignals, &first) < 0) {
        }
        NoteSender(first);
        mSince = Now();
        struct sigaction again {};
        again.sa_sigaction = TakeAnother;
        again.sa_flags = SA_RESTART | SA_SIGINFO;
        for (const int each : {SIGINT, SIGTERM, SIGHUP}) sigaction(each, &again, nullptr);
        pthread_sigmask(SIG_UNBLOCK, &mSignals, nullptr);
    }

private:
    static std::time_t Now() {
        timespec now{};
        clock_gettime(CLOCK_MONOTONIC, &now);
        return now.tv_sec;
    }
    // Who ends the instrument while it restarts doesn't want it back.
    static void NoteSender(const siginfo_t& signal) {
        if (signal.si_pid != getpid()) endedByOthers = true;
    }
    // Terminals and supervisors often send a signal twice; only a later one means that the end takes too long.
    static void TakeAnother(int number, siginfo_t* signalled, void*) {
        NoteSender(*signalled);
        if (Now() - mSince < 3) return;
        signal(number, SIG_DFL);
        raise(number);
    }

    static inline std::time_t mSince = 0;
    sigset_t mSignals, mBefore;
};

// People who end the instrument don't wait for what never answers: when its time is over, it goes as it is.
class cLongestEnd {
public:
    cLongestEnd() : mThread([this] { Watch(); }) {}
    ~cLongestEnd() {
        mState.Alter([this] { mHasEnded = true; });
        mThread.join();
    }
    static inline const char* const* command = nullptr;  // with which the program was started

private:
    void Watch() {
#if defined __SANITIZE_THREAD__ || defined __SANITIZE_ADDRESS__
        constexpr std::chrono::seconds longest(20);
#else
        constexpr std::chrono::milliseconds longest(2700);
#endif
        pthread_setname_np(pthread_self(), "longestEnd");
        if (mState.Wait([this] { return mHasEnded; }, longest)) return;
        std::fprintf(stderr, "Something doesn't end. What was changed last may not be saved.\n");
        if (!IsRestarting()) _exit(exitDone);
        close_range(STDERR_FILENO + 1, ~0u, CLOSE_RANGE_CLOEXEC);
        execv("/proc/self/exe", const_cast<char* const*>(command));
        _exit(exitFailed);
    }

    Os::cMonitor mState;
    bool mHasEnded = false;
    std::thread mThread;  // last: it uses the others
};

// Keeps a second instrument off the same files.
class cRootLock {
public:
    bool Take(const std::string& root, std::string& error) {
        std::error_code failure;
        std::filesystem::create_directories(root, failure);
        mFolder = open(root.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        if (mFolder < 0 || access(root.c_str(), R_OK | W_OK | X_OK) != 0) {
            error = "The folder " + root + " can't be created or written. Choose another with --root.";
            return false;
        }
        if (faccessat(mFolder, ".", W_OK, 0) != 0) {
            error = "The instrument's files can't be written below " + root + ".";
            return false;
        }
        if (flock(mFolder, LOCK_EX | LOCK_NB) == 0) return true;
        error = "Another instrument runs in " + root + ". Start this one with a --root and a --port-offset of its own.";
        return false;
    }
    ~cRootLock() {
        if (mFolder >= 0) close(mFolder);
    }

private:
    int mFolder = -1;
};

// Clients of another instrument must not meet this one by half.
bool OpenPorts(std::string& error) {
    if (const int port = FindPortInUse()) {
        error = "Port " + std::to_string(port) + " is in use. Choose others with --port-offset.";
        return false;
    }
    InitDebugOutput(RunSettings().listenAddress, static_cast<std::uint16_t>(PortOfThisRun(debugServerPort)));
    return true;
}

class cBoardPower {
public:
    bool SwitchOn(std::string& error) {
        mOn = board::PowerOn(RunSettings().root, error);
        if (!mOn) return false;
        IdentifyPlatform(DecodeBoardId(ReadBoardVoltages()));
        if (BoardId().platform != ePlatform::unknown) return true;
        error = "The board doesn't tell which instrument it is: " + BoardId().texts[5];
        return false;
    }
    ~cBoardPower() {
        if (mOn) board::PowerOff();
    }

private:
    bool mOn = false;
};

void PrintReady(const cStopWatch& sinceStart) {
    const std::string addresses = ScopeMgr().Addresses();
    std::printf("Orvista is ready%s%s\n", addresses.empty() ? "." : ": ", addresses.c_str());
    std::fflush(stdout);
    DebugPrintf("Start Up Sequence: %.3f s\n", sinceStart.GetElapsedSeconds());
}

bool RunInstrument(cStopSignals& signals, std::string& error) {
    cStopWatch sinceStart;
    sinceStart.StartFromZero();
    cRootLock root;
    cBoardPower power;
    if (!root.Take(RunSettings().root, error) || !OpenPorts(error) || !power.SwitchOn(error)) return false;
    if (!ScopeMgr().StartUp(error)) return false;
    PrintReady(sinceStart);
    signals.Wait();
    const cLongestEnd end;
    ScopeMgr().ShutDown();
    return true;
}

std::vector<std::string> OtherThreads() {
    std::vector<std::string> names;
    std::error_code unknown;  // with too few files to open, for instance
    for (const auto& task : std::filesystem::directory_iterator("/proc/self/task", unknown)) {
        if (task.path().filename() == std::to_string(gettid())) continue;
        std::string name;
        std::getline(std::ifstream(task.path() / "comm"), name);
        names.push_back(name);
    }
    return names;
}

// Everything has ended by now but this thread. What hasn't is a fault, and has a name. The system may take a moment to
// clear away a thread after somebody has waited for its end.
void ReportThreadsLeft() {
#ifdef __SANITIZE_THREAD__
    return;  // the sanitizer has a thread of its own
#endif
    std::vector<std::string> left = OtherThreads();
    for (int i = 0; i < 50 && !left.empty(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        left = OtherThreads();
    }
    for (const std::string& name : left) std::fprintf(stderr, "The thread %s still runs.\n", name.c_str());
}

// Records of some megabytes come and go all the time. Given back to the system each time, their memory would cost more
// than their samples. Each thread's own pool would keep some of them, too, as often as there are threads.
void KeepMemory() {
    mallopt(M_ARENA_MAX, 2);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 32 << 20);
}

int Launch() {
    KeepMemory();
    cStopSignals signals;
    InstallFaultHandler();
    std::string error;
    const bool done = RunInstrument(signals, error);
    CloseDebugOutput();
    ReportThreadsLeft();
    if (!done) std::fprintf(stderr, "%s\n", error.c_str());
    return !done ? exitFailed : IsRestarting() ? exitRestart : exitDone;
}

}  // namespace

void RequestShutDown() {
    kill(getpid(), SIGTERM);
}

void RequestRestart() {
    restartRequested = true;
    RequestShutDown();
}

bool IsShutDownRequested() {
    sigset_t pending;
    sigpending(&pending);
    return sigismember(&pending, SIGINT) || sigismember(&pending, SIGTERM) || sigismember(&pending, SIGHUP);
}

}  // namespace orvista

int LaunchOrvista(int count, const char* const* arguments) {
    using namespace orvista;
    tRunSettings settings;
    std::string message;
    cLongestEnd::command = arguments - 1;
    switch (ParseCommandLine({arguments, static_cast<std::size_t>(count)}, settings, message)) {
        case eCommandLine::help:
            std::fputs(message.c_str(), stdout);
            return exitDone;
        case eCommandLine::refused:
            std::fprintf(stderr, "%s\n", message.c_str());
            return exitWrongOption;
        case eCommandLine::run:
            break;
    }
    SetRunSettings(settings);
    if (settings.trace || settings.traceSettings) SetDebugOutputs(debugToConsole | debugToServer);
    if (settings.traceSettings) SwitchDebugCategory(debugSettings, true);
    return Launch();
}
