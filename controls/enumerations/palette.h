#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
/// Of pictures and prints. The display driver keeps its palettes by the same numbers.
enum class ePalette { colour, grey, colourInverted, greyInverted, dynamic };
inline constexpr tEnumEntry paletteValues[] = {
    {ePalette::colour, {8600, "Color"}, "color"},
    {ePalette::grey, {8601, "Grayscale"}, "gray", "GRAYscale"},
    {ePalette::colourInverted, {8602, "Color Inv"}, "colorInv", "CINVerted"},
    {ePalette::greyInverted, {8603, "Grayscale Inv"}, "grayInv", "GINVerted"},
    {ePalette::dynamic, {8604, "Dynamic"}, "dynamic"},
};
constexpr tEnumTable Values(ePalette) {
    return paletteValues;
}
// clang-format on

}  // namespace orvista
