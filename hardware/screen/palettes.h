#pragma once

// The palettes: RGB for each of the 256 colour numbers that drawing uses.

#include <array>
#include <cstdint>

#include "hardware/screen/drawing.h"

namespace orvista {

using tPalette = std::array<Rgb, 256>;

enum : int {  // settings choose from the first five, as ePalette
    colourOnBlack = 0,
    greyOnBlack = 1,
    colourOnWhite = 2,
    greyOnWhite = 3,
    adjustable = 4,  // starts as a copy of the first
    kPalettes = 5,
    currentPalette = 6,
};

tPalette BuiltInPalette(int palette);  // 0 to 3

// Entries with a part of their own in the drivers; colour::* names what drawing uses most.
namespace colour {
inline constexpr std::uint8_t channel[4] = {14, 16, 18, 20};
inline constexpr std::uint8_t math = 35;       // also channel 2 in the alternative colours
inline constexpr std::uint8_t reference = 50;  // four
inline constexpr std::uint8_t gridLine = 60;
inline constexpr std::uint8_t active = 62;     // what the entry knob turns
inline constexpr std::uint8_t autostore = 80;  // seven: four channels, digital channels, math, rest
inline constexpr std::uint8_t marker[3] = {90, 92, 94};
inline constexpr std::uint8_t firstGrade = 214;  // eight for each analog channel
}  // namespace colour

}  // namespace orvista
