#pragma once

// Time: a monotonic counter for durations, the instrument's calendar clock for dates.

#include <chrono>
#include <cstdint>
#include <ctime>
#include <mutex>
#include <string>

namespace orvista {

std::int64_t ReadPerfCounter();  // high-resolution counter, in nanoseconds
std::int64_t GetTimeMs();        // milliseconds since the core was loaded

// The instrument's clock in local time: the computer's, moved by what the user has set.
std::tm ReadClock();
bool SetClock(const std::tm& local);  // false, and unchanged, for a date that doesn't exist
std::int64_t ReadClockTicks();        // the same clock as seconds since 1970, for files
std::tm ToLocalDateTime(std::int64_t clockTicks);
std::string FormatDateTime(const char* pattern, const std::tm& dateTime);  // %-fields as in strftime

// The end of a bounded wait: while (!isDone && !deadline.Expired()) ...
class cDeadline {
public:
    explicit cDeadline(std::chrono::nanoseconds fromNow);
    bool Expired() const;
    std::chrono::nanoseconds Left() const;  // 0 once expired

private:
    std::chrono::steady_clock::time_point mEnd;
};

// Stop watch. Starting again goes on from the accumulated time. Any thread may use it.
class cStopWatch {
public:
    void Start();
    void Stop();
    void Reset();  // time 0; goes on running if it runs
    void StartFromZero();
    double GetElapsedSeconds() const;

private:
    std::chrono::steady_clock::duration Elapsed() const;

    mutable std::mutex mLock;
    bool mRunning = false;
    std::chrono::steady_clock::time_point mStart{};
    std::chrono::steady_clock::duration mAccumulated{};
};

}  // namespace orvista
