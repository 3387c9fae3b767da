/*
 * Turns raw samples of three formats into signed measurement codes around the converter's centre,
 * upside down where the scale is negative, with kHoleCode for the holes. LoadMeasSamples fills the
 * source first; CodesForSums then hands out those codes or, for points, a second set kept in the
 * source until the next load. LoadPeaks reads the buffer itself, and FillSampleHoles works in
 * place on the codes it is given.
 */
#include "analysis/edges/measurement_samples.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "analysis/edges/sample_blocks.h"

namespace orvista {
namespace {

// From the centre, in measurement codes.
int Height(std::uint8_t code) {
    // On the same scale as the wider codes: 200 gives 1152 here, and so does 51200 below.
    return (code - 128) * 16;
}
int Height(std::uint16_t code) {
    return (code >> 4) - 2048;
}
int Height(const tWavePoint& point) {
    return Height(point.first);
}
bool IsHole(std::uint8_t code) {
    return code == 0;
}
bool IsHole(std::uint16_t code) {
    return code == 0;
}
bool IsHole(const tWavePoint& point) {
    return point.first == 0;
}

template <class T>
int Convert(std::span<const T> samples, std::int16_t* codes, int sign) {
    int holes = 0;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const bool hole = IsHole(samples[i]);
        // The hole's marker keeps its value when the signal is inverted.
        codes[i] = static_cast<std::int16_t>(hole ? kHoleCode : sign * Height(samples[i]));
        holes += hole;
    }
    return holes;
}

}  // namespace

bool LoadMeasSamples(tMeasSource& source) {
    const tWaveBuffer& buffer = *source.buffer;
    source.codes.clear();
    // Empty, it no longer matches the size of the codes, which makes CodesForSums compute it anew.
    source.anyCodes.clear();
    source.holes = 0;
    if (!buffer.HasSamples()) return false;
    source.codes.resize(static_cast<std::size_t>(buffer.time.count));
    const int sign = buffer.scale.scale < 0 ? -1 : 1;
    const bool complete = ForEachAnalogBlock(buffer, [&](auto samples, int first) {
        source.holes += Convert(samples, source.codes.data() + first, sign);
        return true;
    });
    // A halted run has filled only some of the blocks, so none of them is kept.
    if (!complete) source.codes.clear();
    return complete;
}

std::span<const std::int16_t> CodesForSums(tMeasSource& source) {
    const tWaveBuffer& buffer = *source.buffer;
    if (buffer.format != eSampleFormat::points) return source.codes;
    if (source.anyCodes.size() != source.codes.size()) {
        const int sign = buffer.scale.scale < 0 ? -1 : 1;
        source.anyCodes.resize(source.codes.size());
        std::ranges::transform(buffer.Points(), source.anyCodes.begin(), [sign](const tWavePoint& point) {
            return static_cast<std::int16_t>(point.any == 0 ? kHoleCode : sign * Height(point.any));
        });
    }
    return source.anyCodes;
}

bool LoadPeaks(const tMeasSource& source, double level, int band, std::vector<std::int16_t>& codes) {
    const int sign = source.buffer->scale.scale < 0 ? -1 : 1;
    codes.clear();
    codes.reserve(2 * static_cast<std::size_t>(source.buffer->time.count));
    bool isHigh = false;
    return ForEachBlock<tWavePoint>(*source.buffer, [&](std::span<const tWavePoint> points, int) {
        for (const tWavePoint& point : points) {
            if (point.minimum == 0 || point.maximum == 0) {
                codes.insert(codes.end(), 2, kHoleCode);
                continue;
            }
            if (codes.empty()) isHigh = sign * Height(point) > level;
            // Inverting swaps the lowest and the highest, hence they are sorted again.
            const auto [low, high] = std::minmax({sign * Height(point.minimum), sign * Height(point.maximum)});
            codes.push_back(static_cast<std::int16_t>(isHigh ? high : low));
            codes.push_back(static_cast<std::int16_t>(isHigh ? low : high));
            // The side changes only beyond the band. With level 0 and band 40, a signal that is
            // low takes a point of -100 to 200 as -100, 200 and is high then. A next one of -20 to
            // 180 becomes 180, -20 and leaves it high, as -20 is within the band.
            isHigh = isHigh ? codes.back() >= level - band : codes.back() > level + band;
        }
        return true;
    });
}

std::span<std::int16_t> FillSampleHoles(std::span<std::int16_t> codes) {
    const auto isSample = [](std::int16_t code) { return code != kHoleCode; };
    const auto first = std::ranges::find_if(codes, isSample);
    auto before = first;
    for (auto at = first; at != codes.end(); ++at) {
        if (!isSample(*at)) continue;
        // 0 at the first sample and 1 between neighbours: the loop below then has nothing to fill,
        // and the slope goes unused.
        const auto steps = at - before;
        const double slope = static_cast<double>(*at - *before) / static_cast<double>(steps);
        // Two holes between 100 and 160 make three steps of 20, and become 120 and 140.
        for (int i = 1; i < steps; ++i) before[i] = static_cast<std::int16_t>(std::lround(*before + i * slope));
        before = at;
    }
    // With nothing but holes, before is the end itself, and one past it would be outside the
    // codes.
    return first == codes.end() ? std::span<std::int16_t>{} : std::span<std::int16_t>(first, before + 1);
}

}  // namespace orvista
