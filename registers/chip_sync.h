#pragma once

// How the ASICs keep step with each other.

#include <cstdint>

#include "registers/bit_field.h"

namespace reg {

// chip_sync_config and prog_sync_config: the lane on which the others' pulse comes in, and how long the own one is
constexpr Field<> syncLane{2, 2}, syncPulse{0, 2};
constexpr std::uint32_t syncsWithOthers = 0x10;

// mclk_sync_config: the lane, and what the sample clock takes along
constexpr Field<> clockSyncLane{0, 2}, clockSyncSignals{2, 3};

// prog_config: the clock of the programming link
constexpr Field<> progCycle{0, 7};
constexpr std::uint32_t progIsFast = 0x80;

}  // namespace reg
