/*
 * Lists what a MIL-STD-1553 trigger or search can look for, and passes the list on through the
 * Conditions overload for eM1553Trigger.
 */
#pragma once

#include "controls/enumerations/bus_condition.h"

namespace orvista {

// clang-format off
enum class eM1553Trigger { dataStart, dataStop, commandStart, commandStop, parityError, syncError, manchesterError,
    rta, rtaAndBits };
namespace conditions {
// The two stop conditions are for triggers alone. RTA needs an address, and RTA 11 data bits as
// well. These two rows stand before the errors, though their values 7 and 8 come after them.
inline constexpr tBusCondition of1553[] = {
    {{eM1553Trigger::dataStart, "Data Start", "dataStart", "DATASTART"}, both},
    {{eM1553Trigger::dataStop, "Data Stop", "dataStop", "DATASTOP"}, trigger},
    {{eM1553Trigger::commandStart, "C/S Start", "csStart", "CSSTART"}, both},
    {{eM1553Trigger::commandStop, "C/S Stop", "csStop", "CSSTOP"}, trigger},
    {{eM1553Trigger::rta, "RTA", "rta"}, both, {address}},
    {{eM1553Trigger::rtaAndBits, "RTA 11", "rta11"}, both, {address, data}},
    {{eM1553Trigger::parityError, "Parity Error", "parityErr"}, both},
    {{eM1553Trigger::syncError, "Sync Error", "syncErr"}, both},
    {{eM1553Trigger::manchesterError, "Manch Error", "manchErr"}, both},
};
}  // namespace conditions
constexpr tBusConditions Conditions(eM1553Trigger) {
    return conditions::of1553;
}
// clang-format on

}  // namespace orvista
