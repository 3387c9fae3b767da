#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eA429Speed { high, low, user };
inline constexpr tEnumEntry a429SpeedValues[] = {
    {eA429Speed::high, "High", "high"},
    {eA429Speed::low, "Low", "low"},
    {eA429Speed::user, "User Defined", "user"},
};
constexpr tEnumTable Values(eA429Speed) {
    return a429SpeedValues;
}
// In bits a second; 0 when the user sets the rate.
constexpr int BitsPerSecond(eA429Speed speed) {
    return speed == eA429Speed::high ? 100000 : speed == eA429Speed::low ? 12500 : 0;
}

enum class eA429SigType { lineA, lineB, differential };
inline constexpr tEnumEntry a429SigTypeValues[] = {
    {eA429SigType::lineA, "Line A", "lineA", "LINEA"},
    {eA429SigType::lineB, "Line B", "lineB", "LINEB"},
    {eA429SigType::differential, "Differential", "diff"},
};
constexpr tEnumTable Values(eA429SigType) {
    return a429SigTypeValues;
}

enum class eA429Trigger { wordStart, wordStop, label, labelRange, labelAndBits, parityError, wordError, gapError,
    wordOrGapError, allErrors, allBits, all0Bits, all1Bits };
inline constexpr tEnumEntry a429TriggerValues[] = {
    {eA429Trigger::wordStart, "Word Start", "wordStart", "WORDSTART"},
    {eA429Trigger::wordStop, "Word Stop", "wordStop", "WORDSTOP"},
    {eA429Trigger::label, "Label", "label"},
    {eA429Trigger::labelAndBits, "Label + Bits", "labelPlusBits", "LABELBITS"},
    {eA429Trigger::labelRange, "Label Range", "labelRange", "LABELRANGE"},
    {eA429Trigger::parityError, "Parity Error", "parityError"},
    {eA429Trigger::wordError, "Word Error", "wordError", "WORDERROR"},
    {eA429Trigger::gapError, "Gap Error", "gapError"},
    {eA429Trigger::wordOrGapError, "Word or Gap Error", "wordOrGapError", "WORDORGAP"},
    {eA429Trigger::allErrors, "All Errors", "allError", "ALLERROR"},
    {eA429Trigger::allBits, "All Bits", "allBits"},
    {eA429Trigger::all0Bits, "All 0 Bits", "allZeroBits"},
    {eA429Trigger::all1Bits, "All 1 Bits", "allOneBits", "ALLONEBITS"},
};
constexpr tEnumTable Values(eA429Trigger) {
    return a429TriggerValues;
}

enum class eA429Format { labelSdiDataSsm, labelDataSsm, labelData };
inline constexpr tEnumEntry a429FormatValues[] = {
    {eA429Format::labelSdiDataSsm, "Label/SDI/Data/SSM", "labelSdiDataSsm", "SDIDATASSM"},
    {eA429Format::labelDataSsm, "Label/Data/SSM", "labelDataSsm", "DATASSM"},
    {eA429Format::labelData, "LabelData", "labelData", "DATA"},
};
constexpr tEnumTable Values(eA429Format) {
    return a429FormatValues;
}

enum class eA429SelToDef { sdi, data, ssm };
inline constexpr tEnumEntry a429SelToDefValues[] = {
    {eA429SelToDef::sdi, "SDI", "sdi"},
    {eA429SelToDef::data, "Data", "data"},
    {eA429SelToDef::ssm, "SSM", "ssm"},
};
constexpr tEnumTable Values(eA429SelToDef) {
    return a429SelToDefValues;
}
// clang-format on

}  // namespace orvista
