#include "analysis/measure/edges.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <functional>

#include "analysis/core/measurement_support.h"
#include "analysis/edges/edge_finder.h"
#include "analysis/edges/levels.h"
#include "runtime/platform_profile.h"

namespace orvista {

eMeasStatus FindEdges(const tMeasContext& context, int wanted, eBothClipped whenClipped) {
    tMeasSource& source = context.source1;
    if (!EnsureEdgeList(source)) return eMeasStatus::aborted;
    const bool isLow = SetMarkerToMiddle(source, context.result) == eMeasStatus::lowSignal;
    if (isLow && !source.absoluteThresholds) return eMeasStatus::lowSignal;
    const bool bothClipped = Has(source, madeOfClipped) || (Has(source, baseClipped) && Has(source, topClipped));
    if (whenClipped == eBothClipped::giveUp && bothClipped) return eMeasStatus::clipped;
    if (ThresholdsOutsideSignal(source)) return eMeasStatus::badThresholds;
    return source.edgeCount < wanted ? eMeasStatus::noEdges : eMeasStatus::ok;
}

const tSourceEdge* NearestEdge(const tMeasSource& source, bool rising) {
    const tSourceEdge* nearest = nullptr;
    const auto distance = [&](const tSourceEdge& edge) { return std::abs(edge.middle - source.Reference()); };
    for (int i = 0; i < source.edgeCount; ++i) {
        const tSourceEdge& edge = source.edges[static_cast<std::size_t>(i)];
        if (source.IsRising(i) == rising && (!nearest || distance(edge) < distance(*nearest))) nearest = &edge;
    }
    return nearest;
}

bool HasFineTimes(const tMeasSource& source) {
    const tWaveBuffer& buffer = *source.buffer;
    return buffer.format == eSampleFormat::codes16 && !IsMemoryType(buffer.type) && HoldsMeans(buffer);
}

namespace {

// In the sample at which it was passed, or between that and the one before.
double CrossingTime(const tMeasSource& source, int sample) {
    const tWaveTime& time = source.buffer->time;
    if (!HasFineTimes(source) || time.count < 2) return time.SampledAt(sample);
    const int after = std::max(sample, 1);
    const std::span<const std::uint16_t> codes = source.buffer->Codes16();
    const int before = codes[static_cast<std::size_t>(after) - 1];
    const int reached = codes[static_cast<std::size_t>(after)];
    if (before == 0 || reached == 0) return time.SampledAt(sample);  // a hole
    if (before == reached) return time.SampledAt(after - 0.5);
    const tWaveScale& scale = source.buffer->scale;
    const double part = (source.buffer->levels.mMiddleLevel - scale.Volts(before)) / ((reached - before) * scale.scale);
    return time.SampledAt(after - 1 + std::clamp(part, 0.0, 1.0));
}

// Noise and the steps of the converter move the sample at which a slow signal passes a level. As many samples as lie
// before it tell the time, of all from `first` to `end`, and the slope the rest from the border of codes to the level.
double PassingTime(const tWaveBuffer& buffer, int first, int end, double level, double voltsPerSample) {
    const tWaveScale& scale = buffer.scale;
    const int code = static_cast<int>(std::ceil(scale.centre + (level - scale.offset) / scale.scale));
    const bool upwards = voltsPerSample * scale.scale > 0;
    const auto all = static_cast<std::ptrdiff_t>(end - first);
    std::ptrdiff_t before = 0;
    double border = code - 0.5;
    const auto look = [&](const auto& samples, std::ptrdiff_t around, const auto& codeOf) {
        const auto start = samples.begin() + first;
        before =
            std::count_if(start, start + all, [&](const auto& sample) { return (codeOf(sample) < code) == upwards; });
        // It lies between the codes on either side.
        int lower = INT_MIN, upper = INT_MAX;
        for (std::ptrdiff_t i = std::max<std::ptrdiff_t>(before - around, 0); i < std::min(before + around, all); ++i) {
            const int each = codeOf(start[i]);
            lower = std::max(lower, each < code ? each : INT_MIN);
            upper = std::min(upper, each < code ? INT_MAX : each);
        }
        if (lower != INT_MIN && upper != INT_MAX) border = (lower + upper) / 2.0;
    };
    constexpr std::ptrdiff_t close = 4;
    if (buffer.format == eSampleFormat::points)
        look(buffer.Samples<tWavePoint>(), close, [](const tWavePoint& at) { return at.first; });
    else if (buffer.format == eSampleFormat::codes8)
        look(buffer.Codes8(), close, std::identity());
    else
        look(buffer.Codes16(), all, std::identity());  // they may have the steps of 8 bits
    const double most = (end - first) / 2.0;
    const double rest = std::clamp((level - scale.Volts(border)) / voltsPerSample, -most, most);
    return buffer.time.SampledAt(first + static_cast<double>(before) - 0.5 + rest);
}

double VoltsPerSample(const tWaveLevels& levels, const tSourceEdge& edge, bool rising) {
    const double volts = levels.mUpperLevel - levels.mLowerLevel;
    return (rising ? volts : -volts) / (edge.last - edge.first);
}

// Samples of a slow edge that are still there.
bool HasSlowEdge(const tMeasSource& source, const tSourceEdge& edge, int fewest) {
    return !source.IsDigital() && !HasFineTimes(source) && !IsMemoryType(source.buffer->type) &&
           edge.last - edge.first >= fewest && source.buffer->levels.mUpperLevel > source.buffer->levels.mLowerLevel;
}

}  // namespace

double TimeOnEdge(const tMeasSource& source, const tSourceEdge& edge, bool rising) {
    if (!HasSlowEdge(source, edge, 4)) return CrossingTime(source, edge.middle);
    const tWaveLevels& levels = source.buffer->levels;
    return PassingTime(*source.buffer, edge.first, edge.last, levels.mMiddleLevel,
                       VoltsPerSample(levels, edge, rising));
}

tEdgeEnds EndsOfEdge(const tMeasSource& source, const tSourceEdge& edge, bool rising) {
    const tWaveTime& time = source.buffer->time;
    if (!HasSlowEdge(source, edge, 32)) return {time.SampledAt(edge.first), time.SampledAt(edge.last)};
    const tWaveLevels& levels = source.buffer->levels;
    const auto passing = [&](int sample, double level) {
        const int around = (edge.last - edge.first) / 8;
        return PassingTime(*source.buffer, std::max(sample - around, 0), std::min(sample + around, time.count), level,
                           VoltsPerSample(levels, edge, rising));
    };
    return {passing(edge.first, rising ? levels.mLowerLevel : levels.mUpperLevel),
            passing(edge.last, rising ? levels.mUpperLevel : levels.mLowerLevel)};
}

double FrontEndRiseTime() {
    struct tRow {
        int bandwidthMHz;
        double seconds;
    };
    constexpr tRow rows[] = {{70, 5.8e-9}, {100, 3.5e-9}, {200, 2e-9}, {350, 1e-9}, {500, 7e-10}};
    for (const tRow& row : rows)
        if (PlatformProfile().bandwidthMHz <= row.bandwidthMHz) return row.seconds;
    return 3.5e-10;
}

eMeasStatus LimitFromBelow(tMeasResult& result, double limit) {
    // As floats, so that a time that is just the limit isn't taken for a shorter one.
    if (static_cast<float>(result.value) >= static_cast<float>(limit)) return eMeasStatus::ok;
    result.value = limit;
    result.resolution = 0.1 * limit;
    return eMeasStatus::less;
}

double ShortestPulse(const tMeasSource& source) {
    const int samples = source.digitalEdges ? 2 : source.missesEdges ? kFewestSamples : 3;
    return std::max(FrontEndRiseTime() / 2, samples * source.buffer->time.interval);
}

}  // namespace orvista
