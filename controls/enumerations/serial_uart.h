#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class UartParity { even, odd, none };
inline constexpr tEnumEntry uartParityValues[] = {
    {UartParity::even, "Even", "even"},
    {UartParity::odd, "Odd", "odd"},
    {UartParity::none, "None", "none"},
};
constexpr tEnumTable Values(UartParity) {
    return uartParityValues;
}

enum class UartPolarity { idleLow, idleHigh };
inline constexpr tEnumEntry uartPolarityValues[] = {
    {UartPolarity::idleLow, "Idle low", "low"},
    {UartPolarity::idleHigh, "Idle high", "high"},
};
constexpr tEnumTable Values(UartPolarity) {
    return uartPolarityValues;
}

enum class UartTrigger { rxStart, rxStop, rxData, rxData1, rxData0, rxDataX, txStart, txStop, txData, txData1,
    txData0, txDataX, parityError, anyError };
inline constexpr tEnumEntry uartTriggerValues[] = {
    {UartTrigger::rxStart, "Rx Start", "rxStart", "RXSTART"},
    {UartTrigger::rxStop, "Rx Stop", "rxStop", "RXSTOP"},
    {UartTrigger::rxData, "Rx Data", "rxData"},
    {UartTrigger::rxData1, "Rx 1:Data", "rx1Data"},
    {UartTrigger::rxData0, "Rx 0:Data", "rx0Data"},
    {UartTrigger::rxDataX, "Rx X:Data", "rxXData"},
    {UartTrigger::txStart, "Tx Start", "txStart", "TXSTART"},
    {UartTrigger::txStop, "Tx Stop", "txStop", "TXSTOP"},
    {UartTrigger::txData, "Tx Data", "txData"},
    {UartTrigger::txData1, "Tx 1:Data", "tx1Data"},
    {UartTrigger::txData0, "Tx 0:Data", "tx0Data"},
    {UartTrigger::txDataX, "Tx X:Data", "txXData"},
    {UartTrigger::parityError, "Parity Error", "parityErr"},
    {UartTrigger::anyError, "Any Error", "anyErr"},
};
constexpr tEnumTable Values(UartTrigger) {
    return uartTriggerValues;
}
// clang-format on

}  // namespace orvista
