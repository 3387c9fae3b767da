#pragma once

// A record's samples, block by block, wherever they lie: in the buffer's array or in acquisition memory.

#include <algorithm>
#include <span>

#include "hardware/records/sample_readout.h"
#include "hardware/records/signal_path.h"

namespace orvista {

// Calls visit(samples, index of the first one) until that says false, or to the end. False when the signal path was
// halted, or the memory gave no more.
template <class T, class Visit>
bool ForEachBlock(const tWaveBuffer& buffer, const Visit& visit) {
    const int count = buffer.time.count;
    if (!IsMemoryType(buffer.type)) {
        constexpr int block = 10'000;
        const std::span<const T> samples = buffer.Samples<T>();
        if (static_cast<int>(samples.size()) < count) return false;
        for (int first = 0; first < count; first += block) {
            if (!visit(samples.subspan(first, std::min(block, count - first)), first)) break;
            if (IsSigPathHaltRequested()) return false;
        }
        return true;
    }
    std::vector<T> block(std::min(count, 100'000 / static_cast<int>(sizeof(T))));
    for (int first = 0; first < count;) {
        const std::size_t came = ReadSamples(buffer, first, std::as_writable_bytes(std::span(block)));
        if (came == 0 || IsSigPathHaltRequested()) return false;
        if (!visit(std::span<const T>(block).first(came), first)) break;
        first += static_cast<int>(came);
    }
    return true;
}

// The same with the right type of sample for an analog record; false for all others.
template <class Visit>
bool ForEachAnalogBlock(const tWaveBuffer& buffer, const Visit& visit) {
    switch (buffer.format) {
        case eSampleFormat::codes8:
            return ForEachBlock<std::uint8_t>(buffer, visit);
        case eSampleFormat::points:
            return ForEachBlock<tWavePoint>(buffer, visit);
        case eSampleFormat::codes16:
        case eSampleFormat::computed:
            return ForEachBlock<std::uint16_t>(buffer, visit);
        default:
            return false;
    }
}

}  // namespace orvista
