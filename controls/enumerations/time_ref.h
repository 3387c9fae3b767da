/*
 * Lists the places of the time reference, with rows in the same order as the enumerators, from
 * left to right.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eTimeRef { left, center, right };
inline constexpr tEnumEntry timeRefValues[] = {
    {eTimeRef::left, "Left", "left"},
    {eTimeRef::center, "Center", "center"},
    {eTimeRef::right, "Right", "right"},
};
constexpr tEnumTable Values(eTimeRef) {
    return timeRefValues;
}
// clang-format on

}  // namespace orvista
