#pragma once

// rr_...: equivalent time. Each acquisition of a repeating signal adds its samples to a record with finer places.
// Without points there is no such record, and the next one begins empty.

#include <bit>
#include <cstdint>

namespace reg {

// rr_resolution: the smallest step between two places is 10 ps, or 2, 4 or 8 times less.
inline constexpr int finestStepPs = 10;

// rr_scale_main: steps between two places, m x 2^e with m = 1, 5 or 25. Others count as 1.
constexpr std::uint32_t RepetitiveScale(std::uint32_t steps) {
    const int doublings = steps == 0 ? 0 : std::countr_zero(steps);
    const std::uint32_t rest = steps >> doublings;
    if (rest != 1 && rest != 5 && rest != 25) return 8;
    return static_cast<std::uint32_t>(4 * doublings) + (rest == 1 ? 8 : rest == 5 ? 10 : 11);
}
constexpr std::uint32_t StepsOfScale(std::uint32_t code) {
    if (code < 8) return 1;
    constexpr std::uint32_t factors[] = {1, 1, 5, 25};
    return factors[code % 4] << (code / 4 - 2);
}

}  // namespace reg
