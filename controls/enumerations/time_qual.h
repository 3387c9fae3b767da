#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// How long a pulse or an edge lasts, compared with the times that are set.
enum class eTimeQual { none, lessThan, greaterThan, inRange };
inline constexpr tEnumEntry timeQualValues[] = {
    {eTimeQual::none, "None", "none"},
    {eTimeQual::lessThan, "<", "lt", "LESSthan"},
    {eTimeQual::greaterThan, ">", "gt", "GREaterthan"},
    {eTimeQual::inRange, "><", "inRng", "RANGe"},
};
constexpr tEnumTable Values(eTimeQual) {
    return timeQualValues;
}
// clang-format on

}  // namespace orvista
