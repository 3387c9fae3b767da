#pragma once

#include <cstdint>

namespace orvista {

// The drivers count time in whole ticks of 312.5 fs: every sample period, delay and window edge is exact in them.
using tTicks = std::int64_t;
inline constexpr double kTick = 3.125e-13;  // seconds

// Rounds to the nearest value, halves away from zero.
constexpr tTicks ToTicks(double seconds, double tick = kTick) {
    const double count = seconds / tick;
    return static_cast<tTicks>(count < 0 ? count - 0.5 : count + 0.5);
}
constexpr double ToSeconds(tTicks ticks) {
    return static_cast<double>(ticks) * kTick;
}

}  // namespace orvista
