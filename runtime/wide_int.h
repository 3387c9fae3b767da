#pragma once

// Exact integers for positions in sample units, where 64 bits overflow and doubles lose the last sample.
// The operators are the compiler's own; here stand only the few operations that it lacks.

#include <bit>
#include <cstdint>

namespace orvista {

__extension__ typedef __int128 tWideInt;
__extension__ typedef unsigned __int128 tWideUint;

constexpr tWideInt WideProduct(std::int64_t a, std::int64_t b) {
    return static_cast<tWideInt>(a) * b;
}

struct tWideDivision {
    tWideInt quotient;  // truncated towards zero
    tWideInt remainder;
};

// Division by zero gives all ones instead of ending the program.
constexpr tWideDivision WideDivMod(tWideInt a, tWideInt b) {
    if (b == 0) return {-1, -1};
    return {a / b, a % b};
}

// The multiple of m nearest to x; exactly half goes away from zero.
constexpr tWideInt WideRoundToMultiple(tWideInt x, tWideInt m) {
    if (m == 0) return x;
    if (m < 0) m = -m;
    const tWideInt magnitude = x < 0 ? -x : x;
    const tWideInt rest = magnitude % m;
    const tWideInt rounded = magnitude - rest + (2 * rest >= m ? m : 0);
    return x < 0 ? -rounded : rounded;
}

// Index of the highest set bit, -1 for zero.
constexpr int WideHighestBit(tWideUint x) {
    const auto high = static_cast<std::uint64_t>(x >> 64);
    return high != 0 ? 63 + std::bit_width(high) : std::bit_width(static_cast<std::uint64_t>(x)) - 1;
}

}  // namespace orvista
