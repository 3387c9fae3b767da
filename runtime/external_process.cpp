#include "runtime/external_process.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <list>
#include <mutex>
#include <thread>

#include "runtime/clocks.h"
#include "runtime/os_threads.h"

namespace orvista {

using namespace std::chrono_literals;

namespace {

// A process group of its own, so that what it starts can be ended with it; none of our files, sockets or signal masks.
std::optional<pid_t> Spawn(const std::string& program, const std::vector<std::string>& arguments,
                           bool isSilent = false) {
    std::vector<char*> argv{const_cast<char*>(program.c_str())};
    for (const std::string& argument : arguments) argv.push_back(const_cast<char*>(argument.c_str()));
    argv.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    if (isSilent) posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t none, all;
    sigemptyset(&none);
    sigfillset(&all);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setsigdefault(&attributes, &all);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETPGROUP);

    pid_t process = 0;
    const int error = posix_spawnp(&process, program.c_str(), &files, &attributes, argv.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return error ? std::nullopt : std::optional(process);
}

enum class eEnd { ended, timeOver, lost };

eEnd WaitForEnd(pid_t process, std::chrono::nanoseconds limit, int& exitCode) {
    const cDeadline deadline(limit == Os::forever ? 0ns : limit);
    for (auto pause = 1ms;; pause = std::min(pause * 2, 50ms)) {
        int status = 0;
        const pid_t ended = waitpid(process, &status, WNOHANG);
        if (ended < 0) return eEnd::lost;
        exitCode = WIFSIGNALED(status) ? 128 + WTERMSIG(status) : WEXITSTATUS(status);
        if (ended == process) return eEnd::ended;
        if (limit != Os::forever && deadline.Expired()) return eEnd::timeOver;
        if (!Os::Sleep(pause)) return eEnd::timeOver;
    }
}

void End(pid_t process) {
    kill(-process, SIGTERM);
    for (const cDeadline patience(1s); !patience.Expired(); std::this_thread::sleep_for(5ms))
        if (waitpid(process, nullptr, WNOHANG) != 0) return;
    kill(-process, SIGKILL);
    waitpid(process, nullptr, 0);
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
                              std::chrono::nanoseconds limit) {
    const std::optional<pid_t> process = Spawn(program, arguments, true);
    int exitCode = 0;
    if (!process) return std::nullopt;
    const eEnd end = WaitForEnd(*process, limit, exitCode);
    if (end == eEnd::timeOver) End(*process);
    return end == eEnd::ended ? std::optional(exitCode) : std::nullopt;
}

bool RunExternalProcess(const std::string& program, const std::vector<std::string>& arguments,
                        std::function<void(int)> onEnd) {
    const std::scoped_lock lock(Waiters().lock);
    std::erase_if(Waiters().threads, [](const Os::cThread& thread) { return !thread.IsRunning(); });
    const std::optional<pid_t> process = Spawn(program, arguments);
    if (!process) return false;
    return Waiters()
        .threads.emplace_back("RunExternalProcess", 7)
        .Start([process = *process, onEnd = std::move(onEnd)] {
            int exitCode = 0;
            if (WaitForEnd(process, Os::forever, exitCode) == eEnd::ended && onEnd) onEnd(exitCode);
        });
}

bool cCompanionProgram::Start(const std::string& program, const std::vector<std::string>& arguments) {
    End();
    std::vector<std::string> all{"--pdeathsig", "TERM", "--", program};  // the system ends it when we are killed
    all.insert(all.end(), arguments.begin(), arguments.end());
    mProcess = Spawn("setpriv", all).value_or(0);
    return mProcess != 0;
}

bool cCompanionProgram::IsRunning() {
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
    stopped.swap(Waiters().threads);
    lock.unlock();
}

}  // namespace orvista
