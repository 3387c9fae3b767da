/*
 * Each timer calls back from a thread of its own, which sleeps on a monitor until the due time it
 * read last. Start, Restart, Stop and SetPeriod move that due time under the monitor, and Run
 * compares it with the clock again before it calls, holding no lock then. A list shared by the
 * timers lets EndTimers end them together.
 */
#include "runtime/timer.h"

#include <algorithm>
#include <mutex>
#include <utility>
#include <vector>

namespace orvista::Os {

using namespace std::chrono_literals;

namespace {

struct tTimers {
    std::mutex lock;
    std::vector<cTimer*> all;
};

// Made by the first constructor that asks for it, so timers that are global objects can enter
// themselves in whatever order their files are initialized.
tTimers& Timers() {
    static tTimers timers;
    return timers;
}

}  // namespace

cTimer::cTimer(std::string name, std::chrono::milliseconds period, std::function<void()> callback)
    : mCallback(std::move(callback)), mPeriod(period), mThread(std::move(name)) {
    const std::scoped_lock lock(Timers().lock);
    Timers().all.push_back(this);
}

cTimer::~cTimer() {
    {
        const std::scoped_lock lock(Timers().lock);
        std::erase(Timers().all, this);
    }
    End();
}

void cTimer::Arm(bool on) {
    mArmed = on && mPeriod.count() > 0;
    mDue = mArmed ? std::chrono::steady_clock::now() + mPeriod : tTime::max();
}

void cTimer::RunThread() {
    if (!mThread.IsRunning()) mThread.Start([this] { Run(); });
}

void cTimer::Start() {
    mMonitor.Alter([&] {
        if (!mArmed) Arm(true);
    });
    RunThread();
}

// Often done, and nearly always before the period has ended: then its thread needn't wake up.
void cTimer::Restart() {
    const bool isLater = mMonitor.Read([&] {
        Arm(true);
        // With a period of 100 ms, started at 0 and restarted at 60, it is due at 160: the thread
        // still wakes at 100, finds nothing due and waits on.
        return mDue >= mAwaited;
    });
    if (!isLater) mMonitor.WakeAll();
    RunThread();
}

void cTimer::Stop() {
    mMonitor.Alter([&] { Arm(false); });
}

void cTimer::End() {
    Stop();
    mThread.Stop();
}

void cTimer::SetPeriod(std::chrono::milliseconds period) {
    mMonitor.Alter([&] {
        mPeriod = period;
        Arm(mArmed);
    });
}

bool cTimer::IsArmed() const {
    return mMonitor.Read([&] { return mArmed; });
}

void cTimer::Run() {
    while (!StopRequested()) {
        const tTime awaited = mMonitor.Read([&] { return mAwaited = mDue; });
        const std::chrono::nanoseconds limit =
            awaited == tTime::max() ? forever : std::max(awaited - std::chrono::steady_clock::now(), 0ns);
        mMonitor.Wait([&] { return mDue < awaited; }, limit);
        const bool isDue = mMonitor.Read([&] {
            if (!mArmed || mDue > std::chrono::steady_clock::now()) return false;
            // Counts from now, so a late wake-up shifts the later calls. It comes before the
            // callback, whose own Stop then holds.
            Arm(true);
            return true;
        });
        if (isDue && !StopRequested()) mCallback();
    }
}

void EndTimers() {
    const std::scoped_lock lock(Timers().lock);
    for (cTimer* timer : Timers().all) timer->End();
}

}  // namespace orvista::Os
