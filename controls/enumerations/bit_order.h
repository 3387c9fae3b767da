/*
 * Pairs the two orders in which bits can be sent with their texts, which callers reach through
 * Values.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eBitOrder { msbFirst, lsbFirst };
inline constexpr tEnumEntry bitOrderValues[] = {
    {eBitOrder::msbFirst, "MSB", "msb"},
    {eBitOrder::lsbFirst, "LSB", "lsb"},
};
constexpr tEnumTable Values(eBitOrder) {
    return bitOrderValues;
}
// clang-format on

}  // namespace orvista
