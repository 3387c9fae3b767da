/*
 * Board time is a base in ticks plus the real nanoseconds since mSince, scaled by the speed; a new
 * speed or an Instant first moves the base up to now.
 */
#include "board/clock.h"

#include <chrono>

namespace board {
namespace {

std::int64_t RealNanoseconds() {
    using namespace std::chrono;
    return duration_cast<nanoseconds>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

Clock::Clock() : mSince(RealNanoseconds()) {}

Time Clock::Now() const {
    if (mSpeed == 0 || mRests) return mBase;
    const std::int64_t elapsed = RealNanoseconds() - mSince;
    if (mSpeed == 1) return mBase + elapsed * nanosecond;
    return mBase + static_cast<Time>(static_cast<double>(elapsed) * mSpeed * static_cast<double>(nanosecond));
}

void Clock::SetSpeed(double speed) {
    // Must come first: Now() still needs the old speed and mSince, or time already passed would
    // count at the new speed.
    mBase = Now();
    mSince = RealNanoseconds();
    mSpeed = speed;
}

Clock::Instant::Instant(Clock& clock) : mClock(clock), mRested(clock.mRests) {
    clock.SetSpeed(clock.mSpeed);
    clock.mRests = true;
}

}  // namespace board
