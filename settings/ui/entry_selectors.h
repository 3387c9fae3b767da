/*
 * Defines the choices for entering bits, sequence terms and CAN or LIN data, with the texts for
 * each. Every enumeration has a table and an overload of Values that returns it. The argument of
 * Values serves only to pick the overload by its type, so a new enumeration needs both a table and
 * an overload.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eStateBit { low, high, any, rising, falling };
inline constexpr tEnumEntry stateBitValues[] = {
    {eStateBit::low, "0", "0"},
    {eStateBit::high, "1", "1"},
    {eStateBit::any, "X", "x"},
    {eStateBit::rising, "R", "r"},
    {eStateBit::falling, "F", "f"},
};
constexpr tEnumTable Values(eStateBit) {
    return stateBitValues;
}

enum class eSequenceTerm { pattern1, pattern2, edge1, edge2, time, count };
// Count stands before Time here but after it in the enumeration. Look rows up by their value:
// taking the enumerator as an index would swap the two.
inline constexpr tEnumEntry sequenceTermValues[] = {
    {eSequenceTerm::pattern1, "P1", "p1"},
    {eSequenceTerm::pattern2, "P2", "p2"},
    {eSequenceTerm::edge1, "E1", "e1"},
    {eSequenceTerm::edge2, "E2", "e2"},
    {eSequenceTerm::count, "Count", "count"},
    {eSequenceTerm::time, "Time", "time"},
};
constexpr tEnumTable Values(eSequenceTerm) {
    return sequenceTermValues;
}

// Which part of a CAN frame is entered, and how.
enum class eSelToDef { idHex, dataHex, idBinary, dataBinary };
// Here too the order differs from the enumeration: idBinary is the second row but the third
// enumerator.
inline constexpr tEnumEntry selToDefValues[] = {
    {eSelToDef::idHex, "Hex", "addrHex"},
    {eSelToDef::idBinary, "Binary", "addrBin"},
    {eSelToDef::dataHex, "Data - Hex", "dataHex"},
    {eSelToDef::dataBinary, "Data - Binary", "dataBin"},
};
constexpr tEnumTable Values(eSelToDef) {
    return selToDefValues;
}

enum class eLinSelToDef { hex, binary };
inline constexpr tEnumEntry linSelToDefValues[] = {
    {eLinSelToDef::hex, "Data (Hex)", "hex"},
    {eLinSelToDef::binary, "Data (Binary)", "bin"},
};
constexpr tEnumTable Values(eLinSelToDef) {
    return linSelToDefValues;
}
// clang-format on

}  // namespace orvista
