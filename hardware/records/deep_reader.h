#pragma once

// A record in acquisition memory, reduced while it is read: as many points as a caller can use, whatever its length.

#include <cstddef>
#include <vector>

#include "hardware/records/waveform_buffers.h"

namespace orvista {

enum class eReduction : std::uint8_t {
    none,      // every sample, however many
    single,    // the first sample of each group; of peaks and means still their extremes and their mean
    extremes,  // minimum and maximum of each group; of digital channels, whether they toggled
};

struct tReducedRecord {
    eSampleFormat format = eSampleFormat::codes8;
    tWaveTime time;
    std::vector<std::byte> data;

    template <class T>
    std::span<const T> Samples() const {
        return {reinterpret_cast<const T*>(data.data()), data.size() / sizeof(T)};
    }
};

// At most `limit` points. A long read gives up, with an empty result, when `stop` says so.
tReducedRecord ReadRecord(const tWaveBuffer& buffer, std::size_t limit, eReduction reduction, bool (*stop)() = nullptr);

// Samples that make one point. An even number, so that peak detect's pairs stay together.
std::size_t GroupSize(std::size_t samples, std::size_t points);

}  // namespace orvista
