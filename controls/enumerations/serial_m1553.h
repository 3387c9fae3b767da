#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eM1553Trigger { dataStart, dataStop, commandStart, commandStop, parityError, syncError, manchesterError,
    rta, rtaAndBits };
inline constexpr tEnumEntry m1553TriggerValues[] = {
    {eM1553Trigger::dataStart, "Data Start", "dataStart", "DATASTART"},
    {eM1553Trigger::dataStop, "Data Stop", "dataStop", "DATASTOP"},
    {eM1553Trigger::commandStart, "C/S Start", "csStart", "CSSTART"},
    {eM1553Trigger::commandStop, "C/S Stop", "csStop", "CSSTOP"},
    {eM1553Trigger::rta, "RTA", "rta"},
    {eM1553Trigger::rtaAndBits, "RTA 11", "rta11"},
    {eM1553Trigger::parityError, "Parity Error", "parityErr"},
    {eM1553Trigger::syncError, "Sync Error", "syncErr"},
    {eM1553Trigger::manchesterError, "Manch Error", "manchErr"},
};
constexpr tEnumTable Values(eM1553Trigger) {
    return m1553TriggerValues;
}
// clang-format on

}  // namespace orvista
