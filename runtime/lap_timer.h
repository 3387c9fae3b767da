#pragma once

// How long a routine takes, over many runs:
//
//     static cLapTimer sLaps("edges");
//     const cLapTimer::cScopedLap lap(sLaps);

#include <chrono>
#include <cstdint>
#include <limits>
#include <mutex>
#include <string>

namespace orvista {

class cLapTimer {
public:
    struct tLaps {
        std::uint32_t count = 0;
        std::chrono::nanoseconds shortest = std::chrono::nanoseconds::max();
        std::chrono::nanoseconds longest = std::chrono::nanoseconds::min();
        std::chrono::nanoseconds total{0};
    };

    class cScopedLap {
    public:
        explicit cScopedLap(cLapTimer& timer) : mTimer(timer), mStart(std::chrono::steady_clock::now()) {}
        ~cScopedLap() { mTimer.Add(std::chrono::steady_clock::now() - mStart); }
        cScopedLap(const cScopedLap&) = delete;
        cScopedLap& operator=(const cScopedLap&) = delete;

    private:
        cLapTimer& mTimer;
        const std::chrono::steady_clock::time_point mStart;
    };

    explicit cLapTimer(const char* name);  // a text that outlives the timer
    ~cLapTimer();
    cLapTimer(const cLapTimer&) = delete;
    cLapTimer& operator=(const cLapTimer&) = delete;

    void Add(std::chrono::nanoseconds lap);
    tLaps Laps() const;
    static void ResetAll();
    static std::string Report();  // a line for each timer that has run, the most expensive first

private:
    const char* mName;
    mutable std::mutex mLock;
    tLaps mLaps;
};

}  // namespace orvista
