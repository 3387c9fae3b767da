#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

namespace orvista {

struct tSelfTest {
    const char* name;
    bool (*passes)(std::string& detail);  // detail: what failed, for example a memory bank; may stay empty
};

// What its user calls a test. Filled by the panel, which knows the language.
extern std::string (*shownNameOfTest)(const char* name);

enum class eSelfTestGroup : std::uint8_t { hardware, frontPanel };
enum class eSelfTestState : std::uint8_t { neverRun = 0, running = 1, passed = 2, failed = 3 };

// Whoever owns the tests hands them over at the start, in the order in which they run. `inUse` is set meanwhile; while
// somebody else has set it, they don't run.
void SetSelfTests(eSelfTestGroup group, std::vector<tSelfTest> tests, std::atomic<bool>* inUse = nullptr);

// Runs them, writes "\Corvane Flash\selftest\selftestlog.txt" and shows the result. True when one failed.
// While a self test runs, another one isn't started.
bool RunSelfTest(eSelfTestGroup group = eSelfTestGroup::hardware);
void OrderSelfTest();  // one will be run: from now on the status says so
eSelfTestState SelfTestStatus();
bool AnySelfTestFailed();       // in the last run of either group
std::string ReadSelfTestLog();  // empty when there is none

}  // namespace orvista
