#pragma once

// Named locks, events and semaphores.

#include <cstdint>
#include <deque>
#include <functional>
#include <initializer_list>
#include <mutex>

#include "runtime/os_monitor.h"

namespace orvista::Os {

// A lock that its thread may enter again. Hold it with std::scoped_lock, for copying and not for waiting.
class cLock {
public:
    explicit cLock(const char* name) : mName(name) {}
    void lock() { mMutex.lock(); }
    bool try_lock() { return mMutex.try_lock(); }
    void unlock() { mMutex.unlock(); }
    const char* Name() const { return mName; }

private:
    std::recursive_mutex mMutex;
    const char* mName;
};

// The signals between threads. A signal stays until one wait takes it; several before a wait count as one.
enum class eEvent : std::uint8_t {
    localThreadStart,  // start-up is complete, tLocal may begin
    counterStrobe,
    redraw,
    spoolerDone,
    clockTick,
    lanChanged,
    networkPrinterReady,
    measurements,
    markers,
    math,
    segmentAnalysisDone,
    allMeasurements,
    voltmeter,
    setUpNetworkPrinter,
    spoolerRequest,
    keyboardAnswer,
    userInterfaceUp,
    count
};

class cEventSet {
public:
    constexpr cEventSet() = default;
    constexpr cEventSet(std::initializer_list<eEvent> events) {
        for (const eEvent event : events) mBits |= BitOf(event);
    }
    constexpr bool Has(eEvent event) const { return (mBits & BitOf(event)) != 0; }
    constexpr bool Any() const { return mBits != 0; }
    constexpr bool operator==(const cEventSet&) const = default;
    constexpr cEventSet operator&(cEventSet other) const { return cEventSet(mBits & other.mBits); }
    constexpr cEventSet operator|(cEventSet other) const { return cEventSet(mBits | other.mBits); }
    constexpr cEventSet Without(cEventSet other) const { return cEventSet(mBits & ~other.mBits); }

private:
    constexpr explicit cEventSet(std::uint64_t bits) : mBits(bits) {}
    static constexpr std::uint64_t BitOf(eEvent event) { return std::uint64_t{1} << static_cast<int>(event); }
    std::uint64_t mBits = 0;
};

void SignalEvent(eEvent event);
void ResetEvent(eEvent event);
bool WaitForEvent(eEvent event, std::chrono::nanoseconds limit = forever);  // false: time over, or thread to stop
cEventSet WaitForAnyEvent(cEventSet events, std::chrono::nanoseconds limit = forever);  // takes all that are signalled

// Any thread may release what another one took. Who comes just when it is free takes it at once, also before somebody
// who still wakes up for it; but nobody is passed over for long.
class cSemaphore {
public:
    cSemaphore(const char* name, int initial, int maximum = 1);
    // False: time over, or thread to stop. Who has `waitsOn` is asked then, and keeps its place if it does.
    [[nodiscard]] bool Wait(std::chrono::nanoseconds limit = forever, const std::function<bool()>& waitsOn = {});
    void WaitThroughStop();  // for who has to give it back in any case
    bool Release();          // false when it was at its maximum
    const char* Name() const { return mName; }

private:
    using tLooks = int;  // of one who waits
    bool Take(tLooks& looks);

    cMonitor mMonitor;
    const char* mName;
    int mCount;
    const int mMaximum;
    std::deque<const tLooks*> mPassedOver;  // woke up in vain; they come first now, in this order
};

// Takes a semaphore for a scope; test it where the wait can end without (time limit, stop).
class cSemaphoreGuard {
public:
    explicit cSemaphoreGuard(cSemaphore& semaphore, std::chrono::nanoseconds limit = forever)
        : mSemaphore(semaphore), mTaken(semaphore.Wait(limit)) {}
    ~cSemaphoreGuard() {
        if (mTaken) mSemaphore.Release();
    }
    cSemaphoreGuard(const cSemaphoreGuard&) = delete;
    cSemaphoreGuard& operator=(const cSemaphoreGuard&) = delete;
    explicit operator bool() const { return mTaken; }

private:
    cSemaphore& mSemaphore;
    const bool mTaken;
};

cSemaphore& ActionSem();  // whoever acts on the instrument holds it; taken until tLocal has started up
cSemaphore& PrintSem();   // one print at a time

}  // namespace orvista::Os
