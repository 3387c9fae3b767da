#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"
#include "controls/menu_texts/serial.h"

namespace orvista {

// clang-format off
enum class eTrigMode { off, edge, pulseWidth, pattern, tv, nthEdge, edgeTransition, runt, setupHold, sequence, xy,
    usb, serial1, serial2, serial3, serial4, anyEdge, edgeThenEdge };
inline constexpr tEnumEntry trigModeValues[] = {
    {eTrigMode::off, text::off, "off"},
    {eTrigMode::edge, {3612, "Edge"}, "edge"},
    {eTrigMode::edgeThenEdge, {3613, "Edge then Edge"}, "edgeThenEdge", "DELay"},
    {eTrigMode::pulseWidth, {3614, "Pulse Width"}, "pulse", "GLITch"},
    {eTrigMode::pattern, {3615, "Pattern"}, "pattern"},
    {eTrigMode::anyEdge, {3616, "OR"}, "or"},
    separator,
    {eTrigMode::edgeTransition, {3617, "Edge Transition"}, "edgeTrans", "TRANsition"},
    {eTrigMode::nthEdge, {3618, "Nth Edge"}, "nthEdge", "EBURst"},
    {eTrigMode::runt, {3619, "Runt"}, "runt"},
    {eTrigMode::setupHold, {3620, "Setup and Hold"}, "sah", "SHOLd"},
    {eTrigMode::sequence, {3621, "Sequence"}, "sequence"},
    separator,
    {eTrigMode::tv, {3622, "TV"}, "tv"},
    {eTrigMode::usb, {3623, "USB"}, "usb"},
    separator,
    {eTrigMode::serial1, text::serial1WithProtocol, "serial1", "SBUS1"},
    {eTrigMode::serial2, text::serial2WithProtocol, "serial2", "SBUS2"},
};
constexpr tEnumTable Values(eTrigMode) {
    return trigModeValues;
}

enum class eTrigSweepMode { normal, automatic };
inline constexpr tEnumEntry trigSweepModeValues[] = {
    {eTrigSweepMode::automatic, {3624, "Auto"}, "auto"},
    {eTrigSweepMode::normal, {3625, "Normal"}, "normal"},
};
constexpr tEnumTable Values(eTrigSweepMode) {
    return trigSweepModeValues;
}

/// Which level of a trigger with two of them the knob moves.
enum class eTrigLevelSel { normal, upper, lower };
inline constexpr tEnumEntry trigLevelSelValues[] = {
    {eTrigLevelSel::normal, {3626, "Norm"}, "norm"},
    {eTrigLevelSel::upper, {3627, "Upper"}, "hi"},
    {eTrigLevelSel::lower, {3628, "Lower"}, "lo"},
};
constexpr tEnumTable Values(eTrigLevelSel) {
    return trigLevelSelValues;
}
// clang-format on

}  // namespace orvista
