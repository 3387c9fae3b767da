#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// Of pictures and prints. The display driver keeps its palettes by the same numbers.
enum class ePalette { colour, grey, colourInverted, greyInverted, dynamic };
inline constexpr tEnumEntry paletteValues[] = {
    {ePalette::colour, "Color", "color"},
    {ePalette::grey, "Grayscale", "gray", "GRAYscale"},
    {ePalette::colourInverted, "Color Inv", "colorInv", "CINVerted"},
    {ePalette::greyInverted, "Grayscale Inv", "grayInv", "GINVerted"},
    {ePalette::dynamic, "Dynamic", "dynamic"},
};
constexpr tEnumTable Values(ePalette) {
    return paletteValues;
}
// clang-format on

}  // namespace orvista
