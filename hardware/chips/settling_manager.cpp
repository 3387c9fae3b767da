/*
 * Times waits by the board's 32-bit counter, read through the FPGA. A caller either waits at once
 * or notes a settling time; the notes merge into one atomic word that keeps the latest deadline,
 * and whoever checks or waits for it clears it. The word needs no lock, because it changes by
 * compare-and-exchange, which fails if another thread was faster.
 */
#include "hardware/chips/settling_manager.h"

#include <algorithm>
#include <chrono>

#include "hardware/chips/fpga.h"
#include "runtime/clocks.h"
#include "runtime/os_threads.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

std::uint32_t Counter() {
    return Fpga().ReadReg(reg::fpga::timer);
}

std::uint32_t Ticks(double seconds) {
    // Rounds to whole microseconds, but at least 1, so that a noted word is never 0, which would
    // mean that nothing is pending.
    return std::max(static_cast<std::uint32_t>(seconds * 1e6 + 0.5), 1u);
}

// The counter wraps after 71 minutes: what counts is the distance.
std::int32_t Left(std::uint32_t deadline) {
    // The signed difference works across the wrap: deadline 5 with the counter at 0xfffffffb
    // leaves 10.
    return static_cast<std::int32_t>(deadline - Counter());
}

struct tNoted {
    std::uint32_t at, length;

    explicit tNoted(std::uint64_t word) : at(static_cast<std::uint32_t>(word)), length(word >> 32) {}
    // Noted at 1000 for 500, it has 300 left at 1200 and 0 at 1500.
    std::uint32_t LeftAt(std::uint32_t now) const { return now - at < length ? length - (now - at) : 0; }
};

}  // namespace

cSettlingMgr& Settling() {
    static cSettlingMgr manager;
    return manager;
}

cBoardWatch::cBoardWatch() : mStart(Counter()) {}
double cBoardWatch::Seconds() const {
    return (Counter() - mStart) * 1e-6;
}

void cSettlingMgr::Wait(double seconds) {
    WaitUntil(Counter() + Ticks(seconds));
}

void cSettlingMgr::WaitUntil(std::uint32_t deadline) {
    std::int32_t left = Left(deadline);
    cDeadline standstill(20ms);  // a counter that stands still must not hold the instrument
    for (int looks = 0; left > 0 && !standstill.Expired(); ++looks) {
        // Short naps, and none at first: the board's clock may run much faster than ours.
        if (left > 50 && looks > 20) Os::Sleep(50us);
        const std::int32_t before = left;
        left = Left(deadline);
        // Movement of the counter renews the limit, so a wait may last far longer than 20 ms.
        if (left != before) standstill = cDeadline(20ms);
        if (Os::StopRequested()) return;
    }
}

void cSettlingMgr::AddSettling(double seconds) {
    const std::uint32_t length = Ticks(seconds);
    for (std::uint64_t pending = mPending;;) {
        const std::uint32_t now = Counter();
        // A pending deadline that is no earlier covers the new one. When the exchange fails it
        // reloads `pending`, and the comparison is made again.
        if (tNoted(pending).LeftAt(now) >= length) return;
        if (mPending.compare_exchange_weak(pending, std::uint64_t{length} << 32 | now)) return;
    }
}

bool cSettlingMgr::IsSettled() {
    std::uint64_t pending = mPending;
    if (pending == 0) return true;
    if (tNoted(pending).LeftAt(Counter()) > 0) return false;
    return mPending.compare_exchange_strong(pending, 0);  // unless a later one was noted meanwhile
}

void cSettlingMgr::WaitSettled() {
    // Loops because a later deadline may be noted during the wait; the exchange below then fails
    // and that one is waited for too.
    for (std::uint64_t pending; (pending = mPending) != 0;) {
        const tNoted noted(pending);
        if (noted.LeftAt(Counter()) > 0) WaitUntil(noted.at + noted.length);
        if (Os::StopRequested()) return;
        mPending.compare_exchange_strong(pending, 0);
    }
}

}  // namespace orvista
