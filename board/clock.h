#pragma once

// The board's one clock. Everything that the board does in time follows it, so a test may run it faster or stop it.

#include <cstdint>

namespace board {

using Time = std::int64_t;  // ticks of 312.5 fs, the instrument's own unit of time

constexpr Time second = 3'200'000'000'000;
constexpr Time millisecond = second / 1000;
constexpr Time microsecond = second / 1'000'000;
constexpr Time nanosecond = second / 1'000'000'000;

constexpr double Seconds(Time time) {
    return static_cast<double>(time) / static_cast<double>(second);
}
constexpr Time FromSeconds(double seconds) {
    return static_cast<Time>(seconds * static_cast<double>(second));
}

class Clock {
public:
    Clock();
    Time Now() const;
    double Speed() const { return mSpeed; }
    void SetSpeed(double speed);  // board seconds per real second; 0 stops the clock
    void Advance(Time time) { mBase += time; }

    // As long as it lives, it is the same instant. Then it is as late as it would be without it.
    class Instant {
    public:
        explicit Instant(Clock& clock);
        ~Instant() { mClock.mRests = mRested; }
        Instant(const Instant&) = delete;
        Instant& operator=(const Instant&) = delete;

    private:
        Clock& mClock;
        const bool mRested;
    };

private:
    Time mBase = 0;           // board time at mSince
    std::int64_t mSince = 0;  // real time in ns
    double mSpeed = 1;
    bool mRests = false;
};

}  // namespace board
