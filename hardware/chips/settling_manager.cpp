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
    return std::max(static_cast<std::uint32_t>(seconds * 1e6 + 0.5), 1u);
}

// The counter wraps after 71 minutes: what counts is the distance.
std::int32_t Left(std::uint32_t deadline) {
    return static_cast<std::int32_t>(deadline - Counter());
}

}  // namespace

cSettlingMgr& Settling() {
    static cSettlingMgr manager;
    return manager;
}

void cSettlingMgr::wait(double seconds) {
    WaitUntil(Counter() + Ticks(seconds));
}

void cSettlingMgr::WaitUntil(std::uint32_t deadline) {
    std::int32_t left = Left(deadline);
    cDeadline standstill(20ms);  // a counter that stands still must not hold the instrument
    while (left > 0 && !standstill.Expired()) {
        // Short naps: the board's clock may run faster than ours.
        if (left > 50) Os::Sleep(50us);
        const std::int32_t before = left;
        left = Left(deadline);
        if (left != before) standstill = cDeadline(20ms);
        if (Os::StopRequested()) return;
    }
}

void cSettlingMgr::addSettling(double seconds) {
    const std::uint32_t now = Counter();
    const std::uint32_t wanted = now + Ticks(seconds);
    std::int64_t pending = mDeadline;
    const auto isLater = [&] {
        return pending < 0 || static_cast<std::int32_t>(wanted - static_cast<std::uint32_t>(pending)) > 0;
    };
    while (isLater() && !mDeadline.compare_exchange_weak(pending, wanted)) {
    }
}

bool cSettlingMgr::isSettled() {
    std::int64_t pending = mDeadline;
    if (pending < 0) return true;
    if (Left(static_cast<std::uint32_t>(pending)) > 0) return false;
    return mDeadline.compare_exchange_strong(pending, -1);  // unless a later one was noted meanwhile
}

void cSettlingMgr::waitSettled() {
    for (std::int64_t pending; (pending = mDeadline) >= 0;) {
        WaitUntil(static_cast<std::uint32_t>(pending));
        if (Os::StopRequested()) return;
        mDeadline.compare_exchange_strong(pending, -1);
    }
}

}  // namespace orvista
