#pragma once

// Other programs, started with an argument list and never through a shell.

#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "runtime/os_monitor.h"

namespace orvista {

// Starts a program and waits for its end. Nothing when it can't be started, is not ready in time or isn't wanted any
// more; then it is ended. A program that died of signal n has exit code 128 + n. What it prints is dropped, its errors
// aren't. Others act meanwhile (action_turn.h).
std::optional<int> RunAndWait(const std::string& program, const std::vector<std::string>& arguments,
                              std::chrono::nanoseconds limit = Os::forever, bool (*isWanted)() = nullptr);

// Starts a program and goes on. False when it can't be started. The callback gets the exit code on the waiter's thread.
bool RunExternalProcess(const std::string& program, const std::vector<std::string>& arguments,
                        std::function<void(int exitCode)> onEnd = {});

// A program that serves beside the instrument. It never outlives it, however the instrument ends.
class cCompanionProgram {
public:
    cCompanionProgram() = default;
    ~cCompanionProgram() { End(); }
    cCompanionProgram(const cCompanionProgram&) = delete;
    cCompanionProgram& operator=(const cCompanionProgram&) = delete;

    // Trap: the end of the thread that calls this ends the program, too.
    bool Start(const std::string& program, const std::vector<std::string>& arguments);
    bool IsRunning();
    void End();  // asks, and insists after a second

private:
    int mProcess = 0;  // 0: none
};

void StopProcessWaiters();  // at shut-down: no callback comes afterwards; the programs go on

}  // namespace orvista
