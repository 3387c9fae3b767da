#pragma once

// How samples come into acquisition memory.

#include <cstdint>

#include "registers/bit_field.h"

namespace reg {

// scope_store_config: the ASIC's own channels, and the format
constexpr Field<> storedChannels{0, 4};
constexpr std::uint32_t storesMeans = 0x40, storesPeaks = 0x2000;
constexpr std::uint32_t storesAll = 0x100;       // else samples only go to the record of repetitive acquisitions
constexpr std::uint32_t storesAnySample = 0x10;  // of those that one is kept of, not the first; peaks come with both

// logic_store_config
constexpr std::uint32_t storesFirstPod = 1, storesSecondPod = 2, storesGlitches = 4;

// scope_c1_maxmin and its neighbours
constexpr Field<int> highestCode{16, 8}, lowestCode{0, 8};

// logic_activity has two bits for each input, misc_activity two for the external one.
constexpr std::uint32_t PinBelow(int input) {
    return 1u << (2 * input);
}
constexpr std::uint32_t PinToggled(int input) {
    return 2u << (2 * input);
}
constexpr std::uint32_t externalAbove = 1 << 16, externalToggled = 1 << 17;

}  // namespace reg
