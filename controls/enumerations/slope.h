#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eSlope { negative, positive, alternating, either };
inline constexpr tEnumEntry slopeValues[] = {
    {eSlope::positive, {3600, "Rising"}, "positive"},
    {eSlope::negative, {3601, "Falling"}, "negative"},
    {eSlope::alternating, {3602, "Alternating"}, "alternating", "ALTernate"},
    {eSlope::either, {3603, "Either"}, "either"},
};
constexpr tEnumTable Values(eSlope) {
    return slopeValues;
}

/// Of pulses: the same values by other names.
inline constexpr tEnumEntry polarityValues[] = {
    {eSlope::positive, {3604, "Positive"}, "positive"},
    {eSlope::negative, {3605, "Negative"}, "negative"},
    {eSlope::alternating, {3606, "Alternating"}, "alternating", "ALTernate"},
    {eSlope::either, {3607, "Either"}, "either"},
};
// clang-format on

}  // namespace orvista
