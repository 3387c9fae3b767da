/*
 * Lists the ways to navigate and how to step through segments, each as an enum with a table of its
 * names. An overload of Values picks the table by the type of its argument; the value passed is
 * ignored.
 */
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
enum class eNavigateMode { off, time, search, segments };
inline constexpr tEnumEntry navigateModeValues[] = {
    {eNavigateMode::off, text::off, "off"},
    {eNavigateMode::time, "Time", "time"},
    {eNavigateMode::search, "Search", "search"},
    {eNavigateMode::segments, "Segments", "segments"},
};
constexpr tEnumTable Values(eNavigateMode) {
    return navigateModeValues;
}

enum class eNavigateSegsMode { manual, automatic };
inline constexpr tEnumEntry navigateSegsModeValues[] = {
    {eNavigateSegsMode::manual, "Manual", "manual"},
    {eNavigateSegsMode::automatic, "Auto", "auto"},
};
constexpr tEnumTable Values(eNavigateSegsMode) {
    return navigateSegsModeValues;
}
// clang-format on

}  // namespace orvista
