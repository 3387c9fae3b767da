#pragma once

namespace orvista {

// One of the 256 colours of the palette; the table of their components belongs to the display driver. The ones that
// settings choose have a name.
enum class eColor : int {
    white = 13,
    channel1 = 14,
    channel2 = 16,
    channel3 = 18,
    channel4 = 20,
    digital = 28,
    math = 35,
    reference = 50,
    text = 70,
    warning = 77,
    marker = 90,
};

}  // namespace orvista
