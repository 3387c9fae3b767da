#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eA429Speed { high, low, user };
inline constexpr tEnumEntry a429SpeedValues[] = {
    {eA429Speed::high, {9281, "High"}, "high"},
    {eA429Speed::low, {9282, "Low"}, "low"},
    {eA429Speed::user, {9283, "User Defined"}, "user"},
};
constexpr tEnumTable Values(eA429Speed) {
    return a429SpeedValues;
}
/// In bits a second; 0 when the user sets the rate.
constexpr int BitsPerSecond(eA429Speed speed) {
    return speed == eA429Speed::high ? 100000 : speed == eA429Speed::low ? 12500 : 0;
}

enum class eA429SigType { lineA, lineB, differential };
inline constexpr tEnumEntry a429SigTypeValues[] = {
    {eA429SigType::lineA, {9284, "Line A"}, "lineA", "LINEA"},
    {eA429SigType::lineB, {9285, "Line B"}, "lineB", "LINEB"},
    {eA429SigType::differential, {9286, "Differential"}, "diff"},
};
constexpr tEnumTable Values(eA429SigType) {
    return a429SigTypeValues;
}

enum class eA429Trigger { wordStart, wordStop, label, labelRange, labelAndBits, parityError, wordError, gapError,
    wordOrGapError, allErrors, allBits, all0Bits, all1Bits };
inline constexpr tEnumEntry a429TriggerValues[] = {
    {eA429Trigger::wordStart, {9287, "Word Start"}, "wordStart", "WORDSTART"},
    {eA429Trigger::wordStop, {9288, "Word Stop"}, "wordStop", "WORDSTOP"},
    {eA429Trigger::label, {9289, "Label"}, "label"},
    {eA429Trigger::labelAndBits, {9290, "Label + Bits"}, "labelPlusBits", "LABELBITS"},
    {eA429Trigger::labelRange, {9291, "Label Range"}, "labelRange", "LABELRANGE"},
    {eA429Trigger::parityError, {9292, "Parity Error"}, "parityError"},
    {eA429Trigger::wordError, {9293, "Word Error"}, "wordError", "WORDERROR"},
    {eA429Trigger::gapError, {9294, "Gap Error"}, "gapError"},
    {eA429Trigger::wordOrGapError, {9295, "Word or Gap Error"}, "wordOrGapError", "WORDORGAP"},
    {eA429Trigger::allErrors, {9296, "All Errors"}, "allError", "ALLERROR"},
    {eA429Trigger::allBits, {9297, "All Bits"}, "allBits"},
    {eA429Trigger::all0Bits, {9298, "All 0 Bits"}, "allZeroBits"},
    {eA429Trigger::all1Bits, {9299, "All 1 Bits"}, "allOneBits", "ALLONEBITS"},
};
constexpr tEnumTable Values(eA429Trigger) {
    return a429TriggerValues;
}

enum class eA429Format { labelSdiDataSsm, labelDataSsm, labelData };
inline constexpr tEnumEntry a429FormatValues[] = {
    {eA429Format::labelSdiDataSsm, {9300, "Label/SDI/Data/SSM"}, "labelSdiDataSsm", "SDIDATASSM"},
    {eA429Format::labelDataSsm, {9301, "Label/Data/SSM"}, "labelDataSsm", "DATASSM"},
    {eA429Format::labelData, {9302, "LabelData"}, "labelData", "DATA"},
};
constexpr tEnumTable Values(eA429Format) {
    return a429FormatValues;
}

enum class eA429SelToDef { sdi, data, ssm };
inline constexpr tEnumEntry a429SelToDefValues[] = {
    {eA429SelToDef::sdi, {9303, "SDI"}, "sdi"},
    {eA429SelToDef::data, {9304, "Data"}, "data"},
    {eA429SelToDef::ssm, {9305, "SSM"}, "ssm"},
};
constexpr tEnumTable Values(eA429SelToDef) {
    return a429SelToDefValues;
}
// clang-format on

}  // namespace orvista
