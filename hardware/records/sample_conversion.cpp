/*
 * Rewrites samples from acquisition memory into the form that plots and analysis use. For digital
 * channels PodByte settles the level of eight channels at a time, and the two pack functions join
 * such bytes to words. They look back one sample in their own input and keep nothing between
 * calls, so a block's first sample has no predecessor.
 */
#include "hardware/records/sample_conversion.h"

#include <algorithm>

namespace orvista {
namespace {

// One byte out of eight channels of two bits each.
std::uint16_t PodByte(std::uint16_t sample, std::uint16_t before) {
    std::uint16_t bits = 0;
    for (int channel = 0; channel < 8; ++channel) {
        const int field = sample >> (2 * channel) & 3;
        // Field 3 is high and toggled and takes the level bit of the sample before: after 0 it
        // gives 0, after 1 it gives 1. Fields 1 and 2 give their own low bit, 1 and 0.
        const int level = field == 3 ? before >> (2 * channel) & 1 : field & 1;
        bits = static_cast<std::uint16_t>(bits | level << channel);
    }
    return bits;
}

}  // namespace

void TakeAnySample(std::span<tWavePoint> points) {
    for (tWavePoint& point : points) point.first = point.any;
}

void PackPodBits(std::span<std::uint16_t> out, std::span<const std::uint16_t> pod1, std::span<const std::uint16_t> pod2,
                 bool plain) {
    const auto byteOf = [plain](std::span<const std::uint16_t> pod, std::size_t i) -> int {
        if (i >= pod.size()) return 0;
        // The first sample is compared with 0, so a high channel that toggled there reads as low.
        return plain ? pod[i] & 0xFF : PodByte(pod[i], i ? pod[i - 1] : 0);
    };
    for (std::size_t i = 0; i < out.size(); ++i)
        out[i] = static_cast<std::uint16_t>(byteOf(pod1, i) | byteOf(pod2, i) << 8);
}

void PackBusBits(std::span<std::uint16_t> out, std::span<const std::uint32_t> samples, std::uint16_t members,
                 bool plain) {
    const auto wordOf = [plain](std::uint32_t sample, std::uint32_t before) -> int {
        if (plain) return sample & 0xFFFF;
        return PodByte(sample & 0xFFFF, before & 0xFFFF) |
               PodByte(static_cast<std::uint16_t>(sample >> 16), static_cast<std::uint16_t>(before >> 16)) << 8;
    };
    // Words beyond the last sample stay as they were, whereas PackPodBits fills up with zeros.
    for (std::size_t i = 0; i < std::min(out.size(), samples.size()); ++i) {
        const int all = wordOf(samples[i], i ? samples[i - 1] : 0);
        int packed = 0;
        int place = 0;
        for (int channel = 0; channel < 16; ++channel)
            if (members >> channel & 1) packed |= (all >> channel & 1) << place++;
        out[i] = static_cast<std::uint16_t>(packed);
    }
}

}  // namespace orvista
