#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class SerialSignal { canHigh, canLow, rx, tx, canLowMinusHigh, canHighMinusLow, lin };
inline constexpr tEnumEntry serialSignalValues[] = {
    {SerialSignal::canHigh, {9687, "CAN_H"}, "canHigh"},
    {SerialSignal::canLow, {9688, "CAN_L"}, "canLow"},
    {SerialSignal::rx, {9689, "Rx"}, "rx"},
    {SerialSignal::tx, {9690, "Tx"}, "tx"},
    {SerialSignal::canLowMinusHigh, {9691, "Diff (L-H)"}, "canDiffLh", "DIFLH"},
    {SerialSignal::canHighMinusLow, {9692, "Diff (H-L)"}, "canDiffHl", "DIFHL"},
    {SerialSignal::lin, {9693, "LIN"}, "lin"},
};
constexpr tEnumTable Values(SerialSignal) {
    return serialSignalValues;
}

/// Where in a bit it is sampled.
enum class SampleLocation { percent60, percent62_5, percent68, percent70, percent75, percent80, percent87_5 };
inline constexpr tEnumEntry sampleLocationValues[] = {
    {SampleLocation::percent60, {9694, "60.0%"}, "per60"},
    {SampleLocation::percent62_5, {9695, "62.5%"}, "per62_5"},
    {SampleLocation::percent68, {9696, "68.0%"}, "per68"},
    {SampleLocation::percent70, {9697, "70.0%"}, "per70"},
    {SampleLocation::percent75, {9698, "75.0%"}, "per75"},
    {SampleLocation::percent80, {9699, "80.0%"}, "per80"},
    {SampleLocation::percent87_5, {9700, "87.5%"}, "per87_5"},
};
constexpr tEnumTable Values(SampleLocation) {
    return sampleLocationValues;
}

enum class CanTrigger { remoteFrame, dataFrame, id, idAndData, startOfFrame, error, allErrors, ackError, overload };
inline constexpr tEnumEntry canTriggerValues[] = {
    {CanTrigger::startOfFrame, {9701, "SOF"}, "sof"},
    {CanTrigger::remoteFrame, {9702, "RTR"}, "rtr"},
    {CanTrigger::dataFrame, {9703, "~RTR"}, "data"},
    {CanTrigger::id, {9704, "ID"}, "id"},
    {CanTrigger::idAndData, {9705, "ID/D"}, "payload"},
    {CanTrigger::error, {9706, "Error"}, "error"},
    {CanTrigger::allErrors, {9707, "All Errors"}, "allErrors"},
    {CanTrigger::ackError, {9708, "Ack Error"}, "ackError"},
    {CanTrigger::overload, {9709, "Overload"}, "overload"},
};
constexpr tEnumTable Values(CanTrigger) {
    return canTriggerValues;
}

enum class CanAddrMode { bits11, bits29 };
inline constexpr tEnumEntry canAddrModeValues[] = {
    {CanAddrMode::bits11, {9710, "11 bit"}, "std"},
    {CanAddrMode::bits29, {9711, "29 bit"}, "ext"},
};
constexpr tEnumTable Values(CanAddrMode) {
    return canAddrModeValues;
}

enum class LinTrigger { sync, id, idAndData, error, parityError, checksumError };
inline constexpr tEnumEntry linTriggerValues[] = {
    {LinTrigger::sync, {9712, "Sync"}, "sync"},
    {LinTrigger::id, {9713, "ID"}, "id"},
    {LinTrigger::idAndData, {9714, "ID & Data"}, "idData"},
    {LinTrigger::error, {9715, "Error"}, "error"},
    {LinTrigger::parityError, {9716, "Parity Error"}, "parityError"},
    {LinTrigger::checksumError, {9717, "Checksum Error"}, "checksumError"},
};
constexpr tEnumTable Values(LinTrigger) {
    return linTriggerValues;
}

enum class LinStandard { lin1_3, lin2 };
inline constexpr tEnumEntry linStandardValues[] = {
    {LinStandard::lin1_3, {9718, "LIN 1.3"}, "std1_3"},
    {LinStandard::lin2, {9719, "LIN 2.X"}, "std2_0"},
};
constexpr tEnumTable Values(LinStandard) {
    return linStandardValues;
}

enum class SyncBreakLengthSelect { atLeast11, atLeast12, atLeast13 };
inline constexpr tEnumEntry syncBreakLengthValues[] = {
    {SyncBreakLengthSelect::atLeast11, {9720, ">= 11"}, "sb11"},
    {SyncBreakLengthSelect::atLeast12, {9721, ">= 12"}, "sb12"},
    {SyncBreakLengthSelect::atLeast13, {9722, ">= 13"}, "sb13"},
};
constexpr tEnumTable Values(SyncBreakLengthSelect) {
    return syncBreakLengthValues;
}
// clang-format on

}  // namespace orvista
