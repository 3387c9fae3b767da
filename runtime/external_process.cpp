/*
 * Starts programs by fork and exec and collects their ends with waitpid. Spawn serves three ways:
 * RunAndWait polls on the caller's thread, RunExternalProcess leaves the polling to a thread in
 * Waiters, and cCompanionProgram keeps the process number and asks when it is called. Each program
 * leads a process group of its own number, which End signals as a whole. Once a process is
 * collected its number may be used again, so nothing may signal it after that.
 */
#include "runtime/external_process.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <list>
#include <mutex>
#include <thread>

#include "runtime/action_turn.h"
#include "runtime/clocks.h"
#include "runtime/os_threads.h"

namespace orvista {

using namespace std::chrono_literals;

namespace {

// Whether a program's end waits for its own time, or comes with that of the thread that starts it.
enum class eLife { own, ours };

// Between fork and exec only calls that a signal's handler may make, too: other threads may hold any lock.
[[noreturn]] void Become(char* const* argv, eLife life, bool isSilent, pid_t parent, int report) {
    // Who has died before this call is seen by the next line.
    if (life == eLife::ours && (prctl(PR_SET_PDEATHSIG, SIGTERM) != 0 || getppid() != parent)) _exit(1);
    setpgid(0, 0);
    // Ignored signals and the signal mask would pass through exec to the new program; handlers of
    // ours would not.
    for (int signal = 1; signal < NSIG; ++signal) ::signal(signal, SIG_DFL);
    sigset_t none;
    sigemptyset(&none);
    sigprocmask(SIG_SETMASK, &none, nullptr);
    const int nothing = open("/dev/null", O_RDWR | O_CLOEXEC);
    dup2(nothing, STDIN_FILENO);
    if (isSilent) dup2(nothing, STDOUT_FILENO);
    // Marks the files instead of closing them: report has to stay open until execvp has succeeded
    // or failed.
    close_range(STDERR_FILENO + 1, ~0u, CLOSE_RANGE_CLOEXEC);
    execvp(argv[0], argv);
    const char failed = 1;
    (void)!write(report, &failed, sizeof failed);
    _exit(127);
}

// A process group of its own, so that what it starts can be ended with it; none of our files, sockets or signal masks.
std::optional<pid_t> Spawn(const std::string& program, const std::vector<std::string>& arguments, eLife life,
                           bool isSilent = false) {
    // Built before the fork, because the child may not use the heap.
    std::vector<char*> argv{const_cast<char*>(program.c_str())};
    for (const std::string& argument : arguments) argv.push_back(const_cast<char*>(argument.c_str()));
    argv.push_back(nullptr);

    int report[2];  // closed by a program that starts
    if (pipe2(report, O_CLOEXEC) != 0) return std::nullopt;
    const pid_t parent = getpid(), process = fork();
    if (process == 0) Become(argv.data(), life, isSilent, parent, report[1]);
    // Otherwise our own copy would keep the pipe open and the read below would never see its end.
    // It gets 0 bytes when exec has closed the child's end, 1 byte when exec failed.
    close(report[1]);
    char failed = 0;
    const bool isStarted = process > 0 && read(report[0], &failed, sizeof failed) == 0;
    close(report[0]);
    if (process > 0 && !isStarted) waitpid(process, nullptr, 0);
    return isStarted ? std::optional(process) : std::nullopt;
}

enum class eEnd { ended, timeOver, lost };

eEnd WaitForEnd(pid_t process, std::chrono::nanoseconds limit, int& exitCode, bool (*isWanted)() = nullptr) {
    const cDeadline deadline(limit == Os::forever ? 0ns : limit);
    // Sleeps 1, 2, 4, 8, 16, 32 and then 50 ms: a short program is noticed soon, a long one costs
    // little.
    for (auto pause = 1ms;; pause = std::min(pause * 2, 50ms)) {
        int status = 0;
        const pid_t ended = waitpid(process, &status, WNOHANG);
        if (ended < 0) return eEnd::lost;
        // While the process runs, status stays 0 and so does the code. Death by SIGKILL, 9, gives
        // 137; a plain exit with 3 gives 3.
        exitCode = WIFSIGNALED(status) ? 128 + WTERMSIG(status) : WEXITSTATUS(status);
        if (ended == process) return eEnd::ended;
        if (limit != Os::forever && deadline.Expired()) return eEnd::timeOver;
        if (!Os::Sleep(pause) || (isWanted && !isWanted())) return eEnd::timeOver;
    }
}

void End(pid_t process) {
    for (const int signal : {SIGTERM, SIGKILL}) {  // not even that ends one at once that waits for a dead disk
        kill(-process, signal);
        for (const cDeadline patience(1s); !patience.Expired(); std::this_thread::sleep_for(5ms))
            if (waitpid(process, nullptr, WNOHANG) != 0) return;
    }
}

struct tWaiters {
    std::mutex lock;
    std::list<Os::cThread> threads;
};

tWaiters& Waiters() {
    static tWaiters waiters;
    return waiters;
}

}  // namespace

std::optional<int> RunAndWait(const std::string& program, const std::vector<std::string>& arguments,
                              std::chrono::nanoseconds limit, bool (*isWanted)()) {
    const Os::cLetOthersAct others;
    Os::BeginWait("a program");
    const std::optional<pid_t> process = Spawn(program, arguments, eLife::own, true);
    int exitCode = 0;
    if (!process) return std::nullopt;
    const eEnd end = WaitForEnd(*process, limit, exitCode, isWanted);
    if (end == eEnd::timeOver) End(*process);
    return end == eEnd::ended ? std::optional(exitCode) : std::nullopt;
}

bool RunExternalProcess(const std::string& program, const std::vector<std::string>& arguments,
                        std::function<void(int)> onEnd) {
    const std::scoped_lock lock(Waiters().lock);
    std::erase_if(Waiters().threads, [](const Os::cThread& thread) { return !thread.IsRunning(); });
    const std::optional<pid_t> process = Spawn(program, arguments, eLife::own);
    if (!process) return false;
    return Waiters().threads.emplace_back("RunExternalProcess").Start([process = *process, onEnd = std::move(onEnd)] {
        int exitCode = 0;
        // With no limit set, the wait is broken off when Os::Sleep returns false; then no callback
        // comes and the program runs on.
        if (WaitForEnd(process, Os::forever, exitCode) == eEnd::ended && onEnd) onEnd(exitCode);
    });
}

bool cCompanionProgram::Start(const std::string& program, const std::vector<std::string>& arguments) {
    End();
    mProcess = Spawn(program, arguments, eLife::ours).value_or(0);
    return mProcess != 0;
}

bool cCompanionProgram::IsRunning() {
    // A result other than 0 means collected or not to be found; either way the number is
    // forgotten, so that End can't signal a stranger.
    if (mProcess != 0 && waitpid(mProcess, nullptr, WNOHANG) != 0) mProcess = 0;
    return mProcess != 0;
}

void cCompanionProgram::End() {
    if (IsRunning()) orvista::End(mProcess);
    mProcess = 0;
}

void StopProcessWaiters() {
    std::unique_lock lock(Waiters().lock);
    std::list<Os::cThread> stopped;
    // Taken out under the lock but destroyed after its release, as a callback still at work may
    // itself call RunExternalProcess and need it.
    stopped.swap(Waiters().threads);
    lock.unlock();
}

}  // namespace orvista
