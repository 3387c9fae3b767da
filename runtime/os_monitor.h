#pragma once

// The one way in which threads wait for each other; locks, events, semaphores and queues are built on it.

#include <pthread.h>

#include <chrono>
#include <mutex>

namespace orvista::Os {

inline constexpr std::chrono::nanoseconds forever = std::chrono::nanoseconds::max();

// Guards some state. Alter() changes the state and wakes the waiters, Read() only looks, Wait() returns once its
// condition holds. None of the lambdas may wait itself. The time is monotonic.
class cMonitor {
public:
    cMonitor();
    ~cMonitor();
    cMonitor(const cMonitor&) = delete;
    cMonitor& operator=(const cMonitor&) = delete;

    template <class Change>
    auto Alter(Change change) {
        const cWaker waker{*this};
        return change();
    }

    template <class Look>
    auto Read(Look look) {
        const std::scoped_lock lock(mMutex);
        return look();
    }

    // False when the limit has passed, or the calling thread is told to stop, and the condition still doesn't hold.
    // What the condition takes (a signal, a message), it takes under the lock.
    template <class Condition>
    bool Wait(Condition condition, std::chrono::nanoseconds limit = forever) {
        const cStopGuard interruptible(*this);
        return WaitLocked(condition, limit, true);
    }

    // For those who must see the end, such as joins: goes on also when the calling thread is told to stop.
    template <class Condition>
    bool WaitThroughStop(Condition condition, std::chrono::nanoseconds limit = forever) {
        return WaitLocked(condition, limit, false);
    }

    void WakeAll();  // lets every waiter look again

private:
    struct cWaker {
        cMonitor& monitor;
        explicit cWaker(cMonitor& m) : monitor(m) { monitor.mMutex.lock(); }
        ~cWaker() {
            pthread_cond_broadcast(&monitor.mCondition);
            monitor.mMutex.unlock();
        }
    };
    struct cStopGuard {  // tells the calling thread's record where it waits
        explicit cStopGuard(cMonitor& monitor);
        ~cStopGuard();
    };

    template <class Condition>
    bool WaitLocked(Condition& condition, std::chrono::nanoseconds limit, bool interruptible) {
        const timespec end = EndOf(limit);
        const std::scoped_lock lock(mMutex);
        while (!condition())
            if (!Sleep(limit, end, interruptible)) return condition();
        return true;
    }
    static timespec EndOf(std::chrono::nanoseconds limit);
    bool Sleep(std::chrono::nanoseconds limit, const timespec& end, bool interruptible);  // false: wait no longer

    std::mutex mMutex;
    pthread_cond_t mCondition;
};

}  // namespace orvista::Os
