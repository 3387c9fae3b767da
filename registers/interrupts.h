#pragma once

// The sources behind the FPGA's interrupt line, as bits of interrupt_mask and interrupt_status.

#include <cstdint>

namespace reg {

enum eInterruptBit { generatorOverloadBit = 0, pllBit = 2, probePowerBit = 3, calibrationButtonBit = 4, firstOverloadBit = 12 };
constexpr std::uint32_t InterruptMask(int bit) {
    return 1u << bit;
}
constexpr std::uint32_t channelOverloads = 0xf000;

}  // namespace reg
