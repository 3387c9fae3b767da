#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class UartParity { even, odd, none };
inline constexpr tEnumEntry uartParityValues[] = {
    {UartParity::even, {9229, "Even"}, "even"},
    {UartParity::odd, {9230, "Odd"}, "odd"},
    {UartParity::none, {9231, "None"}, "none"},
};
constexpr tEnumTable Values(UartParity) {
    return uartParityValues;
}

enum class UartPolarity { idleLow, idleHigh };
inline constexpr tEnumEntry uartPolarityValues[] = {
    {UartPolarity::idleLow, {9232, "Idle low"}, "low"},
    {UartPolarity::idleHigh, {9233, "Idle high"}, "high"},
};
constexpr tEnumTable Values(UartPolarity) {
    return uartPolarityValues;
}

enum class UartTrigger { rxStart, rxStop, rxData, rxData1, rxData0, rxDataX, txStart, txStop, txData, txData1,
    txData0, txDataX, parityError, anyError };
inline constexpr tEnumEntry uartTriggerValues[] = {
    {UartTrigger::rxStart, {9234, "Rx Start"}, "rxStart", "RXSTART"},
    {UartTrigger::rxStop, {9235, "Rx Stop"}, "rxStop", "RXSTOP"},
    {UartTrigger::rxData, {9236, "Rx Data"}, "rxData"},
    {UartTrigger::rxData1, {9237, "Rx 1:Data"}, "rx1Data"},
    {UartTrigger::rxData0, {9238, "Rx 0:Data"}, "rx0Data"},
    {UartTrigger::rxDataX, {9239, "Rx X:Data"}, "rxXData"},
    {UartTrigger::txStart, {9240, "Tx Start"}, "txStart", "TXSTART"},
    {UartTrigger::txStop, {9241, "Tx Stop"}, "txStop", "TXSTOP"},
    {UartTrigger::txData, {9242, "Tx Data"}, "txData"},
    {UartTrigger::txData1, {9243, "Tx 1:Data"}, "tx1Data"},
    {UartTrigger::txData0, {9244, "Tx 0:Data"}, "tx0Data"},
    {UartTrigger::txDataX, {9245, "Tx X:Data"}, "txXData"},
    {UartTrigger::parityError, {9246, "Parity Error"}, "parityErr"},
    {UartTrigger::anyError, {9247, "Any Error"}, "anyErr"},
};
constexpr tEnumTable Values(UartTrigger) {
    return uartTriggerValues;
}
// clang-format on

}  // namespace orvista
