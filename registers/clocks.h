#pragma once

// clock_mode: what the connector for the 10 MHz reference does. A pulse of one of the lowest two bits moves its relay.

#include <cstdint>

namespace reg {

constexpr std::uint32_t clockRelay = 0x3, clockSource = 0xC;

enum ClockSource : std::uint32_t { ownClock = 0xC, clockPutOut = 0x4, clockFollowsInput = 0x8 };
constexpr std::uint32_t RelayPulse(ClockSource source) {
    return source == clockFollowsInput ? 1 : 2;
}

}  // namespace reg
