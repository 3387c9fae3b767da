#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class ePatternQual { entered, lessThan, greaterThan, timeout, inRange, outOfRange };
inline constexpr tEnumEntry patternQualValues[] = {
    {ePatternQual::entered, {3629, "Entered"}, "entered"},
    {ePatternQual::lessThan, {3630, "<"}, "lt", "LESSthan"},
    {ePatternQual::greaterThan, {3631, ">"}, "gt", "GREaterthan"},
    {ePatternQual::timeout, {3632, "Timeout"}, "timeout"},
    {ePatternQual::inRange, {3633, ">< (In Range)"}, "inRng", "INRange"},
    {ePatternQual::outOfRange, {3634, "<> (Out of Range)"}, "outRng", "OUTRange"},
};
constexpr tEnumTable Values(ePatternQual) {
    return patternQualValues;
}

/// State of one source in a pattern text: its place in "01XRFE".
enum class ePattern { low, high, any, rising, falling, eitherEdge };
inline constexpr tEnumEntry patternValues[] = {
    {ePattern::low, {3635, "0"}, "0"},
    {ePattern::high, {3636, "1"}, "1"},
    {ePattern::rising, {3637, "Rising"}, "positive"},
    {ePattern::falling, {3638, "Falling"}, "negative"},
    {ePattern::eitherEdge, {3639, "Either"}, "either"},
    {ePattern::any, {3640, "Dont Care"}, "dontCare"},
};
constexpr tEnumTable Values(ePattern) {
    return patternValues;
}
// clang-format on

}  // namespace orvista
