#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eM1553Trigger { dataStart, dataStop, commandStart, commandStop, parityError, syncError, manchesterError,
    rta, rtaAndBits };
inline constexpr tEnumEntry m1553TriggerValues[] = {
    {eM1553Trigger::dataStart, {9272, "Data Start"}, "dataStart", "DATASTART"},
    {eM1553Trigger::dataStop, {9273, "Data Stop"}, "dataStop", "DATASTOP"},
    {eM1553Trigger::commandStart, {9274, "C/S Start"}, "csStart", "CSSTART"},
    {eM1553Trigger::commandStop, {9275, "C/S Stop"}, "csStop", "CSSTOP"},
    {eM1553Trigger::rta, {9276, "RTA"}, "rta"},
    {eM1553Trigger::rtaAndBits, {9277, "RTA 11"}, "rta11"},
    {eM1553Trigger::parityError, {9278, "Parity Error"}, "parityErr"},
    {eM1553Trigger::syncError, {9279, "Sync Error"}, "syncErr"},
    {eM1553Trigger::manchesterError, {9280, "Manch Error"}, "manchErr"},
};
constexpr tEnumTable Values(eM1553Trigger) {
    return m1553TriggerValues;
}
// clang-format on

}  // namespace orvista
