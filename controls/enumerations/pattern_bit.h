#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class ePatternBit { low, high, any };
inline constexpr tEnumEntry patternBitValues[] = {
    {ePatternBit::low, "0", "0"},
    {ePatternBit::high, "1", "1"},
    {ePatternBit::any, "X", "x"},
};
constexpr tEnumTable Values(ePatternBit) {
    return patternBitValues;
}
// clang-format on

// A pattern of so many bits or digits, up to 80, each of which may have any value.
constexpr const char* AnyPattern(int length) {
    constexpr const char* longest = "XXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXXX";
    return longest + 80 - length;
}

}  // namespace orvista
