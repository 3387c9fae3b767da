#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
enum class eNavigateMode { off, time, search, segments };
inline constexpr tEnumEntry navigateModeValues[] = {
    {eNavigateMode::off, text::off, "off"},
    {eNavigateMode::time, {9318, "Time"}, "time"},
    {eNavigateMode::search, {9319, "Search"}, "search"},
    {eNavigateMode::segments, {9320, "Segments"}, "segments"},
};
constexpr tEnumTable Values(eNavigateMode) {
    return navigateModeValues;
}

enum class eNavigateSegsMode { manual, automatic };
inline constexpr tEnumEntry navigateSegsModeValues[] = {
    {eNavigateSegsMode::manual, {9321, "Manual"}, "manual"},
    {eNavigateSegsMode::automatic, {9322, "Auto"}, "auto"},
};
constexpr tEnumTable Values(eNavigateSegsMode) {
    return navigateSegsModeValues;
}
// clang-format on

}  // namespace orvista
