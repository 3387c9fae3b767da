#pragma once

// The way of a video signal to the trigger, in the FPGA's misc_control: which channel, and on which side its sync
// pulses are.

#include <cstdint>

namespace reg::fpga {

constexpr std::uint32_t videoOn = 1, videoPositive = 8, videoSecam = 16, videoBits = 31;
constexpr std::uint32_t VideoChannel(int channel) {
    return static_cast<std::uint32_t>(channel) << 1;
}
constexpr int ChannelOfVideo(std::uint32_t control) {
    return static_cast<int>(control >> 1 & 3);
}

}  // namespace reg::fpga
