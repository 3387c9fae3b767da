#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eI2sDataAlignment { standard, left, right };
inline constexpr tEnumEntry i2sDataAlignmentValues[] = {
    {eI2sDataAlignment::standard, {9248, "I2S"}, "i2s"},
    {eI2sDataAlignment::left, {9249, "LJ"}, "lj"},
    {eI2sDataAlignment::right, {9250, "RJ"}, "rj"},
};
constexpr tEnumTable Values(eI2sDataAlignment) {
    return i2sDataAlignmentValues;
}

/// The channel that is sent while word select is low.
enum class eI2sWsPolarity { left, right };
inline constexpr tEnumEntry i2sWsPolarityValues[] = {
    {eI2sWsPolarity::left, {9251, "Left"}, "left"},
    {eI2sWsPolarity::right, {9252, "Right"}, "right"},
};
constexpr tEnumTable Values(eI2sWsPolarity) {
    return i2sWsPolarityValues;
}

enum class eI2sAudioChan { either, right, left };
inline constexpr tEnumEntry i2sAudioChanValues[] = {
    {eI2sAudioChan::left, {9253, "Left"}, "left"},
    {eI2sAudioChan::right, {9254, "Right"}, "right"},
    {eI2sAudioChan::either, {9255, "Either"}, "either"},
};
constexpr tEnumTable Values(eI2sAudioChan) {
    return i2sAudioChanValues;
}

enum class eI2sTrigger { equal, notEqual, lessThan, greaterThan, inRange, outOfRange, increasing, decreasing, error };
inline constexpr tEnumEntry i2sTriggerValues[] = {
    {eI2sTrigger::equal, {9256, "="}, "equal"},
    {eI2sTrigger::notEqual, {9257, "!="}, "notEqual"},
    {eI2sTrigger::lessThan, {9258, "<"}, "lt", "LESSthan"},
    {eI2sTrigger::greaterThan, {9259, ">"}, "gt", "GREaterthan"},
    {eI2sTrigger::inRange, {9260, "><"}, "inRng", "INRange"},
    {eI2sTrigger::outOfRange, {9261, "<>"}, "outRng", "OUTRange"},
    {eI2sTrigger::increasing, {9262, "Increasing value"}, "incVal"},
    {eI2sTrigger::decreasing, {9263, "Decreasing value"}, "decVal"},
    {eI2sTrigger::error, {9264, "Error"}, "error"},
};
constexpr tEnumTable Values(eI2sTrigger) {
    return i2sTriggerValues;
}

/// Which of the words that a trigger compares is entered bit by bit.
enum class eI2sBitsDefine { greaterThan, lessThan, data, armedAbove, armedBelow, triggerAbove, triggerBelow };
inline constexpr tEnumEntry i2sBitsDefineValues[] = {
    {eI2sBitsDefine::greaterThan, {9265, ">"}, "gt"},
    {eI2sBitsDefine::lessThan, {9266, "<"}, "lt"},
    {eI2sBitsDefine::data, {9267, "Data"}, "data"},
    {eI2sBitsDefine::armedAbove, {9268, "Armed >="}, "armedGt"},
    {eI2sBitsDefine::armedBelow, {9269, "Armed <="}, "armedLt"},
    {eI2sBitsDefine::triggerAbove, {9270, "Trigger >="}, "trigGt"},
    {eI2sBitsDefine::triggerBelow, {9271, "Trigger <="}, "trigLt"},
};
constexpr tEnumTable Values(eI2sBitsDefine) {
    return i2sBitsDefineValues;
}
// clang-format on

}  // namespace orvista
