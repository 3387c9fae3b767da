/*
 * Lists the time modes for menus, with XY shown before Roll although roll has the lower value, 1
 * against 2.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eTimeMode { normal, roll, xy };
inline constexpr tEnumEntry timeModeValues[] = {
    {eTimeMode::normal, "Normal", "normal", "MAIN"},
    {eTimeMode::xy, "XY", "xy"},
    {eTimeMode::roll, "Roll", "roll"},
};
constexpr tEnumTable Values(eTimeMode) {
    return timeModeValues;
}
// clang-format on

}  // namespace orvista
