#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
/// A digit of four bits of a pattern. The last three can be shown but not entered.
enum class eHexVal { zero, one, two, three, four, five, six, seven, eight, nine, a, b, c, d, e, f, any, mixed, beyond };
inline constexpr tEnumEntry hexValValues[] = {
    {eHexVal::f, {9211, "F"}, "f"},
    {eHexVal::e, {9212, "E"}, "e"},
    {eHexVal::d, {9213, "D"}, "d"},
    {eHexVal::c, {9214, "C"}, "c"},
    {eHexVal::b, {9215, "B"}, "b"},
    {eHexVal::a, {9216, "A"}, "a"},
    {eHexVal::nine, {9217, "9"}, "9"},
    {eHexVal::eight, {9218, "8"}, "8"},
    {eHexVal::seven, {9219, "7"}, "7"},
    {eHexVal::six, {9220, "6"}, "6"},
    {eHexVal::five, {9221, "5"}, "5"},
    {eHexVal::four, {9222, "4"}, "4"},
    {eHexVal::three, {9223, "3"}, "3"},
    {eHexVal::two, {9224, "2"}, "2"},
    {eHexVal::one, {9225, "1"}, "1"},
    {eHexVal::zero, {9226, "0"}, "0"},
    {eHexVal::any, {9227, "X"}, "x"},
    {eHexVal::mixed, {9228, "$"}, "wild"},
    {eHexVal::beyond, text::empty, "none"},
};
constexpr tEnumTable Values(eHexVal) {
    return hexValValues;
}
// clang-format on

}  // namespace orvista
