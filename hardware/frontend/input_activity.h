#pragma once

// What the comparators of the inputs without a converter saw, at the thresholds that are set. Analog channels tell
// their extremes: ReadCodeExtremes.

#include <cstdint>

namespace orvista {

// A bit for each input.
struct tLogicActivity {
    std::uint32_t high = 0;     // above its threshold now
    std::uint32_t toggled = 0;  // crossed it since the last call
};

tLogicActivity ReadDigitalActivity();   // bit 0 is D0
tLogicActivity ShownDigitalActivity();  // for who looks again and again: it takes nothing from the other one's callers
tLogicActivity ReadExternalActivity();  // bit 0 is the external trigger input

}  // namespace orvista
