/*
 * Builds events and counting semaphores on cMonitor. Each event has its own flag and monitor, and
 * one more monitor serves the threads that wait for several events. A semaphore keeps its count,
 * and the row of those who were passed over, under a single monitor.
 */
#include "runtime/os_sync.h"

#include <array>
#include <utility>

#include "runtime/os_threads.h"

namespace orvista::Os {

namespace {

struct tEvent {
    cMonitor monitor;
    bool signalled = false;
};

struct tEventTable {
    std::array<tEvent, static_cast<std::size_t>(eEvent::count)> events;
    cMonitor any;  // for those who wait for several at once

    tEvent& operator[](eEvent event) { return events.at(static_cast<std::size_t>(event)); }

    // Reads and clears the flag under the event's lock, so that only one of two takers gets the
    // signal.
    bool Take(eEvent event) {
        tEvent& entry = (*this)[event];
        return entry.monitor.Read([&] { return std::exchange(entry.signalled, false); });
    }

    cEventSet TakeAll(cEventSet wanted) {
        cEventSet taken;
        for (std::size_t number = 0; number < events.size(); ++number) {
            const auto event = static_cast<eEvent>(number);
            if (wanted.Has(event) && Take(event)) taken = taken | cEventSet{event};
        }
        return taken;
    }
};

tEventTable& Events() {
    static tEventTable& table = *new tEventTable;  // never deleted: threads may still signal while the process ends
    return table;
}

}  // namespace

void SignalEvent(eEvent event) {
    tEvent& entry = Events()[event];
    entry.monitor.Alter([&] { entry.signalled = true; });
    // Comes after the event's own lock is released: a waiter for several events holds the lock of
    // `any` while it takes an event's, and the opposite nesting here could deadlock.
    Events().any.WakeAll();
}

void ResetEvent(eEvent event) {
    Events().Take(event);
}

bool WaitForEvent(eEvent event, std::chrono::nanoseconds limit) {
    tEvent& entry = Events()[event];
    return entry.monitor.Wait([&] { return std::exchange(entry.signalled, false); }, limit);
}

cEventSet WaitForAnyEvent(cEventSet events, std::chrono::nanoseconds limit) {
    cEventSet taken;
    Events().any.Wait([&] { return (taken = Events().TakeAll(events)).Any(); }, limit);
    return taken;
}

cSemaphore::cSemaphore(const char* name, int initial, int maximum) : mName(name), mCount(initial), mMaximum(maximum) {}

// Whoever has looked twice has woken up in vain, and has a place in the row.
bool cSemaphore::Take(tLooks& looks) {
    const bool isFirst = mPassedOver.empty() || mPassedOver.front() == &looks;
    if (mCount == 0 || !isFirst) {
        if (++looks == 2) mPassedOver.push_back(&looks);
        return false;
    }
    // The taker is first in the row or the row is empty, so the entry that goes is its own.
    --mCount;
    if (!mPassedOver.empty()) mPassedOver.pop_front();
    return true;
}

bool cSemaphore::Wait(std::chrono::nanoseconds limit, const std::function<bool()>& waitsOn) {
    tLooks looks = 0;
    while (!mMonitor.Wait([&] { return Take(looks); }, limit)) {
        // A thread told to stop must not go on, as its next wait would end at once and this would
        // spin.
        if (waitsOn && !StopRequested() && waitsOn()) continue;
        // The row holds the address of a local variable, which must be out before this returns.
        // Alter() also wakes the next one, who may be first now.
        mMonitor.Alter([&] { std::erase(mPassedOver, &looks); });
        return false;
    }
    return true;
}

void cSemaphore::WaitThroughStop() {
    tLooks looks = 0;
    mMonitor.WaitThroughStop([&] { return Take(looks); });
}

bool cSemaphore::Release() {
    return mMonitor.Alter([&] { return mCount < mMaximum && ++mCount; });
}

cSemaphore& ActionSem() {
    static cSemaphore semaphore("ActionSem", 0);
    return semaphore;
}

cSemaphore& PrintSem() {
    static cSemaphore semaphore("PrintSem", 1);
    return semaphore;
}

}  // namespace orvista::Os
