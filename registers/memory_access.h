#pragma once

// The ways from the core to the ASIC's memories.

#include <cstdint>

namespace reg {

// ddr_block_operation: between the DDR memory and the window at ddr_buf_base
constexpr std::uint32_t windowToMemory = 1, memoryToWindow = 4;

// The memory pointers: memptr_read_config and memptr_decim_ntake, and the same of each channel
constexpr std::uint32_t pointerReadsDdr = 16, pointerTakesAll = 255;
constexpr std::uint32_t pointerReadsSerial = 32;  // plus the lane: words of serial decoders (serial_decoders.h)

// seg_mem_ctl: segments of one acquisition
constexpr std::uint32_t segmentsOff = 1, segmentsFill = 10, segmentsFillInCircles = 14;

}  // namespace reg
