#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eTrigSweepMode { normal, automatic };
inline constexpr tEnumEntry trigSweepModeValues[] = {
    {eTrigSweepMode::automatic, "Auto", "auto"},
    {eTrigSweepMode::normal, "Normal", "normal"},
};
constexpr tEnumTable Values(eTrigSweepMode) {
    return trigSweepModeValues;
}

// Which level of a trigger with two of them the knob moves.
enum class eTrigLevelSel { normal, upper, lower };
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
