#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
/// When a mask test ends.
enum class eMaskRunUntil { forever, minTests, minTime, minSigma };
inline constexpr tEnumEntry maskRunUntilValues[] = {
    {eMaskRunUntil::forever, {8400, "Forever"}, "forever"},
    {eMaskRunUntil::minTests, {8401, "Min # Tests"}, "minTests", "WAVeforms"},
    {eMaskRunUntil::minTime, {8402, "Min Time"}, "minTime", "TIME"},
    {eMaskRunUntil::minSigma, {8403, "Min Sigma"}, "minSigma", "SIGMa"},
};
constexpr tEnumTable Values(eMaskRunUntil) {
    return maskRunUntilValues;
}

/// How the tolerances of an automatic mask are given: in divisions, or in volts and seconds.
enum class eAutoUnits { divisions, absolute };
inline constexpr tEnumEntry autoUnitsValues[] = {
    {eAutoUnits::divisions, {8404, "Divisions"}, "div"},
    {eAutoUnits::absolute, {8405, "Absolute"}, "absolute"},
};
constexpr tEnumTable Values(eAutoUnits) {
    return autoUnitsValues;
}
// clang-format on

}  // namespace orvista
