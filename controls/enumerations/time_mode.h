#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eTimeMode { normal, roll, xy };
inline constexpr tEnumEntry timeModeValues[] = {
    {eTimeMode::normal, {3408, "Normal"}, "normal", "MAIN"},
    {eTimeMode::xy, {3409, "XY"}, "xy"},
    {eTimeMode::roll, {3410, "Roll"}, "roll"},
};
constexpr tEnumTable Values(eTimeMode) {
    return timeModeValues;
}
// clang-format on

}  // namespace orvista
