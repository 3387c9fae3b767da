#pragma once

// Waits until analog hardware has settled. Time is the board's own microsecond counter, so waits follow its clock.

#include <atomic>
#include <cstdint>

namespace orvista {

class cSettlingMgr {
public:
    // Wait at once.
    void wait(double seconds);
    void waitMilliseconds(double milliseconds) { wait(milliseconds * 1e-3); }
    void waitMicroseconds(double microseconds) { wait(microseconds * 1e-6); }

    // Note what was switched now; the start of an acquisition waits for the latest of all deadlines.
    void addSettling(double seconds);
    bool isSettled();
    void waitSettled();

private:
    void WaitUntil(std::uint32_t deadline);

    std::atomic<std::int64_t> mDeadline = -1;  // counter value; -1: nothing is pending
};

cSettlingMgr& Settling();

}  // namespace orvista
