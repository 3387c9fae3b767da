/*
 * Holds the parity and idle-level settings of a UART bus and the conditions to trigger on or
 * search for. The settings are reached through Values and the conditions through Conditions, where
 * the type of the argument selects the table. Receive and transmit conditions are separate values
 * with matching rows, so a change to one direction usually needs its twin changed too.
 */
#pragma once

#include "controls/enumerations/bus_condition.h"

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
// The short names are just "low" and "high", without the word idle that the menu text has.
inline constexpr tEnumEntry uartPolarityValues[] = {
    {UartPolarity::idleLow, "Idle low", "low"},
    {UartPolarity::idleHigh, "Idle high", "high"},
};
constexpr tEnumTable Values(UartPolarity) {
    return uartPolarityValues;
}

enum class UartTrigger { rxStart, rxStop, rxData, rxData1, rxData0, rxDataX, txStart, txStop, txData, txData1,
    txData0, txDataX, parityError, anyError };
namespace conditions {
// The operands depend on the ninth bit. Plain data rows leave ninthBit out, while the 1:, 0: and
// X: forms list it between data and qualifier. Start and stop conditions take a burst but no data,
// and serve triggers alone. A parity error can be used for both purposes, any error just for
// searches.
inline constexpr tBusCondition ofUart[] = {
    {{UartTrigger::rxStart, "Rx Start", "rxStart", "RXSTART"}, trigger, {burst}},
    {{UartTrigger::rxStop, "Rx Stop", "rxStop", "RXSTOP"}, trigger, {burst}},
    {{UartTrigger::rxData, "Rx Data", "rxData"}, both, {data, qualifier, burst}},
    {{UartTrigger::rxData1, "Rx 1:Data", "rx1Data"}, both, {data, ninthBit, qualifier, burst}},
    {{UartTrigger::rxData0, "Rx 0:Data", "rx0Data"}, both, {data, ninthBit, qualifier, burst}},
    {{UartTrigger::rxDataX, "Rx X:Data", "rxXData"}, both, {data, ninthBit, qualifier, burst}},
    {{UartTrigger::txStart, "Tx Start", "txStart", "TXSTART"}, trigger, {burst}},
    {{UartTrigger::txStop, "Tx Stop", "txStop", "TXSTOP"}, trigger, {burst}},
    {{UartTrigger::txData, "Tx Data", "txData"}, both, {data, qualifier, burst}},
    {{UartTrigger::txData1, "Tx 1:Data", "tx1Data"}, both, {data, ninthBit, qualifier, burst}},
    {{UartTrigger::txData0, "Tx 0:Data", "tx0Data"}, both, {data, ninthBit, qualifier, burst}},
    {{UartTrigger::txDataX, "Tx X:Data", "txXData"}, both, {data, ninthBit, qualifier, burst}},
    {{UartTrigger::parityError, "Parity Error", "parityErr"}, both},
    {{UartTrigger::anyError, "Any Error", "anyErr"}, search},
};
}  // namespace conditions
constexpr tBusConditions Conditions(UartTrigger) {
    return conditions::ofUart;
}
// clang-format on

}  // namespace orvista
