#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eTimeRef { left, center, right };
inline constexpr tEnumEntry timeRefValues[] = {
    {eTimeRef::left, {3411, "Left"}, "left"},
    {eTimeRef::center, {3412, "Center"}, "center"},
    {eTimeRef::right, {3413, "Right"}, "right"},
};
constexpr tEnumTable Values(eTimeRef) {
    return timeRefValues;
}
// clang-format on

}  // namespace orvista
