#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// Whether the thresholds of a source's edges are parts of its amplitude or fixed levels.
enum class eThresholdDef { percent, absolute };
inline constexpr tEnumEntry thresholdDefValues[] = {
    {eThresholdDef::percent, "Percent", "percent"},
    {eThresholdDef::absolute, "Absolute", "absolute"},
};
constexpr tEnumTable Values(eThresholdDef) {
    return thresholdDefValues;
}
// clang-format on

}  // namespace orvista
