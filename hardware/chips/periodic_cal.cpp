/*
 * Runs the converters' clock resynchronisation from a timer and pauses it while a suspension is
 * open. One lock covers the started flag, the suspension count and the timer calls of start,
 * suspend and resume; stopping ends the timer before it takes that lock.
 */
#include "hardware/chips/periodic_cal.h"

#include <algorithm>
#include <mutex>

#include "hardware/chips/asic_access.h"
#include "runtime/os_sync.h"
#include "runtime/timer.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

struct tPeriodicCal {
    Os::cLock lock{"sPeriodicCal"};
    bool isStarted = false;
    int suspensions = 0;
};

tPeriodicCal& PeriodicCal() {
    static tPeriodicCal state;
    return state;
}

Os::cTimer timer("sPeriodicCal", 20ms, ResyncAdcClocks);

}  // namespace

void ResyncAdcClocks() {
    constexpr std::uint32_t resynchronise = 4;
    Hoskar().WriteRef(masterAsic, reg::hw_cal_request, resynchronise);
}

void StartPeriodicCal() {
    tPeriodicCal& cal = PeriodicCal();
    const std::scoped_lock hold(cal.lock);
    timer.Start();
    cal.isStarted = true;
    cal.suspensions = 0;
}

void StopPeriodicCal() {
    timer.End();  // waits for a call that is under way
    tPeriodicCal& cal = PeriodicCal();
    const std::scoped_lock hold(cal.lock);
    cal.isStarted = false;
    cal.suspensions = 0;
}

void SuspendPeriodicCal() {
    tPeriodicCal& cal = PeriodicCal();
    const std::scoped_lock hold(cal.lock);
    // The outermost suspension finds 0 here and stops the timer; nested ones are just counted.
    if (cal.suspensions++ > 0) return;
    timer.Stop();
}

void ResumePeriodicCal() {
    tPeriodicCal& cal = PeriodicCal();
    const std::scoped_lock hold(cal.lock);
    // After a stop, a resume must not set the timer going again.
    if (!cal.isStarted) return;
    // Two suspensions need two resumes: the count goes 2, 1, 0, and the last one restarts the
    // timer. A surplus resume leaves it at 0.
    cal.suspensions = std::max(cal.suspensions - 1, 0);
    if (cal.suspensions > 0) return;
    timer.Start();
}

}  // namespace orvista
