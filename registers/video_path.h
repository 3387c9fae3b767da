#pragma once

// The way of a video signal to the trigger.

#include <cstdint>

#include "registers/bit_field.h"

namespace reg {

// videoTrigMisc1: which event of the picture admits a trigger, and which pulses trigger then.
enum class eVideoEvent : std::uint8_t {
    field1,
    field2,
    anyField,
    line1,       // a counted line of the first field
    line2,       // of the second one
    lineInTurn,  // of both in turn
    all = 7,
};
enum class eVideoPulses : std::uint8_t { composite, lineSync, vertical = 5 };
enum class eVideoInput : std::uint8_t { separator, pattern3 };
constexpr Field<eVideoEvent> videoEvent{0, 3};
constexpr Field<eVideoPulses> videoPulses{3, 3};
constexpr Field<eVideoInput> videoInput{8, 2};

constexpr std::uint32_t videoParked = 1 << 10;  // videoTrigMisc2

}  // namespace reg

// The FPGA's misc_control: which channel, and on which side its sync pulses are.

namespace reg::fpga {

constexpr std::uint32_t videoOn = 1, videoPositive = 8, videoSecam = 16, videoBits = 31;
constexpr std::uint32_t VideoChannel(int channel) {
    return static_cast<std::uint32_t>(channel) << 1;
}
constexpr int ChannelOfVideo(std::uint32_t control) {
    return static_cast<int>(control >> 1 & 3);
}

}  // namespace reg::fpga
