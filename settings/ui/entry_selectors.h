#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eStateBit { low, high, any, rising, falling };
inline constexpr tEnumEntry stateBitValues[] = {
    {eStateBit::low, {9400, "0"}, "0"},
    {eStateBit::high, {9401, "1"}, "1"},
    {eStateBit::any, {9402, "X"}, "x"},
    {eStateBit::rising, {9403, "R"}, "r"},
    {eStateBit::falling, {9404, "F"}, "f"},
};
constexpr tEnumTable Values(eStateBit) {
    return stateBitValues;
}

enum class eEdgeBit { rising, falling, none };
inline constexpr tEnumEntry edgeBitValues[] = {
    {eEdgeBit::rising, {9405, "R"}, "r"},
    {eEdgeBit::falling, {9406, "F"}, "f"},
    {eEdgeBit::none, {9407, "X"}, "x"},
};
constexpr tEnumTable Values(eEdgeBit) {
    return edgeBitValues;
}

enum class eSequenceTerm { pattern1, pattern2, edge1, edge2, time, count };
inline constexpr tEnumEntry sequenceTermValues[] = {
    {eSequenceTerm::pattern1, {9408, "P1"}, "p1"},
    {eSequenceTerm::pattern2, {9409, "P2"}, "p2"},
    {eSequenceTerm::edge1, {9410, "E1"}, "e1"},
    {eSequenceTerm::edge2, {9411, "E2"}, "e2"},
    {eSequenceTerm::count, {9412, "Count"}, "count"},
    {eSequenceTerm::time, {9413, "Time"}, "time"},
};
constexpr tEnumTable Values(eSequenceTerm) {
    return sequenceTermValues;
}

enum class eSequenceState { find, trigger, reset };
inline constexpr tEnumEntry sequenceStateValues[] = {
    {eSequenceState::find, {9414, "Find"}, "find"},
    {eSequenceState::trigger, {9415, "Trigger"}, "trigger"},
    {eSequenceState::reset, {9416, "Reset"}, "reset"},
};
constexpr tEnumTable Values(eSequenceState) {
    return sequenceStateValues;
}

/// Which part of a CAN frame is entered, and how.
enum class eSelToDef { idHex, dataHex, idBinary, dataBinary };
inline constexpr tEnumEntry selToDefValues[] = {
    {eSelToDef::idHex, {9417, "Hex"}, "addrHex"},
    {eSelToDef::idBinary, {9418, "Binary"}, "addrBin"},
    {eSelToDef::dataHex, {9419, "Data - Hex"}, "dataHex"},
    {eSelToDef::dataBinary, {9420, "Data - Binary"}, "dataBin"},
};
constexpr tEnumTable Values(eSelToDef) {
    return selToDefValues;
}

enum class eLinSelToDef { hex, binary };
inline constexpr tEnumEntry linSelToDefValues[] = {
    {eLinSelToDef::hex, {9421, "Data (Hex)"}, "hex"},
    {eLinSelToDef::binary, {9422, "Data (Binary)"}, "bin"},
};
constexpr tEnumTable Values(eLinSelToDef) {
    return linSelToDefValues;
}

enum class eBitsViewMode { binary, hex };
inline constexpr tEnumEntry bitsViewModeValues[] = {
    {eBitsViewMode::binary, {9423, "Bin"}, "bin"},
    {eBitsViewMode::hex, {9424, "Hex"}, "hex"},
};
constexpr tEnumTable Values(eBitsViewMode) {
    return bitsViewModeValues;
}
// clang-format on

}  // namespace orvista
