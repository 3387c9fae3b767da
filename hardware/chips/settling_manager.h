#pragma once

// Waits until analog hardware has settled. Time is the board's own microsecond counter, so waits follow its clock.

#include <atomic>
#include <cstdint>

namespace orvista {

class cSettlingMgr {
public:
    // Wait at once.
    void Wait(double seconds);
    void WaitMilliseconds(double milliseconds) { Wait(milliseconds * 1e-3); }
    void WaitMicroseconds(double microseconds) { Wait(microseconds * 1e-6); }

    // Note what was switched now; the start of an acquisition waits for the latest of all deadlines.
    void AddSettling(double seconds);
    bool IsSettled();
    void WaitSettled();

private:
    void WaitUntil(std::uint32_t deadline);

    // The counter's value when the latest deadline was noted, and above it the microseconds from then on. Nobody may
    // ask for hours, in which the counter wraps; 0: nothing is pending.
    std::atomic<std::uint64_t> mPending = 0;
};

cSettlingMgr& Settling();

// Of times up to an hour, on the same counter.
class cBoardWatch {
public:
    cBoardWatch();
    double Seconds() const;

private:
    const std::uint32_t mStart;
};

}  // namespace orvista
