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
    std::array<tEvent, 37> events;
    cMonitor any;  // for those who wait for several at once

    tEvent& operator[](eEvent event) { return events.at(static_cast<std::size_t>(event)); }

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

bool cSemaphore::Wait(std::chrono::nanoseconds limit, const std::function<bool()>& waitsOn) {
    int looks = 0;
    const void* const own = &looks;
    const auto take = [&] {
        const bool isFirst = mPassedOver.empty() || mPassedOver.front() == own;
        if (mCount == 0 || !isFirst) {
            if (++looks == 2) mPassedOver.push_back(own);
            return false;
        }
        --mCount;
        if (!mPassedOver.empty()) mPassedOver.pop_front();
        return true;
    };
    while (!mMonitor.Wait(take, limit)) {
        if (waitsOn && !StopRequested() && waitsOn()) continue;
        mMonitor.Alter([&] { std::erase(mPassedOver, own); });
        return false;
    }
    return true;
}

bool cSemaphore::Release() {
    return mMonitor.Alter([&] { return mCount < mMaximum && ++mCount; });
}

cSemaphore& actionSem() {
    static cSemaphore semaphore("actionSem", 0);
    return semaphore;
}

cSemaphore& sigPathDisSem() {
    static cSemaphore semaphore("sigPathDisSem", 0);
    return semaphore;
}

cSemaphore& spoolAcqSem() {
    static cSemaphore semaphore("spoolAcqSem", 0);
    return semaphore;
}

cSemaphore& printSem() {
    static cSemaphore semaphore("printSem", 1);
    return semaphore;
}

}  // namespace orvista::Os
