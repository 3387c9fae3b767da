#pragma once

// The plotter for computed waveforms: two functions, each with a picture for the main and for the zoom window.

#include <cstdint>

namespace reg {

// function1_config and function2_config, by window
constexpr std::uint32_t functionSelected[] = {1 << 5, 1 << 4}, functionShown[] = {1 << 2, 1 << 0};
constexpr std::uint32_t functionStatus = 3 << 6;

// fun_plotter_write_config and function_write_status
constexpr std::uint32_t writesZoom = 2, writesSecondFunction = 4, functionWriting = 8;
constexpr std::uint32_t functionComplete = 1, functionBusy = 2;

// function_display_config
constexpr std::uint32_t FunctionBehindChannels(int function) {
    return 1u << function;
}
constexpr std::uint32_t secondFunctionInFront = 4;

}  // namespace reg
