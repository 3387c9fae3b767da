#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"
#include "controls/menu_texts/serial.h"

namespace orvista {

// clang-format off
enum class eSearchMode { off, edge, pulseWidth, edgeTransition, runt, serial1, serial2, serial3, serial4 };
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
inline constexpr tEnumEntry searchFrayModeValues[] = {
    {eSearchFrayMode::frameId, "Frame ID", "frameId", "FRAMEID"},
    {eSearchFrayMode::cycleNumber, "Cycle number", "cycleNumber"},
    {eSearchFrayMode::data, "Data", "sata", "DATA"},
    {eSearchFrayMode::headerCrc, "Header CRC", "headerCrc"},
    {eSearchFrayMode::frameCrc, "Frame CRC", "frameCrc", "FRAMECRC"},
    {eSearchFrayMode::allErrors, "All Error", "allErr"},
};
constexpr tEnumTable Values(eSearchFrayMode) {
    return searchFrayModeValues;
}
// clang-format on

}  // namespace orvista
