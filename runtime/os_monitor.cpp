/*
 * Sets up the monitor's condition variable on the monotonic clock and turns a relative limit into
 * the absolute end that its timed waits need.
 */
#include "runtime/os_monitor.h"

#include <ctime>

namespace orvista::Os {

// std::condition_variable would wait by pthread_cond_clockwait, which the thread sanitizer of our compilers doesn't
// know.
cMonitor::cMonitor() {
    pthread_condattr_t attributes;
    pthread_condattr_init(&attributes);
    pthread_condattr_setclock(&attributes, CLOCK_MONOTONIC);
    pthread_cond_init(&mCondition, &attributes);
    pthread_condattr_destroy(&attributes);
}

cMonitor::~cMonitor() {
    pthread_cond_destroy(&mCondition);
}

void cMonitor::WakeAll() {
    const cWaker waker(*this);
}

timespec cMonitor::EndOf(std::chrono::nanoseconds limit) {
    if (limit == forever) return {};
    constexpr long nanosecondsPerSecond = 1'000'000'000;
    timespec end;
    clock_gettime(CLOCK_MONOTONIC, &end);
    end.tv_sec += limit.count() / nanosecondsPerSecond;
    end.tv_nsec += limit.count() % nanosecondsPerSecond;
    // One carry is enough, as both parts are below a second: 0.7 s and 0.5 s give one second more
    // and 200,000,000 ns.
    if (end.tv_nsec >= nanosecondsPerSecond) {
        end.tv_nsec -= nanosecondsPerSecond;
        ++end.tv_sec;
    }
    return end;
}

}  // namespace orvista::Os
