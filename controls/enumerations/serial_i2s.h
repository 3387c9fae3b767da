/*
 * Describes the choices for I2S buses: how data is aligned, which channel word select stands for,
 * which channel is looked at, and how a word is compared to trigger or search. The settings are
 * plain value tables reached through Values. The comparisons go through Conditions instead,
 * because their rows also carry a use and the operands to enter.
 */
#pragma once

#include "controls/enumerations/bus_condition.h"

namespace orvista {

// clang-format off
enum class eI2sDataAlignment { standard, left, right };
inline constexpr tEnumEntry i2sDataAlignmentValues[] = {
    {eI2sDataAlignment::standard, "I2S", "i2s"},
    {eI2sDataAlignment::left, "LJ", "lj"},
    {eI2sDataAlignment::right, "RJ", "rj"},
};
constexpr tEnumTable Values(eI2sDataAlignment) {
    return i2sDataAlignmentValues;
}

// The channel that is sent while word select is low.
enum class eI2sWsPolarity { left, right };
inline constexpr tEnumEntry i2sWsPolarityValues[] = {
    {eI2sWsPolarity::left, "Left", "left"},
    {eI2sWsPolarity::right, "Right", "right"},
};
constexpr tEnumTable Values(eI2sWsPolarity) {
    return i2sWsPolarityValues;
}

// The numbers run opposite to the menu: either is 0 and left is 2, while the table begins with
// left and ends with either. A change to the order of the rows leaves the values as they are.
enum class eI2sAudioChan { either, right, left };
inline constexpr tEnumEntry i2sAudioChanValues[] = {
    {eI2sAudioChan::left, "Left", "left"},
    {eI2sAudioChan::right, "Right", "right"},
    {eI2sAudioChan::either, "Either", "either"},
};
constexpr tEnumTable Values(eI2sAudioChan) {
    return i2sAudioChanValues;
}

enum class eI2sTrigger { equal, notEqual, lessThan, greaterThan, inRange, outOfRange, increasing, decreasing, error };
namespace conditions {
// The operand follows from the kind of comparison: one data word for the four simple ones, a range
// for inRange and outOfRange. The increasing and decreasing conditions also take a range, and
// serve triggers alone. The error condition is for searches alone and has nothing to enter.
inline constexpr tBusCondition ofI2s[] = {
    {{eI2sTrigger::equal, "=", "equal"}, both, {data}},
    {{eI2sTrigger::notEqual, "!=", "notEqual"}, both, {data}},
    {{eI2sTrigger::lessThan, "<", "lt", "LESSthan"}, both, {data}},
    {{eI2sTrigger::greaterThan, ">", "gt", "GREaterthan"}, both, {data}},
    {{eI2sTrigger::inRange, "><", "inRng", "INRange"}, both, {range}},
    {{eI2sTrigger::outOfRange, "<>", "outRng", "OUTRange"}, both, {range}},
    {{eI2sTrigger::increasing, "Increasing value", "incVal"}, trigger, {range}},
    {{eI2sTrigger::decreasing, "Decreasing value", "decVal"}, trigger, {range}},
    {{eI2sTrigger::error, "Error", "error"}, search},
};
}  // namespace conditions
constexpr tBusConditions Conditions(eI2sTrigger) {
    return conditions::ofI2s;
}

// Which of the words that a trigger compares is entered bit by bit.
enum class eI2sBitsDefine { greaterThan, lessThan, data, armedAbove, armedBelow, triggerAbove, triggerBelow };
// Has its own rows for the armed and trigger levels, apart from the plain less-than and
// greater-than words.
inline constexpr tEnumEntry i2sBitsDefineValues[] = {
    {eI2sBitsDefine::greaterThan, ">", "gt"},
    {eI2sBitsDefine::lessThan, "<", "lt"},
    {eI2sBitsDefine::data, "Data", "data"},
    {eI2sBitsDefine::armedAbove, "Armed >=", "armedGt"},
    {eI2sBitsDefine::armedBelow, "Armed <=", "armedLt"},
    {eI2sBitsDefine::triggerAbove, "Trigger >=", "trigGt"},
    {eI2sBitsDefine::triggerBelow, "Trigger <=", "trigLt"},
};
constexpr tEnumTable Values(eI2sBitsDefine) {
    return i2sBitsDefineValues;
}
// clang-format on

}  // namespace orvista
