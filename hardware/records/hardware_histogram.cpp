/*
 * Sorts the samples of a record into bins by the upper byte of their 16-bit code, and notes the
 * lowest and highest code with their places. ReadHistogram clears the counts and picks the sample
 * type from the buffer's format; Count then reads block after block, and Wide brings each sample
 * to the common scale. The counts go straight into the buffer's levels, so after a stopped pass
 * they are partial and mHistValid stays false.
 */
#include "hardware/records/hardware_histogram.h"

#include <algorithm>

#include "hardware/records/sample_readout.h"

namespace orvista {
namespace {

struct tSample {
    int code;  // that counts, in 16 bits
    int low;
    int high;
};
// An 8-bit code moves into the upper byte: 200 becomes 51200, and the shift by 8 when it is
// counted gives bin 200 again.
tSample Wide(std::uint8_t code) {
    return {code << 8, code << 8, code << 8};
}
tSample Wide(std::uint16_t code) {
    return {code, code, code};
}
tSample Wide(const tWavePoint& point) {
    return {point.first << 8, point.minimum << 8, point.maximum << 8};
}

template <class T>
bool Count(const tWaveBuffer& buffer, tWaveLevels& levels, bool (*stop)()) {
    std::vector<T> block(std::min(65536, buffer.time.count));
    int lowest = 65536, highest = -1;
    for (int done = 0; done < buffer.time.count;) {
        const std::size_t came = ReadSamples(buffer, done, std::as_writable_bytes(std::span(block)));
        if (came == 0 || (stop && stop())) return false;
        for (std::size_t i = 0; i < came; ++i) {
            const tSample sample = Wide(block[i]);
            // Holes count neither as samples nor as extremes, so bin 0 stays empty.
            if (sample.code < 256) continue;  // a hole
            ++levels.mHistogram[static_cast<std::size_t>(sample.code >> 8)];
            ++levels.mHistCount;
            if (sample.low < lowest) lowest = sample.low, levels.mRawMinIndex = done + static_cast<int>(i);
            if (sample.high > highest) highest = sample.high, levels.mRawMaxIndex = done + static_cast<int>(i);
        }
        done += static_cast<int>(came);
    }
    // With nothing but holes `lowest` is still 65536, which would become 0 in 16 bits.
    if (levels.mHistCount == 0) return false;
    levels.mRawMin = static_cast<std::uint16_t>(lowest);
    levels.mRawMax = static_cast<std::uint16_t>(highest);
    return true;
}

}  // namespace

bool ReadHistogram(tWaveBuffer& buffer, bool (*stop)()) {
    tWaveLevels& levels = buffer.levels;
    levels.mHistogram.fill(0);
    levels.mHistCount = 0;
    levels.mHistValid = false;
    if (!IsMemoryType(buffer.type) || !buffer.HasSamples()) return false;
    switch (buffer.format) {
        case eSampleFormat::codes8:
            return levels.mHistValid = Count<std::uint8_t>(buffer, levels, stop);
        case eSampleFormat::codes16:
            return levels.mHistValid = Count<std::uint16_t>(buffer, levels, stop);
        case eSampleFormat::points:
            return levels.mHistValid = Count<tWavePoint>(buffer, levels, stop);
        default:
            return false;
    }
}

}  // namespace orvista
