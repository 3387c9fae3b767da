/*
 * Measures durations on the steady clock and tells dates from the computer's time plus an offset.
 * Setting the instrument's clock changes that offset alone, so deadlines and stop watches run on
 * undisturbed. Reading the date goes through the ticks, which add the offset, and then the
 * conversion to local time.
 */
#include "runtime/clocks.h"

#include <algorithm>
#include <atomic>

namespace orvista {

using std::chrono::steady_clock;

namespace {

const steady_clock::time_point sLoaded = steady_clock::now();
std::atomic<std::int64_t> sClockOffset = 0;  // seconds between the instrument's clock and the computer's

}  // namespace

std::int64_t ReadPerfCounter() {
    return std::chrono::nanoseconds(steady_clock::now().time_since_epoch()).count();
}

std::int64_t GetTimeMs() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(steady_clock::now() - sLoaded).count();
}

std::int64_t ReadClockTicks() {
    return std::time(nullptr) + sClockOffset;
}

std::tm ToLocalDateTime(std::int64_t clockTicks) {
    const std::time_t time = clockTicks;
    std::tm local{};
    localtime_r(&time, &local);
    return local;
}

std::tm ReadClock() {
    return ToLocalDateTime(ReadClockTicks());
}

bool SetClock(const std::tm& local) {
    // Checked here because mktime would carry an excess over: 10:75 becomes 11:15 on the same day,
    // which the comparison of dates below can't notice.
    if (local.tm_hour < 0 || local.tm_hour > 23 || local.tm_min < 0 || local.tm_min > 59 || local.tm_sec < 0 ||
        local.tm_sec > 59)
        return false;
    std::tm normal = local;
    // Lets mktime find out whether summer time applies on that date.
    normal.tm_isdst = -1;
    const std::time_t time = std::mktime(&normal);
    // mktime turns February 30 into a day in March, so a date that comes back changed didn't
    // exist.
    if (normal.tm_mday != local.tm_mday || normal.tm_mon != local.tm_mon || normal.tm_year != local.tm_year)
        return false;
    sClockOffset = time - std::time(nullptr);
    return true;
}

std::string FormatDateTime(const char* pattern, const std::tm& dateTime) {
    char text[260];
    // strftime returns 0 when the text doesn't fit, which gives an empty string.
    return {text, std::strftime(text, sizeof text, pattern, &dateTime)};
}

cDeadline::cDeadline(std::chrono::nanoseconds fromNow) : mEnd(steady_clock::now() + fromNow) {}
bool cDeadline::Expired() const {
    return steady_clock::now() >= mEnd;
}
std::chrono::nanoseconds cDeadline::Left() const {
    return std::max<std::chrono::nanoseconds>(mEnd - steady_clock::now(), std::chrono::nanoseconds(0));
}

void cStopWatch::Start() {
    const std::scoped_lock lock(mLock);
    // Moving mStart while the watch runs would lose the time since the last start.
    if (mRunning) return;
    mRunning = true;
    mStart = steady_clock::now();
}

void cStopWatch::Stop() {
    const std::scoped_lock lock(mLock);
    // Has to come before mRunning is cleared, since Elapsed() adds the current run only while that
    // is set.
    mAccumulated = Elapsed();
    mRunning = false;
}

void cStopWatch::Reset() {
    const std::scoped_lock lock(mLock);
    mAccumulated = {};
    mStart = steady_clock::now();
}

void cStopWatch::StartFromZero() {
    Reset();
    Start();
}

double cStopWatch::GetElapsedSeconds() const {
    const std::scoped_lock lock(mLock);
    return std::chrono::duration<double>(Elapsed()).count();
}

// The caller holds mLock; taking it here again would deadlock.
steady_clock::duration cStopWatch::Elapsed() const {
    return mRunning ? mAccumulated + (steady_clock::now() - mStart) : mAccumulated;
}

}  // namespace orvista
