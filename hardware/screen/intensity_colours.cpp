#include "hardware/screen/intensity_colours.h"

namespace orvista {

// The faintest level that is drawn at all still has 768 of 4095 parts of the full brightness.
Rgb GradedColour(Rgb full, int level, bool inverted) {
    const int scale = level == 0 ? 0 : level * 3327 / 255 + 768;
    const auto graded = [&](int component) {
        const int value = component * scale / 4095;
        return static_cast<std::uint8_t>(inverted ? 255 - value : value);
    };
    return {graded(full.red), graded(full.green), graded(full.blue)};
}

}  // namespace orvista
