#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class SerialSignal { canHigh, canLow, rx, tx, canLowMinusHigh, canHighMinusLow, lin };
inline constexpr tEnumEntry serialSignalValues[] = {
    {SerialSignal::canHigh, "CAN_H", "canHigh"},
    {SerialSignal::canLow, "CAN_L", "canLow"},
    {SerialSignal::rx, "Rx", "rx"},
    {SerialSignal::tx, "Tx", "tx"},
    {SerialSignal::canLowMinusHigh, "Diff (L-H)", "canDiffLh", "DIFLH"},
    {SerialSignal::canHighMinusLow, "Diff (H-L)", "canDiffHl", "DIFHL"},
    {SerialSignal::lin, "LIN", "lin"},
};
constexpr tEnumTable Values(SerialSignal) {
    return serialSignalValues;
}

// Where in a bit it is sampled.
enum class SampleLocation { percent60, percent62_5, percent68, percent70, percent75, percent80, percent87_5 };
inline constexpr tEnumEntry sampleLocationValues[] = {
    {SampleLocation::percent60, "60.0%", "per60"},
    {SampleLocation::percent62_5, "62.5%", "per62_5"},
    {SampleLocation::percent68, "68.0%", "per68"},
    {SampleLocation::percent70, "70.0%", "per70"},
    {SampleLocation::percent75, "75.0%", "per75"},
    {SampleLocation::percent80, "80.0%", "per80"},
    {SampleLocation::percent87_5, "87.5%", "per87_5"},
};
constexpr tEnumTable Values(SampleLocation) {
    return sampleLocationValues;
}

enum class CanTrigger { remoteFrame, dataFrame, id, idAndData, startOfFrame, error, allErrors, ackError, overload };
inline constexpr tEnumEntry canTriggerValues[] = {
    {CanTrigger::startOfFrame, "SOF", "sof"},
    {CanTrigger::remoteFrame, "RTR", "rtr"},
    {CanTrigger::dataFrame, "~RTR", "data"},
    {CanTrigger::id, "ID", "id"},
    {CanTrigger::idAndData, "ID/D", "payload"},
    {CanTrigger::error, "Error", "error"},
    {CanTrigger::allErrors, "All Errors", "allErrors"},
    {CanTrigger::ackError, "Ack Error", "ackError"},
    {CanTrigger::overload, "Overload", "overload"},
};
constexpr tEnumTable Values(CanTrigger) {
    return canTriggerValues;
}

enum class CanAddrMode { bits11, bits29 };
inline constexpr tEnumEntry canAddrModeValues[] = {
    {CanAddrMode::bits11, "11 bit", "std"},
    {CanAddrMode::bits29, "29 bit", "ext"},
};
constexpr tEnumTable Values(CanAddrMode) {
    return canAddrModeValues;
}

enum class LinTrigger { sync, id, idAndData, error, parityError, checksumError };
inline constexpr tEnumEntry linTriggerValues[] = {
    {LinTrigger::sync, "Sync", "sync"},
    {LinTrigger::id, "ID", "id"},
    {LinTrigger::idAndData, "ID & Data", "idData"},
    {LinTrigger::error, "Error", "error"},
    {LinTrigger::parityError, "Parity Error", "parityError"},
    {LinTrigger::checksumError, "Checksum Error", "checksumError"},
};
constexpr tEnumTable Values(LinTrigger) {
    return linTriggerValues;
}

enum class LinStandard { lin1_3, lin2 };
inline constexpr tEnumEntry linStandardValues[] = {
    {LinStandard::lin1_3, "LIN 1.3", "std1_3"},
    {LinStandard::lin2, "LIN 2.X", "std2_0"},
};
constexpr tEnumTable Values(LinStandard) {
    return linStandardValues;
}

enum class SyncBreakLengthSelect { atLeast11, atLeast12, atLeast13 };
inline constexpr tEnumEntry syncBreakLengthValues[] = {
    {SyncBreakLengthSelect::atLeast11, ">= 11", "sb11"},
    {SyncBreakLengthSelect::atLeast12, ">= 12", "sb12"},
    {SyncBreakLengthSelect::atLeast13, ">= 13", "sb13"},
};
constexpr tEnumTable Values(SyncBreakLengthSelect) {
    return syncBreakLengthValues;
}
// clang-format on

}  // namespace orvista
