#pragma once

// The wave generator: its channels in the ASIC, its modulation and the front socket's stage in the FPGA.

#include <cstdint>

#include "registers/bit_field.h"
#include "registers/registers.h"

namespace reg {

// Channel G has the registers of R so much further on. wfm_run has two bits for each, one for each segment.
constexpr int generatorChannelStep = G_wfm_frame_point1 - R_wfm_frame_point1;

// fg_control: a code for 10 ms moves a relay; then the attenuator behind the filter (4 to its power), and two switches.
enum class eGeneratorRelay : std::uint32_t { on = 1, undivided = 3, divided = 4, off = 6, idle = 7 };
constexpr Field<eGeneratorRelay> generatorRelay{0, 3};
constexpr Field<int> generatorAttenuator{3, 2};
constexpr std::uint32_t generatorSineFilter = 0x20, generatorPath = 0x80;

// mod_arb_config
constexpr std::uint32_t modulationOff = 0, modulatesFrequency = 40, shiftsFrequency = 2093;
constexpr std::uint32_t modulationGainTable = 2;  // besides, the gain follows the frequency by a table

}  // namespace reg
