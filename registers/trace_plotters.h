#pragma once

// The plotters of analog and digital traces.

#include <cstdint>

#include "registers/bit_field.h"

namespace reg {

// Registers that enable something for all plots have two bits for each, of its accurate and of its fast frames. The
// plots are main current, main last, zoom current, zoom last.
constexpr std::uint32_t plotEnable[] = {0x05, 0x0A, 0x50, 0xA0};

// cx_plot_mode_...
constexpr std::uint32_t plotManySamples = 4;

// cx_pd_config_...: how steeply rows are graded by their hits. The upper part of the steepness has a mark of its own
// and is counted from 1.
constexpr std::uint32_t plotUngraded = 0x400, plotGraded = 0x800;
constexpr std::uint32_t GradingWord(std::uint32_t steepness) {
    const std::uint32_t upper = steepness / 8;
    return plotGraded | (upper == 0 ? 0 : 8 + 16 * (upper - 1)) | steepness % 8;
}
constexpr std::uint32_t SteepnessOf(std::uint32_t word) {
    if ((word & plotGraded) == 0) return 0;
    return ((word & 8) != 0 ? 8 * ((word >> 4 & 7) + 1) : 0) + (word & 7);
}

// The map of digital traces at li_base has a byte for each line of the screen: the line's role, and on the line where a
// slot begins its number. It stands on the line above when another slot begins there.
constexpr Field<int> slotOfLine{0, 4};
constexpr std::uint8_t lineBeginsSlot = 0x10, lineRole = 0x60, lineTop = 0x20, lineInside = 0x40, lineBottom = 0x60;

// selected_tdb: the input that is drawn over the others
constexpr std::uint32_t digitalSelected = 16;
constexpr Field<int> selectedDigital{0, 4};

}  // namespace reg
