#pragma once

// The codes of the composed screen: below 256 a palette entry, 4096 + 256 c + level the brightness of analog channel c.

#include <cstdint>

#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"

namespace orvista {

inline constexpr int kFirstGradedCode = 4096;
inline constexpr int kEndOfGradedCodes = kFirstGradedCode + 4 * 256;

// The palette entry that comes closest. A channel's levels share eight entries.
constexpr std::uint8_t IndexOfCode(std::uint16_t code) {
    if (code < 256) return static_cast<std::uint8_t>(code);
    const int channel = code >= kFirstGradedCode && code < kEndOfGradedCodes ? (code - kFirstGradedCode) / 256 : 0;
    return static_cast<std::uint8_t>(colour::firstGrade + 8 * channel + (code & 255) / 32);
}

// A trace's colour at a level; `inverted` for grey on white.
Rgb GradedColour(Rgb full, int level, bool inverted);

}  // namespace orvista
