/*
 * Names the directions of edges and pulses with one enumeration and two tables. Values returns the
 * edge wording, "Rising" and "Falling", so code that wants the pulse wording, "Positive" and
 * "Negative", has to name polarityValues itself.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eSlope { negative, positive, alternating, either };
inline constexpr tEnumEntry slopeValues[] = {
    {eSlope::positive, "Rising", "positive"},
    {eSlope::negative, "Falling", "negative"},
    {eSlope::alternating, "Alternating", "alternating", "ALTernate"},
    {eSlope::either, "Either", "either"},
};
constexpr tEnumTable Values(eSlope) {
    return slopeValues;
}

// Of pulses: the same values by other names.
inline constexpr tEnumEntry polarityValues[] = {
    {eSlope::positive, "Positive", "positive"},
    {eSlope::negative, "Negative", "negative"},
    {eSlope::alternating, "Alternating", "alternating", "ALTernate"},
    {eSlope::either, "Either", "either"},
};
// clang-format on

}  // namespace orvista
