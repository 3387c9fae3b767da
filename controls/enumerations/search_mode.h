#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"
#include "controls/menu_texts/serial.h"

namespace orvista {

// clang-format off
enum class eSearchMode { off, edge, pulseWidth, edgeTransition, runt, serial1, serial2, serial3, serial4 };
inline constexpr tEnumEntry searchModeValues[] = {
    {eSearchMode::off, text::off, "off"},
    {eSearchMode::edge, {9306, "Edge"}, "edge"},
    {eSearchMode::pulseWidth, {9307, "Pulse Width"}, "pulse", "GLITch"},
    {eSearchMode::edgeTransition, {9308, "Edge Transition"}, "edgeTrans", "TRANsition"},
    {eSearchMode::runt, {9309, "Runt"}, "runt"},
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
    {eSearchSpiMode::mosi, {9310, "MOSI Data"}, "mosi"},
    {eSearchSpiMode::miso, {9311, "MISO Data"}, "miso"},
};
constexpr tEnumTable Values(eSearchSpiMode) {
    return searchSpiModeValues;
}

enum class eSearchFrayMode { frameId, cycleNumber, data, headerCrc, frameCrc, allErrors };
inline constexpr tEnumEntry searchFrayModeValues[] = {
    {eSearchFrayMode::frameId, {9312, "Frame ID"}, "frameId", "FRAMEID"},
    {eSearchFrayMode::cycleNumber, {9313, "Cycle number"}, "cycleNumber"},
    {eSearchFrayMode::data, {9314, "Data"}, "sata"},
    {eSearchFrayMode::headerCrc, {9315, "Header CRC"}, "headerCrc"},
    {eSearchFrayMode::frameCrc, {9316, "Frame CRC"}, "frameCrc", "FRAMECRC"},
    {eSearchFrayMode::allErrors, {9317, "All Error"}, "allErr"},
};
constexpr tEnumTable Values(eSearchFrayMode) {
    return searchFrayModeValues;
}
// clang-format on

}  // namespace orvista
