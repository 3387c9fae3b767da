#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// What a picture of the screen holds.
enum class eDisplayArea { screen, graticule };
inline constexpr tEnumEntry displayAreaValues[] = {
    {eDisplayArea::screen, "Display Area Screen", "screen"},
    {eDisplayArea::graticule, "Display Area Grat", "grat", "GRATicule"},
};
constexpr tEnumTable Values(eDisplayArea) {
    return displayAreaValues;
}
// clang-format on

}  // namespace orvista
