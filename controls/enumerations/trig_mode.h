/*
 * Supplies the tables for choosing a trigger: its mode, its sweep and which of its levels is
 * meant. Values picks the table by enumeration type, and row order decides the order in the menu,
 * independent of the numbers behind the enumerators.
 */
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"
#include "controls/menu_texts/serial.h"

namespace orvista {

// clang-format off
enum class eTrigMode { off, edge, pulseWidth, pattern, tv, nthEdge, edgeTransition, runt, setupHold, sequence, xy,
    usb, serial1, serial2, serial3, serial4, anyEdge, edgeThenEdge };
// The separators are elements of the array too, so it has more rows than modes and a row's index
// says nothing about its value. The modes xy, serial3 and serial4 have no row. The serial rows use
// hinted constants instead of literals, because text added at run time is found by the hint:
// "Serial 1" can then read "Serial 1 (I2C)".
inline constexpr tEnumEntry trigModeValues[] = {
    {eTrigMode::off, text::off, "off"},
    {eTrigMode::edge, "Edge", "edge"},
    {eTrigMode::edgeThenEdge, "Edge then Edge", "edgeThenEdge", "DELay"},
    {eTrigMode::pulseWidth, "Pulse Width", "pulse", "GLITch"},
    {eTrigMode::pattern, "Pattern", "pattern"},
    {eTrigMode::anyEdge, "OR", "or"},
    separator,
    {eTrigMode::edgeTransition, "Edge Transition", "edgeTrans", "TRANsition"},
    {eTrigMode::nthEdge, "Nth Edge", "nthEdge", "EBURst"},
    {eTrigMode::runt, "Runt", "runt"},
    {eTrigMode::setupHold, "Setup and Hold", "sah", "SHOLd"},
    {eTrigMode::sequence, "Sequence", "sequence"},
    separator,
    {eTrigMode::tv, "TV", "tv"},
    {eTrigMode::usb, "USB", "usb"},
    separator,
    {eTrigMode::serial1, text::serial1WithProtocol, "serial1", "SBUS1"},
    {eTrigMode::serial2, text::serial2WithProtocol, "serial2", "SBUS2"},
};
constexpr tEnumTable Values(eTrigMode) {
    return trigModeValues;
}

enum class eTrigSweepMode { normal, automatic };
inline constexpr tEnumEntry trigSweepModeValues[] = {
    {eTrigSweepMode::automatic, "Auto", "auto"},
    {eTrigSweepMode::normal, "Normal", "normal"},
};
constexpr tEnumTable Values(eTrigSweepMode) {
    return trigSweepModeValues;
}

/// Which level of a trigger with two of them the knob moves.
enum class eTrigLevelSel { normal, upper, lower };
// The short names of the upper and lower level are "hi" and "lo", unlike their menu texts.
inline constexpr tEnumEntry trigLevelSelValues[] = {
    {eTrigLevelSel::normal, "Norm", "norm"},
    {eTrigLevelSel::upper, "Upper", "hi"},
    {eTrigLevelSel::lower, "Lower", "lo"},
};
constexpr tEnumTable Values(eTrigLevelSel) {
    return trigLevelSelValues;
}
// clang-format on

}  // namespace orvista
