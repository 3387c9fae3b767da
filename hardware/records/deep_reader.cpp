/*
 * Makes each point of a record from a group of `size` consecutive samples, which must be at least
 * 1. The record's format decides the type of the samples and the function that turns one group
 * into a point. Reduce fetches the samples in blocks and calls this function, while Read hides
 * whether they come from acquisition memory or from a buffer. The result shrinks to the points
 * that were made, so its size tells callers whether the record ended early.
 */
#include "hardware/records/deep_reader.h"

#include <algorithm>
#include <cstring>
#include <type_traits>
#include <utility>

#include "hardware/records/sample_readout.h"
#include "hardware/setup/acquisition_setup.h"

namespace orvista {
namespace {

constexpr std::size_t kBlock = 65536;  // samples that are read at once

template <class T>
T First(std::span<const T> samples) {
    return samples[0];
}

// Holes don't count.
std::uint16_t Mean(std::span<const std::uint16_t> samples) {
    std::uint32_t sum = 0, holes = 0;  // of a block at most
    for (const std::uint16_t sample : samples) sum += sample, holes += sample == 0;
    const std::uint32_t count = static_cast<std::uint32_t>(samples.size()) - holes;
    // Rounds to the nearest code, and a group of nothing but holes stays a hole. Codes 10, 0 and
    // 13 have the sum 23 and a count of 2, which gives (23 + 1) / 2 = 12.
    return static_cast<std::uint16_t>(count == 0 ? 0 : (sum + count / 2) / count);
}

// Lines are narrow: between two of its points there may be all that a spectrum shows.
std::uint16_t Largest(std::span<const std::uint16_t> samples) {
    return std::ranges::max(samples);
}

tWavePoint Peaks(std::span<const tWavePoint> samples) {
    tWavePoint point = samples[0];
    // A hole's minimum of 0 wraps to 255 and so loses against real ones: 0, 40 and 37 become 255,
    // 39 and 36, and the result is 37. If all are holes, 255 + 1 wraps back to 0.
    std::uint8_t low = 255, high = 0;  // low: one less than it is, so that holes are the highest
    for (const tWavePoint& sample : samples) {
        low = std::min(low, static_cast<std::uint8_t>(sample.minimum - 1));
        high = std::max(high, sample.maximum);
    }
    point.minimum = static_cast<std::uint8_t>(low + 1);
    point.maximum = high;
    return point;
}

template <class T>
std::span<T> As(std::span<std::byte> bytes) {
    return {reinterpret_cast<T*>(bytes.data()), bytes.size() / sizeof(T)};
}

// How many came.
template <class T>
std::size_t Read(const tWaveBuffer& record, std::size_t first, std::span<T> samples) {
    if (IsMemoryType(record.type))
        return ReadSamples(record, static_cast<std::int64_t>(first), std::as_writable_bytes(samples));
    const std::span<const T> all = record.Samples<T>();
    // A start behind the end gives an empty span and so a count of 0; subspan itself must not be
    // called with an offset beyond the size.
    const std::span<const T> wanted = all.subspan(std::min(first, all.size()));
    const std::size_t count = std::min(samples.size(), wanted.size());
    std::memcpy(samples.data(), wanted.data(), count * sizeof(T));
    return count;
}

template <class T, class Point = T, class Reducer>
std::vector<std::byte> Reduce(const tWaveBuffer& record, std::size_t size, std::size_t first, std::size_t count,
                              std::vector<std::byte> bytes, Reducer reduce) {
    bytes.resize(count * sizeof(Point));
    // Taken after the resize, which may move the memory.
    const std::span<Point> points = As<Point>(bytes);
    std::size_t done = 0;
    // Nothing to reduce, so the samples go straight into the result. When the point has another
    // type, even single samples need the reducer.
    if (std::is_same_v<T, Point> && size == 1) {
        done = Read(record, first, As<T>(bytes));
    } else {
        // Whole groups only, so that none is split between two reads: with a size of 100, 655
        // points or 65,500 samples. A group larger than a block is read in one piece.
        const std::size_t block = std::max<std::size_t>(kBlock / size, 1);  // points
        std::vector<T> samples;
        for (bool ends = false; done < count && !ends;) {
            samples.resize(std::min(block, count - done) * size);
            const std::size_t came = Read(record, (first + done) * size, std::span(samples));
            for (std::size_t i = 0; i + size <= came; i += size)
                points[done++] = reduce(std::span<const T>(samples).subspan(i, size));
            // Fewer samples than asked for mean that the record is over. What is left of an
            // incomplete group has been dropped by the loop above.
            ends = came < samples.size();
        }
    }
    bytes.resize(done * sizeof(Point));
    return bytes;
}

// Codes of a converter, with extremes that leave out holes.
class cPointMaker {
public:
    explicit cPointMaker(bool dither) : mDither(dither) {}
    tWavePoint operator()(std::span<const std::uint8_t> codes) {
        std::uint8_t low = 255, high = 0;  // low: one less than it is, as above
        for (const std::uint8_t code : codes) {
            low = std::min(low, static_cast<std::uint8_t>(code - 1));
            high = std::max(high, code);
        }
        // The sequence starts from 0 in each new maker, so the same record gives the same points
        // every time. The lowest bits of such a generator repeat after a few steps, which is why
        // the choice below leaves out eight of them.
        mRandom = mRandom * 1664525 + 1013904223;
        const std::uint8_t any = codes[(mRandom >> 8) % codes.size()];
        return {any, mDither ? any : codes[0], static_cast<std::uint8_t>(low + 1), high};
    }

private:
    bool mDither;
    std::uint32_t mRandom = 0;
};

// Two bits for each channel: its first level and, above it, whether it changed.
std::uint16_t Changes(std::span<const std::uint8_t> levels) {
    // Moves bit n to bit 2n and leaves the odd bits free: 0x05 becomes 0x11.
    const auto spread = [](unsigned bits) {
        bits = (bits | bits << 4) & 0x0F0F;
        bits = (bits | bits << 2) & 0x3333;
        return (bits | bits << 1) & 0x5555;
    };
    unsigned changed = 0;
    // A bit stays set once a level differed from the first one, even if it came back. Levels 1, 3,
    // 1 give changed = 2 and the result 1 | 4 << 1 = 9: the lowest channel is high and steady, the
    // next one low with a change.
    for (const std::uint8_t level : levels) changed |= level ^ levels[0];
    return static_cast<std::uint16_t>(spread(levels[0]) | spread(changed) << 1);
}

}  // namespace

std::vector<std::byte> ReadGrouped(const tWaveBuffer& record, std::size_t size, std::size_t first, std::size_t count,
                                   std::vector<std::byte> room) {
    switch (record.format) {
        case eSampleFormat::points:
            return Reduce<tWavePoint>(record, size, first, count, std::move(room), Peaks);
        case eSampleFormat::codes16:
            return Reduce<std::uint16_t>(record, size, first, count, std::move(room), Mean);
        case eSampleFormat::codes8:
        case eSampleFormat::levels:
            return Reduce<std::uint8_t>(record, size, first, count, std::move(room), First<std::uint8_t>);
        case eSampleFormat::computed:
            // Computed records other than spectra go on to the cases below, where the first sample
            // stands for its group.
            if (IsSpectrum(record.source))
                return Reduce<std::uint16_t>(record, size, first, count, std::move(room), Largest);
            [[fallthrough]];
        case eSampleFormat::bits:
        case eSampleFormat::podLevels:
            return Reduce<std::uint16_t>(record, size, first, count, std::move(room), First<std::uint16_t>);
        case eSampleFormat::podWords:
            return Reduce<std::uint32_t>(record, size, first, count, std::move(room), First<std::uint32_t>);
        // Bus words can't be grouped; the caller gets an empty vector.
        case eSampleFormat::busWords:
            break;
    }
    return {};
}

double TimeInGroup(const tWaveBuffer& record, int size) {
    // Must name the same records for which ReadGrouped uses Mean or Largest. Groups of 4 samples
    // have their middle 1.5 intervals after the first one, groups of 1 at the sample itself.
    const bool isOfAll = record.format == eSampleFormat::codes16 || IsSpectrum(record.source);
    return isOfAll ? (size - 1) / 2.0 * record.time.interval : 0;
}

std::vector<std::byte> ReadAsPoints(const tWaveBuffer& record, std::size_t size, std::size_t count) {
    if (record.format == eSampleFormat::codes8)
        return Reduce<std::uint8_t, tWavePoint>(record, size, 0, count, {}, cPointMaker(LastAcqSetup().HasDither()));
    if (record.format == eSampleFormat::levels)
        return Reduce<std::uint8_t, std::uint16_t>(record, size, 0, count, {}, Changes);
    return ReadGrouped(record, size, 0, count);
}

}  // namespace orvista
