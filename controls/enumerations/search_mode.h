/*
 * Names what can be searched for: general signal events or a serial bus, with finer choices for
 * SPI and FlexRay. Plain choices get their names through Values. Those for FlexRay come through
 * Conditions, whose rows also carry a use, here search, and the fields that belong to the choice.
 */
#pragma once

#include "controls/enumerations/bus_condition.h"
#include "controls/menu_texts/common.h"
#include "controls/menu_texts/serial.h"

namespace orvista {

// clang-format off
enum class eSearchMode { off, edge, pulseWidth, edgeTransition, runt, serial1, serial2, serial3, serial4 };
// serial1 to serial4 are the values 5 to 8 without a gap, in the order of eSerialBus. The distance
// from serial1 is thus the bus: serial3 gives 7 - 5 = 2, which is eSerialBus::serial3.
inline constexpr tEnumEntry searchModeValues[] = {
    {eSearchMode::off, text::off, "off"},
    {eSearchMode::edge, "Edge", "edge"},
    {eSearchMode::pulseWidth, "Pulse Width", "pulse", "GLITch"},
    {eSearchMode::edgeTransition, "Edge Transition", "edgeTrans", "TRANsition"},
    {eSearchMode::runt, "Runt", "runt"},
    {eSearchMode::serial1, text::serial1WithProtocol, "serial1"},
    {eSearchMode::serial2, text::serial2WithProtocol, "serial2"},
    {eSearchMode::serial3, text::serial3WithProtocol, "serial3"},
    {eSearchMode::serial4, text::serial4WithProtocol, "serial4"},
};
constexpr tEnumTable Values(eSearchMode) {
    return searchModeValues;
}

enum class eSearchSpiMode { mosi, miso };
inline constexpr tEnumEntry searchSpiModeValues[] = {
    {eSearchSpiMode::mosi, "MOSI Data", "mosi"},
    {eSearchSpiMode::miso, "MISO Data", "miso"},
};
constexpr tEnumTable Values(eSearchSpiMode) {
    return searchSpiModeValues;
}

enum class eSearchFrayMode { frameId, cycleNumber, data, headerCrc, frameCrc, allErrors };
namespace conditions {
// The fields build up: a cycle number goes with a frame ID, and data with both. The CRC and error
// rows have no fields.
inline constexpr tBusCondition ofFlexRaySearch[] = {
    {{eSearchFrayMode::frameId, "Frame ID", "frameId", "FRAMEID"}, search, {address}},
    {{eSearchFrayMode::cycleNumber, "Cycle number", "cycleNumber"}, search, {address, cycle}},
    {{eSearchFrayMode::data, "Data", "sata", "DATA"}, search, {address, cycle, data}},
    {{eSearchFrayMode::headerCrc, "Header CRC", "headerCrc"}, search},
    {{eSearchFrayMode::frameCrc, "Frame CRC", "frameCrc", "FRAMECRC"}, search},
    {{eSearchFrayMode::allErrors, "All Error", "allErr"}, search},
};
}  // namespace conditions
constexpr tBusConditions Conditions(eSearchFrayMode) {
    return conditions::ofFlexRaySearch;
}
// clang-format on

}  // namespace orvista
