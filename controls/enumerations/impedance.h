/*
 * Pairs the impedances an input can have with their texts, including one for `other`, which shows
 * a question mark in place of a value.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eImpedance { fiftyOhm, oneMegohm, seventyFiveOhm, other };
inline constexpr tEnumEntry impedanceValues[] = {
    {eImpedance::fiftyOhm, "50 Ohm", "50", "FIFTy"},
    {eImpedance::oneMegohm, "1M Ohm", "1M", "ONEMeg"},
    {eImpedance::seventyFiveOhm, "75 Ohm", "75"},
    {eImpedance::other, "? Ohm", "other"},
};
constexpr tEnumTable Values(eImpedance) {
    return impedanceValues;
}
// clang-format on

}  // namespace orvista
