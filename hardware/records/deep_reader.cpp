#include "hardware/records/deep_reader.h"

#include <algorithm>
#include <bit>
#include <concepts>

#include "hardware/records/sample_readout.h"

namespace orvista {
namespace {

constexpr std::size_t kBlock = 65536;  // samples between two looks at `stop`

// Each kind of group takes samples one row after the other and then gives its point.

template <class T>
struct tFirst {
    T point{};
    std::size_t count = 0;
    void Add(std::span<const T> samples) {
        if (count == 0) point = samples[0];
        count += samples.size();
    }
    T Take() const { return point; }
};

struct tMean {
    std::uint64_t sum = 0;
    std::size_t count = 0;
    void Add(std::span<const std::uint16_t> samples) {
        for (std::uint16_t sample : samples) sum += sample;
        count += samples.size();
    }
    std::uint16_t Take() const { return static_cast<std::uint16_t>((sum + count / 2) / count); }
};

struct tCodePeaks {
    tWavePoint point{0, 0, 255, 0};
    std::size_t count = 0;
    void Add(std::span<const std::uint8_t> codes) {
        if (count == 0) point.first = codes[0];
        std::uint8_t low = point.minimum, high = point.maximum;
        for (std::uint8_t code : codes) low = std::min(low, code), high = std::max(high, code);
        point = {codes[codes.size() / 2], point.first, low, high};
        count += codes.size();
    }
    tWavePoint Take() const { return point; }
};

struct tPeaks {
    tWavePoint point{0, 0, 255, 0};
    std::size_t count = 0;
    void Add(std::span<const tWavePoint> samples) {
        if (count == 0) point.first = samples[0].first;
        point.any = samples[samples.size() / 2].any;
        for (const tWavePoint& sample : samples) {
            point.minimum = std::min(point.minimum, sample.minimum);
            point.maximum = std::max(point.maximum, sample.maximum);
        }
        count += samples.size();
    }
    tWavePoint Take() const { return point; }
};

// One bit a channel becomes two: its level, and above it whether it toggled.
std::uint32_t Spread(std::uint32_t bits) {
    bits = (bits | bits << 8) & 0x00ff00ff;
    bits = (bits | bits << 4) & 0x0f0f0f0f;
    bits = (bits | bits << 2) & 0x33333333;
    return (bits | bits << 1) & 0x55555555;
}

template <std::unsigned_integral Plain, std::unsigned_integral Pairs>
struct tLevels {
    Plain last = 0;
    Plain changed = 0;
    std::size_t count = 0;
    void Add(std::span<const Plain> samples) {
        if (count == 0) last = samples[0];
        for (Plain sample : samples) changed |= sample ^ last, last = sample;
        count += samples.size();
    }
    Pairs Take() const { return static_cast<Pairs>(Spread(last) | Spread(changed) * 3); }
};

template <std::unsigned_integral Pairs>
struct tToggles {
    static constexpr Pairs levels = static_cast<Pairs>(0x55555555);
    Pairs first = 0;
    Pairs toggled = 0;  // in the odd bits
    std::size_t count = 0;
    void Add(std::span<const Pairs> samples) {
        if (count == 0) first = samples[0];
        for (Pairs sample : samples)
            toggled |= static_cast<Pairs>((((sample ^ first) & levels) << 1) | (sample & ~levels));
        count += samples.size();
    }
    Pairs Take() const { return first | toggled; }
};

template <class Sample, class Group>
void Reduce(const tWaveBuffer& buffer, std::size_t size, eSampleFormat format, bool (*stop)(), tReducedRecord& result) {
    using Point = decltype(Group().Take());
    const auto total = static_cast<std::size_t>(buffer.time.count);
    result.format = format;
    result.data.resize((total + size - 1) / size * sizeof(Point));
    auto* point = reinterpret_cast<Point*>(result.data.data());
    std::vector<Sample> block(std::min(kBlock, total));
    Group group;
    for (std::size_t done = 0; done < total;) {
        const std::size_t wanted = std::min(block.size(), total - done);
        const std::size_t came = ReadSamples(buffer, static_cast<std::int64_t>(done),
                                             std::as_writable_bytes(std::span(block).first(wanted)));
        if (came < wanted || (stop && stop())) return result.data.clear();
        for (std::size_t used = 0; used < came;) {
            const std::size_t part = std::min(came - used, size - group.count);
            group.Add(std::span<const Sample>(block).subspan(used, part));
            used += part;
            done += part;
            if (group.count < size && done < total) continue;
            *point++ = group.Take();
            group = {};
        }
    }
}

}  // namespace

std::size_t GroupSize(std::size_t samples, std::size_t points) {
    if (samples <= points || points == 0) return 1;
    const std::size_t size = (samples + points - 1) / points;
    return size + size % 2;
}

tReducedRecord ReadRecord(const tWaveBuffer& buffer, std::size_t limit, eReduction reduction, bool (*stop)()) {
    tReducedRecord result;
    result.format = buffer.format;
    if (!IsMemoryType(buffer.type) || !buffer.HasSamples() || limit == 0) return result;
    const auto samples = static_cast<std::size_t>(buffer.time.count);
    const std::size_t size = reduction == eReduction::none ? 1 : GroupSize(samples, limit);
    const bool extremes = reduction == eReduction::extremes && size > 1;
    using enum eSampleFormat;
    switch (buffer.format) {
        case codes8:
            extremes ? Reduce<std::uint8_t, tCodePeaks>(buffer, size, points, stop, result)
                     : Reduce<std::uint8_t, tFirst<std::uint8_t>>(buffer, size, codes8, stop, result);
            break;
        case points:
            Reduce<tWavePoint, tPeaks>(buffer, size, points, stop, result);
            break;
        case codes16:
            Reduce<std::uint16_t, tMean>(buffer, size, codes16, stop, result);
            break;
        case levels:
            extremes ? Reduce<std::uint8_t, tLevels<std::uint8_t, std::uint16_t>>(buffer, size, bits, stop, result)
                     : Reduce<std::uint8_t, tFirst<std::uint8_t>>(buffer, size, levels, stop, result);
            break;
        case podLevels:
            extremes
                ? Reduce<std::uint16_t, tLevels<std::uint16_t, std::uint32_t>>(buffer, size, podWords, stop, result)
                : Reduce<std::uint16_t, tFirst<std::uint16_t>>(buffer, size, podLevels, stop, result);
            break;
        case bits:
            Reduce<std::uint16_t, tToggles<std::uint16_t>>(buffer, size, bits, stop, result);
            break;
        case podWords:
            Reduce<std::uint32_t, tToggles<std::uint32_t>>(buffer, size, podWords, stop, result);
            break;
        default:
            return result;
    }
    if (result.data.empty()) return result;
    const auto group = static_cast<int>(size);
    result.time = buffer.time;
    result.time.interval *= group;
    result.time.count = static_cast<int>((samples + size - 1) / size);
    result.time.refIndex = buffer.time.refIndex / group;
    result.time.refTime = buffer.time.TimeAt(result.time.refIndex * group);
    return result;
}

}  // namespace orvista
