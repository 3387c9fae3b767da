#include <arpa/inet.h>
#include <doctest/doctest.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <thread>

#include "runtime/clocks.h"
#include "runtime/debug_output.h"
#include "runtime/error_log.h"
#include "runtime/external_process.h"
#include "runtime/lap_timer.h"

using namespace orvista;
using namespace std::chrono_literals;

namespace {

struct TemporaryFolder {
    std::string path = (std::filesystem::temp_directory_path() / "runtime-test-XXXXXX").string();
    TemporaryFolder() { REQUIRE(mkdtemp(path.data())); }
    ~TemporaryFolder() { std::filesystem::remove_all(path); }
};

std::string TextOf(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

struct DebugServer {
    std::uint16_t port = 26810;
    DebugServer() {
        SetDebugOutputs(debugToServer);
        while (!InitDebugOutput("127.0.0.1", port)) REQUIRE(++port < 26900);
    }
    ~DebugServer() {
        CloseDebugOutput();
        SetDebugOutputs(debugToServer);
    }
};

struct Client {
    int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    explicit Client(std::uint16_t port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(port);
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        REQUIRE(connect(socket, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0);
    }
    ~Client() { close(socket); }

    std::string Read(int waitMs = 5000) {  // what is there, after waiting for the first of it
        std::string text;
        pollfd entry{socket, POLLIN, 0};
        while (poll(&entry, 1, text.empty() ? waitMs : 20) > 0) {
            char part[4096];
            const ssize_t length = recv(socket, part, sizeof part, 0);
            if (length <= 0) break;
            text.append(part, length);
        }
        return text;
    }
};

}  // namespace

TEST_CASE("A debug client gets the lines from its connection on, after any number of others") {
    const DebugServer server;
    DebugPrintf("before\n");
    for (int i = 0; i < 100; ++i) {
        const Client client(server.port);
        DebugPrintf("line %d\n", i);
        CHECK(client.socket < 50);
        REQUIRE(const_cast<Client&>(client).Read() == "line " + std::to_string(i) + "\n");
    }
    Client patient(server.port);
    DebugPrintf("patient\n");
    for (int i = 0; i < 100; ++i) const Client hasty(server.port);
    Client last(server.port);
    DebugPrintf("100%% of %s\n", "50%d");
    CHECK(patient.Read() == "patient\n100% of 50%d\n");
    CHECK(last.Read() == "100% of 50%d\n");
}

TEST_CASE("A debug client that doesn't read holds nobody up and misses whole lines only") {
    const DebugServer server;
    Client client(server.port);
    const std::string line = std::string(510, 'x') + '\n';
    for (int i = 0; i < 50000; ++i) DebugPrintString(line);
    std::string text = client.Read();
    CHECK(text.size() < 50000 * line.size());
    DebugPrintString("end\n");
    text += client.Read();
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t end = text.find('\n', at);
        REQUIRE(end != std::string::npos);
        const bool whole = end + 1 - at == line.size() || text.substr(at) == "end\n";
        REQUIRE(whole);
        at = end + 1;
    }
    CHECK(text.ends_with("end\n"));
}

TEST_CASE("The log file gets what is selected, cut at 511 characters") {
    const TemporaryFolder folder;
    const std::string path = folder.path + "/debug.log";
    SetDebugOutputs(debugToLogFile);
    REQUIRE(OpenDebugLogFile(path));
    SetDebugCategories(debugMeasurementLog);
    CHECK(DebugPrintfMasked(debugKeyboardLink, "no\n") == 0);
    CHECK(DebugPrintfMasked(debugMeasurementLog, "%s\n", "50%n") == 5);
    CHECK(DebugPrintf("%600d", 1) == 511);
    SetDebugOutputs(0);
    CHECK(DebugPrintf("no\n") == 0);
    SetDebugCategories(0);
    CHECK_FALSE(OpenDebugLogFile(folder.path + "/missing/debug.log"));
    SetDebugOutputs(debugToServer);
    CHECK(TextOf(path) == "50%n\n" + std::string(511, ' '));
}

TEST_CASE("Faults and crashes of a run are there for the next one, once") {
    const TemporaryFolder folder;
    const std::string path = folder.path + "/errorLog.txt";
    CHECK_FALSE(LoadPreviousErrorLog(path));
    SetDebugOutputs(0);
    ReportHardwareError(eHardwareFault::ddrBusy);
    ReportHardwareError(eHardwareFault::ddrBusy);
    SetDebugOutputs(debugToServer);
    const pid_t child = fork();
    if (child == 0) {
        std::signal(SIGSEGV, SIG_DFL);  // without the test program's own report
        InstallFaultHandler();
        raise(SIGSEGV);
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    CHECK_FALSE(WIFEXITED(status));

    CHECK(LoadPreviousErrorLog(path));
    const std::string log = GetPreviousErrorLog();
    const std::string fault = "HARDWARE ERROR!!!!! Timeout while waiting DDR2 to be ready (8)\n";
    CHECK(log.find(fault) != std::string::npos);
    CHECK(log.find(fault) == log.rfind(fault));
    CHECK(log.find("Software fault: SEGV in thread ") != std::string::npos);
    CHECK_FALSE(std::filesystem::exists(path));
    CHECK_FALSE(LoadPreviousErrorLog(path));
    LoadPreviousErrorLog("");
}

TEST_CASE("Programs get their arguments as they are, and a limit") {
    const TemporaryFolder folder;
    const std::string file = folder.path + "/$(touch x); a 'name'";
    CHECK(RunAndWait("touch", {file}) == 0);
    CHECK(std::filesystem::exists(file));
    CHECK(RunAndWait("sh", {"-c", "exit 7"}) == 7);
    CHECK_FALSE(RunAndWait(folder.path + "/missing", {}).has_value());
    CHECK_FALSE(RunExternalProcess(folder.path + "/missing", {}));

    const std::string late = folder.path + "/late";
    CHECK_FALSE(RunAndWait("sh", {"-c", "sleep 30; touch \"$0\"", late}, 20ms).has_value());

    const DebugServer server;  // its port must not stay with the program
    std::atomic<int> exitCode = -1;
    REQUIRE(
        RunExternalProcess("sh", {"-c", "ls /proc/self/fd | wc -w | grep -qx 4"}, [&](int code) { exitCode = code; }));
    while (exitCode < 0) std::this_thread::yield();
    CHECK(exitCode == 0);
    StopProcessWaiters();
}

TEST_CASE("A companion ends with the instrument, also with one that dies before it runs") {
    const TemporaryFolder folder;
    const std::string late = folder.path + "/late";
    for (int i = 0; i < 5; ++i) {
        const pid_t instrument = fork();
        if (instrument == 0) {
            cCompanionProgram companion;
            companion.Start("sh", {"-c", "sleep 0.3; touch \"$0\"", late});
            raise(SIGKILL);
        }
        waitpid(instrument, nullptr, 0);
    }
    std::this_thread::sleep_for(600ms);
    CHECK_FALSE(std::filesystem::exists(late));
}

TEST_CASE("The clock can be set, but not to a day that doesn't exist") {
    const auto setTo = [](int year, int month, int day) {
        std::tm date{};
        date.tm_year = year - 1900;
        date.tm_mon = month - 1;
        date.tm_mday = day;
        date.tm_hour = 12;
        return SetClock(date);
    };
    const std::int64_t before = ReadClockTicks();
    CHECK(setTo(2024, 2, 29));
    CHECK(FormatDateTime("%a %b %d %H:%M %Y", ReadClock()) == "Thu Feb 29 12:00 2024");
    CHECK_FALSE(setTo(2023, 2, 29));
    CHECK(ReadClock().tm_year == 124);
    REQUIRE(SetClock(ToLocalDateTime(before)));
}

TEST_CASE("A stop watch accumulates over stops") {
    cStopWatch watch;
    for (int i = 0; i < 2; ++i) {
        watch.Start();
        std::this_thread::sleep_for(2ms);
        watch.Stop();
    }
    const double elapsed = watch.GetElapsedSeconds();
    std::this_thread::sleep_for(1ms);
    CHECK(watch.GetElapsedSeconds() == elapsed);
    watch.Reset();
    CHECK(watch.GetElapsedSeconds() == 0);
}

TEST_CASE("Lap timers report what ran, the most expensive first") {
    cLapTimer quick("quick()"), slow("slow()"), unused("unused()");
    quick.Add(2ms);
    for (const auto lap : {5ms, 3ms}) slow.Add(lap);
    CHECK(cLapTimer::Report().starts_with(
        "slow(): 2 laps, shortest 3.000 ms, longest 5.000 ms, total 8.000 ms\nquick(): 1 "));
    CHECK(cLapTimer::Report().find("unused") == std::string::npos);
}
