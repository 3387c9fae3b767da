#pragma once

// The reduced copies of a record that the core measures.

#include <cstdint>

#include "registers/bit_field.h"

namespace reg {

// cx_meas_loc_... and xl_meas_loc_...: in DDR memory a location counts blocks.
constexpr std::uint32_t copyBlockBytes = 64;
constexpr std::uint32_t copyInDdr = 1u << 25, notCopied = copyInDdr | 0x7ffff;

// cx_meas_data_format_... and xl_meas_data_format_...
enum eCopyFormat { copyPeaks = 0, copyMeans = 2 };
enum eDigitalCopyFormat { copyFirstPod = 0, copyBothPods = 1, copyTwoLanes = 2, copyFourLanes = 3, copySecondPod = 4 };

// meas_config; a write clears what is told here
constexpr std::uint32_t lastPlotsCopied = 1 << 8, recordDone = 1 << 10, copiesDone = 1 << 11;

}  // namespace reg
