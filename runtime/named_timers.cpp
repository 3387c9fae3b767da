#include "runtime/named_timers.h"

#include <algorithm>
#include <utility>

namespace orvista {

namespace Os {

using namespace std::chrono_literals;

struct cTimer::tState {
    using tTime = std::chrono::steady_clock::time_point;

    cMonitor monitor;  // guards what follows
    Callback callback;
    std::chrono::milliseconds period;
    bool armed = false;
    tTime due = tTime::max();
    tTime awaited = tTime::max();  // when its thread looks again

    void Arm(bool on) {
        armed = on && callback && period.count() > 0;
        due = armed ? std::chrono::steady_clock::now() + period : tTime::max();
    }
};

cTimer::cTimer(const std::string& name, Callback callback, std::chrono::milliseconds period)
    : mState(std::make_shared<tState>()), mThread(name, 1) {
    mState->callback = std::move(callback);
    mState->period = period;
    mThread.Start([state = mState] { Run(state); });
}

cTimer::~cTimer() = default;

void cTimer::Start() {
    mState->monitor.Alter([&] {
        if (!mState->armed) mState->Arm(true);
    });
}

// Often done, and nearly always before the period has ended: then its thread needn't wake up.
void cTimer::Restart() {
    const bool isLater = mState->monitor.Read([&] {
        mState->Arm(true);
        return mState->due >= mState->awaited;
    });
    if (!isLater) mState->monitor.Alter([] {});
}

void cTimer::Stop() {
    mState->monitor.Alter([&] { mState->Arm(false); });
}

void cTimer::SetPeriod(std::chrono::milliseconds period) {
    mState->monitor.Alter([&] {
        mState->period = period;
        mState->Arm(mState->armed);
    });
}

void cTimer::SetCallback(Callback callback) {
    mState->monitor.Alter([&] {
        std::swap(mState->callback, callback);
        mState->Arm(mState->armed);
    });
}

std::chrono::milliseconds cTimer::GetPeriod() const {
    return mState->monitor.Read([&] { return mState->period; });
}

bool cTimer::IsArmed() const {
    return mState->monitor.Read([&] { return mState->armed; });
}

void cTimer::Run(const std::shared_ptr<tState>& state) {
    using tTime = tState::tTime;
    while (!StopRequested()) {
        const tTime awaited = state->monitor.Read([&] { return state->awaited = state->due; });
        const std::chrono::nanoseconds limit =
            awaited == tTime::max() ? forever : std::max(awaited - std::chrono::steady_clock::now(), 0ns);
        state->monitor.Wait([&] { return state->due < awaited; }, limit);
        const Callback callback = state->monitor.Read([&] {
            if (!state->armed || state->due > std::chrono::steady_clock::now()) return Callback();
            state->Arm(true);
            return state->callback;
        });
        if (callback && !StopRequested()) callback();
    }
}

}  // namespace Os

Os::cTimer& NamedTimerMap::GetOrCreate(const std::string& name, Os::cTimer::Callback callback,
                                       std::chrono::milliseconds period) {
    const std::scoped_lock lock(mLock);
    auto& timer = mTimers[name];
    if (!timer) timer = std::make_unique<Os::cTimer>(name, std::move(callback), period);
    return *timer;
}

Os::cTimer* NamedTimerMap::Find(const std::string& name) {
    const std::scoped_lock lock(mLock);
    const auto found = mTimers.find(name);
    return found == mTimers.end() ? nullptr : found->second.get();
}

// A timer is destroyed outside the lock: its callback may be asking the map for another one.
void NamedTimerMap::Remove(const std::string& name) {
    std::unique_lock lock(mLock);
    const auto removed = mTimers.extract(name);
    lock.unlock();
}

void NamedTimerMap::Remove(const Os::cTimer& timer) {
    std::unique_lock lock(mLock);
    for (const auto& [name, owned] : mTimers) {
        if (owned.get() != &timer) continue;
        const auto removed = mTimers.extract(name);
        lock.unlock();
        return;
    }
}

void NamedTimerMap::RemoveAll() {
    std::unique_lock lock(mLock);
    const auto removed = std::exchange(mTimers, {});
    lock.unlock();
}

NamedTimerMap& namedTimers() {
    static NamedTimerMap map;
    return map;
}

}  // namespace orvista
