#pragma once

// Periodic timers, each with a thread of its own, known by name across the core.

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "runtime/os_sync.h"
#include "runtime/os_threads.h"

namespace orvista {

namespace Os {

// Calls back at every period while it is armed. Stop() doesn't wait for a call that is under way; the destructor does,
// so hold no lock then that the callback takes.
class cTimer {
public:
    using Callback = std::function<void()>;

    cTimer(const std::string& name, Callback callback, std::chrono::milliseconds period);
    ~cTimer();

    void Start();    // arms it; an armed timer keeps its running period
    void Restart();  // the period begins now
    void Stop();
    void SetPeriod(std::chrono::milliseconds period);  // 0 disarms; an armed timer begins its new period now
    void SetCallback(Callback callback);               // likewise
    std::chrono::milliseconds GetPeriod() const;
    bool IsArmed() const;

private:
    struct tState;
    static void Run(const std::shared_ptr<tState>& state);

    std::shared_ptr<tState> mState;
    cThread mThread;
};

}  // namespace Os

// One name always yields one timer, whoever asks first.
class NamedTimerMap {
public:
    // An existing timer keeps its callback and period. The caller starts it.
    Os::cTimer& GetOrCreate(const std::string& name, Os::cTimer::Callback callback, std::chrono::milliseconds period);
    Os::cTimer* Find(const std::string& name);
    void Remove(const std::string& name);
    void Remove(const Os::cTimer& timer);
    void RemoveAll();

private:
    Os::cLock mLock{"NamedTimerMap"};
    std::map<std::string, std::unique_ptr<Os::cTimer>, std::less<>> mTimers;
};

NamedTimerMap& namedTimers();

}  // namespace orvista
