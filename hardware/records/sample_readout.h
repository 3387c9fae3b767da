#pragma once

// The samples of a record in acquisition memory, which has no array of its own: read as many as are needed, when they
// are needed. The signal path is halted or it is the caller.

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "hardware/records/waveform_buffers.h"

namespace orvista {

// Samples from number `first` of the buffer on, in its format. Gives how many came; what lies outside of the record
// doesn't.
std::size_t ReadSamples(const tWaveBuffer& buffer, std::int64_t first, std::span<std::byte> bytes);

template <class T>
std::vector<T> ReadSamples(const tWaveBuffer& buffer, std::int64_t first, std::size_t count) {
    std::vector<T> samples(count);
    samples.resize(ReadSamples(buffer, first, std::as_writable_bytes(std::span(samples))));
    return samples;
}

}  // namespace orvista
