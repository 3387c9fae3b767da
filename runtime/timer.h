#pragma once

// Periodic timers, objects of the file that needs them:
//
//     Os::cTimer scan("sScanKeys", 18ms, ScanKeys);

#include <chrono>
#include <functional>
#include <string>

#include "runtime/os_monitor.h"
#include "runtime/os_threads.h"

namespace orvista::Os {

// Calls back at every period while it is armed, on a thread of its own, which the first start creates.
class cTimer {
public:
    cTimer(std::string name, std::chrono::milliseconds period, std::function<void()> callback);
    ~cTimer();
    cTimer(const cTimer&) = delete;
    cTimer& operator=(const cTimer&) = delete;

    void Start();    // arms it; an armed timer keeps its running period
    void Restart();  // the period begins now
    void Stop();     // doesn't wait for a call that is under way
    void End();      // ... but this does, and ends the thread: hold no lock then that the callback takes
    void SetPeriod(std::chrono::milliseconds period);  // 0 disarms; an armed timer begins its new period now
    bool IsArmed() const;

private:
    using tTime = std::chrono::steady_clock::time_point;

    void Arm(bool on);
    void Run();
    void RunThread();

    mutable cMonitor mMonitor;  // guards what follows
    const std::function<void()> mCallback;
    std::chrono::milliseconds mPeriod;
    bool mArmed = false;
    tTime mDue = tTime::max();
    tTime mAwaited = tTime::max();  // when its thread looks again
    cThread mThread;
};

void EndTimers();  // all that there are, with the instrument

}  // namespace orvista::Os
