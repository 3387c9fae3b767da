#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
/// How long a pulse or an edge lasts, compared with the times that are set.
enum class eTimeQual { none, lessThan, greaterThan, inRange };
inline constexpr tEnumEntry timeQualValues[] = {
    {eTimeQual::none, {3608, "None"}, "none"},
    {eTimeQual::lessThan, {3609, "<"}, "lt", "LESSthan"},
    {eTimeQual::greaterThan, {3610, ">"}, "gt", "GREaterthan"},
    {eTimeQual::inRange, {3611, "><"}, "inRng", "RANGe"},
};
constexpr tEnumTable Values(eTimeQual) {
    return timeQualValues;
}
// clang-format on

}  // namespace orvista
