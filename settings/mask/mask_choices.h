#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// When a mask test ends.
enum class eMaskRunUntil { forever, minTests, minTime, minSigma };
inline constexpr tEnumEntry maskRunUntilValues[] = {
    {eMaskRunUntil::forever, "Forever", "forever"},
    {eMaskRunUntil::minTests, "Min # Tests", "minTests", "WAVeforms"},
    {eMaskRunUntil::minTime, "Min Time", "minTime", "TIME"},
    {eMaskRunUntil::minSigma, "Min Sigma", "minSigma", "SIGMa"},
};
constexpr tEnumTable Values(eMaskRunUntil) {
    return maskRunUntilValues;
}

// How the tolerances of an automatic mask are given: in divisions, or in volts and seconds.
enum class eAutoUnits { divisions, absolute };
inline constexpr tEnumEntry autoUnitsValues[] = {
    {eAutoUnits::divisions, "Divisions", "div"},
    {eAutoUnits::absolute, "Absolute", "absolute"},
};
constexpr tEnumTable Values(eAutoUnits) {
    return autoUnitsValues;
}
// clang-format on

}  // namespace orvista
