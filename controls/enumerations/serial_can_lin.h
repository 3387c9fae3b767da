/*
 * Names the settings of CAN and LIN buses: the signal and sample point, then address length,
 * standard and sync break, and the conditions of each bus. Values gives names alone; Conditions
 * gives rows that also carry a use (trigger, search or both) and the fields a condition needs.
 */
#pragma once

#include "controls/enumerations/bus_condition.h"

namespace orvista {

// clang-format off
enum class SerialSignal { canHigh, canLow, rx, tx, canLowMinusHigh, canHighMinusLow, lin };
// The polarity differs between signals. In a dominant CAN bit, CAN_H is about 3.5 V and CAN_L
// about 1.5 V, so H-L reads +2 V and L-H reads -2 V.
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
// The value is a position in the list, not a percentage: percent75 is 4. At 500 kbit/s a bit lasts
// 2 us, so 75% samples it 1.5 us after its start.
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
namespace conditions {
// startOfFrame comes first here but has the value 4, so a value is no index into this table. Mind
// the words: "data" is the data frame by its ID, while ID with data is "payload".
inline constexpr tBusCondition ofCan[] = {
    {{CanTrigger::startOfFrame, "SOF", "sof"}, trigger},
    {{CanTrigger::remoteFrame, "RTR", "rtr"}, both, {address}},
    {{CanTrigger::dataFrame, "~RTR", "data"}, both, {address}},
    {{CanTrigger::id, "ID", "id"}, both, {address}},
    {{CanTrigger::idAndData, "ID/D", "payload"}, both, {address, data}},
    {{CanTrigger::error, "Error", "error"}, both},
    {{CanTrigger::allErrors, "All Errors", "allErrors"}, both},
    {{CanTrigger::ackError, "Ack Error", "ackError"}, trigger},
    {{CanTrigger::overload, "Overload", "overload"}, both},
};
}  // namespace conditions
constexpr tBusConditions Conditions(CanTrigger) {
    return conditions::ofCan;
}

enum class CanAddrMode { bits11, bits29 };
// The values are 0 and 1, not bit counts. The highest ID is 0x7FF with 11 bits and 0x1FFFFFFF with
// 29.
inline constexpr tEnumEntry canAddrModeValues[] = {
    {CanAddrMode::bits11, "11 bit", "std"},
    {CanAddrMode::bits29, "29 bit", "ext"},
};
constexpr tEnumTable Values(CanAddrMode) {
    return canAddrModeValues;
}

enum class LinTrigger { sync, id, idAndData, error, parityError, checksumError };
namespace conditions {
// Errors are split by use: a search has the one row error, while a trigger has parity and checksum
// errors apart.
inline constexpr tBusCondition ofLin[] = {
    {{LinTrigger::sync, "Sync", "sync"}, trigger},
    {{LinTrigger::id, "ID", "id"}, both, {address}},
    {{LinTrigger::idAndData, "ID & Data", "idData"}, both, {address, data}},
    {{LinTrigger::error, "Error", "error"}, search},
    {{LinTrigger::parityError, "Parity Error", "parityError"}, trigger},
    {{LinTrigger::checksumError, "Checksum Error", "checksumError"}, trigger},
};
}  // namespace conditions
constexpr tBusConditions Conditions(LinTrigger) {
    return conditions::ofLin;
}

enum class LinStandard { lin1_3, lin2 };
// The standard matters for checksums: LIN 1.3 sums the data bytes only, LIN 2.x normally the
// protected identifier too. For identifier byte 0x80 and one data byte 0x01 that gives 0xFE or
// 0x7E.
inline constexpr tEnumEntry linStandardValues[] = {
    {LinStandard::lin1_3, "LIN 1.3", "std1_3"},
    {LinStandard::lin2, "LIN 2.X", "std2_0"},
};
constexpr tEnumTable Values(LinStandard) {
    return linStandardValues;
}

enum class SyncBreakLengthSelect { atLeast11, atLeast12, atLeast13 };
// These are lower limits, so they overlap: a break of 12 bits meets the first two but not the
// third.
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
