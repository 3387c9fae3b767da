/*
 * Names the settings of an ARINC 429 bus: speed, signal, conditions for trigger and search, and
 * how a word is split into fields. Values and Conditions are overloads chosen by the enum type
 * alone, while BitsPerSecond depends on the value it is given.
 */
#pragma once

#include "controls/enumerations/bus_condition.h"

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
    // A bit lasts 10 us at high speed and 80 us at low speed. The 0 for user is no rate, so it
    // must not be divided by.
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
namespace conditions {
// labelAndBits stands before labelRange here but after it in the enum, so a value is no index into
// this table. labelRange has a range in place of an address and is for triggers only, as are the
// word start, word stop and three bit rows.
inline constexpr tBusCondition ofA429[] = {
    {{eA429Trigger::wordStart, "Word Start", "wordStart", "WORDSTART"}, trigger},
    {{eA429Trigger::wordStop, "Word Stop", "wordStop", "WORDSTOP"}, trigger},
    {{eA429Trigger::label, "Label", "label"}, both, {address}},
    {{eA429Trigger::labelAndBits, "Label + Bits", "labelPlusBits", "LABELBITS"}, both, {address, data}},
    {{eA429Trigger::labelRange, "Label Range", "labelRange", "LABELRANGE"}, trigger, {range}},
    {{eA429Trigger::parityError, "Parity Error", "parityError"}, both},
    {{eA429Trigger::wordError, "Word Error", "wordError", "WORDERROR"}, both},
    {{eA429Trigger::gapError, "Gap Error", "gapError"}, both},
    {{eA429Trigger::wordOrGapError, "Word or Gap Error", "wordOrGapError", "WORDORGAP"}, both},
    {{eA429Trigger::allErrors, "All Errors", "allError", "ALLERROR"}, both},
    {{eA429Trigger::allBits, "All Bits", "allBits"}, trigger},
    {{eA429Trigger::all0Bits, "All 0 Bits", "allZeroBits"}, trigger},
    {{eA429Trigger::all1Bits, "All 1 Bits", "allOneBits", "ALLONEBITS"}, trigger},
};
}  // namespace conditions
constexpr tBusConditions Conditions(eA429Trigger) {
    return conditions::ofA429;
}

enum class eA429Format { labelSdiDataSsm, labelDataSsm, labelData };
// The fewer fields a format names, the more of the 32-bit word is left for data. Label and parity
// take 9 bits, SDI and SSM 2 each: that leaves 19 bits with both, 21 with SSM alone and 23 with
// neither.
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
