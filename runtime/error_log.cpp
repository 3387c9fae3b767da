/*
 * Writes faults to a log file that the next run reads, and keeps two bit sets in memory: hardware
 * faults already reported and problems found at start. Ordinary text goes through AppendErrorLog
 * under the log's lock; a crash is written by LogCrash with bare system calls, from a copy of the
 * path. LoadPreviousErrorLog has to come first, since without a path neither of them leaves a
 * line.
 */
#include "runtime/error_log.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <mutex>

#include "runtime/clocks.h"
#include "runtime/debug_output.h"

namespace orvista {

namespace {

struct tErrorLog {
    std::mutex lock;
    std::string path;
    std::string previous;
    char pathForCrash[1024] = "";  // readable without a lock, from a signal's handler
};

tErrorLog& ErrorLog() {
    // Never destroyed, so that threads and a signal's handler can still use it while static
    // objects are torn down at exit.
    static tErrorLog& log = *new tErrorLog;
    return log;
}

std::atomic<std::uint32_t> sReportedFaults = 0;
std::atomic<std::uint32_t> sStartupProblems = 0;
std::atomic<bool> sCrashLogged = false;

constexpr int crashSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};
struct sigaction sFormerActions[NSIG];

const char* TextOf(eHardwareFault fault) {
    switch (fault) {
        case eHardwareFault::interpolatorCalibration:
            return "Timeout while waiting interpolator to cal";
        case eHardwareFault::pllNotLocked:
            return "PLL not locked";
        case eHardwareFault::ddrPowerUp:
            return "Timeout while waiting DDR2 to power up";
        case eHardwareFault::ddrCalibration:
            return "Timeout while waiting DDR2 to cal";
        case eHardwareFault::ddrBusy:
            return "Timeout while waiting DDR2 to be ready";
        case eHardwareFault::areaFillBusy:
            return "Timeout while waiting area fill to be ready";
        case eHardwareFault::printBufferBusy:
            return "Timeout while waiting print buffer to be ready";
        case eHardwareFault::clockTreeNotLocked:
            return "Clock tree not locked";
        case eHardwareFault::fpgaClock:
            return "FPGA clock out of range";
        case eHardwareFault::acquisitionTimeout:
            return "Timeout while waiting acquisition hardware to answer";
        case eHardwareFault::memoryReadTimeout:
            return "Timeout while reading acquisition memory";
    }
    return "Unknown hardware fault";
}

// Only calls that a signal's handler may make: the heap or a lock may be what is broken.
void LogCrash(int signal, siginfo_t* info, void*) {
    // Of several threads that crash at once, the first writes the line; the others go straight on
    // to the former action.
    if (!sCrashLogged.exchange(true)) {
        char thread[16] = "";
        prctl(PR_GET_NAME, thread);
        const int file = open(ErrorLog().pathForCrash, O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0644);
        // A SIGSEGV in thread main gives "Software fault: SEGV in thread main". If the file
        // couldn't be opened, the first write fails and ends the loop.
        const char* const parts[] = {"Software fault: ", sigabbrev_np(signal), " in thread ", thread, "\n"};
        for (const char* part : parts)
            if (write(file, part, std::strlen(part)) < 0) break;
        close(file);
    }
    // Must come before the return: the faulting instruction then runs again and meets the former
    // action instead of this handler.
    sigaction(signal, &sFormerActions[signal], nullptr);
    if (info->si_code <= 0) raise(signal);  // was sent; a true fault comes again by itself
}

[[noreturn]] void LogUncaught() {
    std::string text = "Software fault: uncaught exception";
    try {
        if (const std::exception_ptr exception = std::current_exception()) std::rethrow_exception(exception);
    } catch (const std::exception& exception) {
        text += std::string(": ") + exception.what();
    } catch (...) {
    }
    DebugPrintf("%s\n", text.c_str());
    if (!(GetDebugOutputs() & debugToConsole)) std::fprintf(stderr, "%s\n", text.c_str());
    AppendErrorLog(text);
    // abort raises SIGABRT, which LogCrash catches as well; the flag keeps it from adding a second
    // line.
    sCrashLogged = true;
    std::abort();
}

}  // namespace

bool LoadPreviousErrorLog(const std::string& path) {
    tErrorLog& log = ErrorLog();
    const std::scoped_lock lock(log.lock);
    log.path = path;
    // copy adds no terminator: at most one byte less than the buffer is filled, and the zeros it
    // starts with end the text.
    path.copy(log.pathForCrash, sizeof log.pathForCrash - 1);
    if (!std::filesystem::is_regular_file(path)) return false;  // a pipe could keep the start for ever
    std::ifstream file(path);
    log.previous.assign(std::istreambuf_iterator<char>(file), {});
    if (file.is_open()) std::remove(path.c_str());
    return !log.previous.empty();
}

std::string GetPreviousErrorLog() {
    const std::scoped_lock lock(ErrorLog().lock);
    return ErrorLog().previous;
}

void AppendErrorLog(std::string_view line) {
    const std::string dated = FormatDateTime("%Y-%m-%d %X ", ReadClock()).append(line) + '\n';
    const std::scoped_lock lock(ErrorLog().lock);
    // Opened and closed for each line, so that nothing waits in a buffer when the program crashes
    // later.
    if (!ErrorLog().path.empty()) std::ofstream(ErrorLog().path, std::ios::app) << dated;
}

// To be called once: a second call would keep LogCrash as its own former action, and a crash would
// return to it without end.
void InstallFaultHandler() {
    std::set_terminate(LogUncaught);
    struct sigaction action {};
    action.sa_sigaction = LogCrash;
    action.sa_flags = SA_SIGINFO;
    for (const int signal : crashSignals) sigaction(signal, &action, &sFormerActions[signal]);
}

void ReportHardwareError(eHardwareFault fault) {
    const std::uint32_t bit = std::uint32_t{1} << static_cast<int>(fault);
    // fetch_or gives the bits from before, so of several threads one goes on. pllNotLocked, 4, has
    // bit value 16; a repeat is neither printed nor logged.
    if (sReportedFaults.fetch_or(bit) & bit) return;
    const char* const stars = "**************************************************\n";
    char text[200];
    std::snprintf(text, sizeof text, "HARDWARE ERROR!!!!! %s (%d)", TextOf(fault), static_cast<int>(fault));
    DebugPrintf("%s%s\n%s", stars, text, stars);
    AppendErrorLog(text);
}

bool WasReported(eHardwareFault fault) {
    return sReportedFaults >> static_cast<int>(fault) & 1;
}

void NoteStartupProblem(eStartupProblem problem) {
    sStartupProblems |= std::uint32_t{1} << static_cast<int>(problem);
}
std::uint32_t StartupProblems() {
    return sStartupProblems;
}

}  // namespace orvista
