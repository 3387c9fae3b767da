#include "runtime/self_test.h"

#include <atomic>
#include <mutex>

#include "runtime/debug_output.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"

namespace orvista {

std::string (*shownNameOfTest)(const char* name) = [](const char* name) { return std::string(name); };

namespace {

constexpr const char* logFile = "\\Corvane Flash\\selftest\\selftestlog.txt";

struct tGroup {
    std::vector<tSelfTest> tests;
    std::atomic<bool> failed = false;
    std::atomic<bool>* inUse = nullptr;
};

tGroup groups[2];
std::mutex running;
std::atomic<eSelfTestState> state = eSelfTestState::neverRun;  // "running" when one has begun
std::atomic<bool> isOrdered = false;

// The names of those that failed, with their details in brackets.
std::string RunTests(const std::vector<tSelfTest>& tests) {
    std::string failed;
    for (const tSelfTest& test : tests) {
        std::string detail;
        const bool passed = test.passes(detail);
        DebugPrintf("** self test: %s : %s\n", passed ? "PASSED" : "FAILED", test.name);
        if (passed) continue;
        failed.append(failed.empty() ? "" : ", ").append(shownNameOfTest(test.name));
        if (detail.empty()) continue;
        DebugPrintf("   %s\n", detail.c_str());
        failed.append(" (").append(detail).append(")");
    }
    return failed;
}

}  // namespace

void SetSelfTests(eSelfTestGroup group, std::vector<tSelfTest> tests, std::atomic<bool>* inUse) {
    groups[static_cast<int>(group)].tests = std::move(tests);
    groups[static_cast<int>(group)].inUse = inUse;
}

bool RunSelfTest(eSelfTestGroup group) {
    const std::unique_lock lock(running, std::try_to_lock);
    tGroup& own = groups[static_cast<int>(group)];
    const bool canRun = lock && !(own.inUse && own.inUse->exchange(true));
    if (canRun) state = eSelfTestState::running;
    isOrdered = false;
    if (!canRun) return false;
    OpenDebugLogFile(logFile);
    const unsigned outputs = GetDebugOutputs();
    SetDebugOutputs(outputs | debugToLogFile);

    const std::string failed = RunTests(own.tests);
    own.failed = !failed.empty();
    if (own.inUse) *own.inUse = false;
    if (failed.empty()) {
        hooks::showMessage({.id = eMessage::selfTestPassed, .type = MessageType::lineStays});
    } else {
        hooks::showMessage({.id = eMessage::selfTestFailed, .type = MessageType::lineStays, .texts = {failed}});
    }

    SetDebugOutputs(outputs);
    CloseDebugLogFile();
    state = failed.empty() ? eSelfTestState::passed : eSelfTestState::failed;
    return !failed.empty();
}

void OrderSelfTest() {
    isOrdered = true;
}
eSelfTestState SelfTestStatus() {
    return isOrdered ? eSelfTestState::running : state.load();
}
bool AnySelfTestFailed() {
    return groups[0].failed || groups[1].failed;
}
std::string ReadSelfTestLog() {
    return ReadWholeFile(logFile).value_or("");
}

}  // namespace orvista
