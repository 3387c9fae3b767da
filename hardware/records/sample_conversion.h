#pragma once

// Sample codes to volts, and digital samples to packed bits.

#include <cstdint>
#include <span>

#include "hardware/records/waveform_buffers.h"

namespace orvista {

// Against aliases any one of a point's samples stands for it, not the first one.
void TakeAnySample(std::span<tWavePoint> points);

// Digital samples hold two bits a channel: level, and toggled within the sample. A high channel that toggled gets the
// level of the sample before, so that a pulse shorter than a sample shows. Plain samples hold one bit a channel.
// Pod 1 fills the low byte, pod 2 the high one; an absent pod is empty and gives 0.
void PackPodBits(std::span<std::uint16_t> out, std::span<const std::uint16_t> pod1, std::span<const std::uint16_t> pod2,
                 bool plain);
// The member channels of a bus, packed from bit 0 up. Bit i of the members is channel Di.
void PackBusBits(std::span<std::uint16_t> out, std::span<const std::uint32_t> samples, std::uint16_t members,
                 bool plain);

}  // namespace orvista
