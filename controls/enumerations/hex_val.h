#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
// A digit of four bits of a pattern. The last three can be shown but not entered.
enum class eHexVal { zero, one, two, three, four, five, six, seven, eight, nine, a, b, c, d, e, f, any, mixed, beyond };
inline constexpr tEnumEntry hexValValues[] = {
    {eHexVal::f, "F", "f"},
    {eHexVal::e, "E", "e"},
    {eHexVal::d, "D", "d"},
    {eHexVal::c, "C", "c"},
    {eHexVal::b, "B", "b"},
    {eHexVal::a, "A", "a"},
    {eHexVal::nine, "9", "9"},
    {eHexVal::eight, "8", "8"},
    {eHexVal::seven, "7", "7"},
    {eHexVal::six, "6", "6"},
    {eHexVal::five, "5", "5"},
    {eHexVal::four, "4", "4"},
    {eHexVal::three, "3", "3"},
    {eHexVal::two, "2", "2"},
    {eHexVal::one, "1", "1"},
    {eHexVal::zero, "0", "0"},
    {eHexVal::any, "X", "x"},
    {eHexVal::mixed, "$", "wild"},
    {eHexVal::beyond, text::empty, "none"},
};
constexpr tEnumTable Values(eHexVal) {
    return hexValValues;
}
// clang-format on

}  // namespace orvista
