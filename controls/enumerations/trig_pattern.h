/*
 * Holds the choices of a pattern trigger: when the pattern counts, with optional time comparisons,
 * and what one source has to be.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class ePatternQual { entered, lessThan, greaterThan, timeout, inRange, outOfRange };
inline constexpr tEnumEntry patternQualValues[] = {
    {ePatternQual::entered, "Entered", "entered"},
    {ePatternQual::lessThan, "<", "lt", "LESSthan"},
    {ePatternQual::greaterThan, ">", "gt", "GREaterthan"},
    {ePatternQual::timeout, "Timeout", "timeout"},
    {ePatternQual::inRange, ">< (In Range)", "inRng", "INRange"},
    {ePatternQual::outOfRange, "<> (Out of Range)", "outRng", "OUTRange"},
};
constexpr tEnumTable Values(ePatternQual) {
    return patternQualValues;
}

// State of one source in a pattern text: its place in "01XRFE".
enum class ePattern { low, high, any, rising, falling, eitherEdge };
// The menu puts Dont Care last, but any must keep the value 2, the place of X in "01XRFE". Rows
// may be moved freely; moving enumerators would change the letters they stand for, such as rising,
// which is 3 and so R.
inline constexpr tEnumEntry patternValues[] = {
    {ePattern::low, "0", "0"},
    {ePattern::high, "1", "1"},
    {ePattern::rising, "Rising", "positive"},
    {ePattern::falling, "Falling", "negative"},
    {ePattern::eitherEdge, "Either", "either"},
    {ePattern::any, "Dont Care", "dontCare"},
};
constexpr tEnumTable Values(ePattern) {
    return patternValues;
}
// clang-format on

}  // namespace orvista
