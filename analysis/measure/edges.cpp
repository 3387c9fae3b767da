#include "analysis/measure/edges.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>

#include "analysis/core/measurement_support.h"
#include "analysis/edges/edge_finder.h"
#include "analysis/edges/levels.h"
#include "analysis/edges/thresholds.h"
#include "runtime/platform_profile.h"

namespace orvista {

eMeasStatus FindEdges(const tMeasContext& context, int wanted, eBothClipped whenClipped) {
    tMeasSource& source = context.source1;
    if (!EnsureEdgeList(source)) return eMeasStatus::aborted;
    if (IsTooLowForEdges(source)) return eMeasStatus::lowSignal;
    context.result.y1 = source.buffer->levels.mMiddleLevel;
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

// The codes of a record, whatever it consists of.
template <class Look>
auto LookAtCodes(const tWaveBuffer& buffer, const Look& look) {
    if (buffer.format == eSampleFormat::points)
        return look(buffer.Points(), [](const tWavePoint& at) { return int{at.first}; });
    if (buffer.format == eSampleFormat::codes8)
        return look(buffer.Codes8(), [](std::uint8_t code) { return int{code}; });
    return look(buffer.Codes16(), [](std::uint16_t code) { return int{code}; });
}

// Noise and the steps of the converter move the sample at which a slow signal passes a level. As many samples as lie
// before it tell the time, of all from `first` to `end`. The level lies between the codes on either side; the signal
// takes as long for a code as it stays near, on the side where that is shorter, or jumps over some within a sample.
double PassingTime(const tWaveBuffer& buffer, int first, int end, double level, bool rising) {
    const tWaveScale& scale = buffer.scale;
    const double exact = std::clamp(scale.centre + (level - scale.offset) / scale.scale, 0.0, 65536.0);
    const double near = 3 * buffer.info.codeStep * (scale.centre == 32768 ? 256 : 1);
    const double place = LookAtCodes(buffer, [&](const auto& samples, const auto& codeOf) {
        const auto part = samples.subspan(static_cast<std::size_t>(first), static_cast<std::size_t>(end - first));
        const auto countBelow = [&](double limit) {
            const int code = static_cast<int>(std::ceil(limit));
            return std::ranges::count_if(part, [=](const auto& sample) { return codeOf(sample) < code; });
        };
        const std::ptrdiff_t below = countBelow(exact);
        const auto stays = std::min(below - countBelow(exact - near), countBelow(exact + near) - below);
        const int border = static_cast<int>(std::ceil(exact));
        int lower = INT_MIN, upper = INT_MAX;
        for (const auto& sample : part) {
            const int code = codeOf(sample);
            lower = std::max(lower, code < border ? code : INT_MIN);
            upper = std::min(upper, code < border ? INT_MAX : code);
        }
        const bool upwards = rising == (scale.scale > 0);
        const double before = static_cast<double>(upwards ? below : end - first - below) - 0.5;
        if (lower == INT_MIN || upper == INT_MAX) return before;
        const double perCode = std::max(static_cast<double>(stays) / near, 1.0 / (upper - lower));
        return before + (exact - (lower + upper) / 2.0) * (upwards ? perCode : -perCode);
    });
    return buffer.time.SampledAt(first + place);
}

// How far the signal stays on its side of the middle, looking from a sample one way. Behind that is another edge.
int SamplesBesideMiddle(const tWaveBuffer& buffer, int from, int way, int most) {
    const int middle = buffer.levels.mMiddleCode;
    return LookAtCodes(buffer, [&](const auto& samples, const auto& codeOf) {
        const auto isAbove = [&](int at) { return codeOf(samples[static_cast<std::size_t>(at)]) >= middle; };
        int count = 0;
        for (int at = from; count < most && at >= 0 && at < buffer.time.count; at += way, ++count)
            if (isAbove(at) != isAbove(from)) break;
        return count;
    });
}

// Samples of a slow edge that are still there. What looks slow in a signal of missed pulses holds several of them.
bool HasSlowEdge(const tMeasSource& source, const tSourceEdge& edge, int fewest) {
    return !source.IsDigital() && !source.missesEdges && !HasFineTimes(source) && !IsMemoryType(source.buffer->type) &&
           edge.last - edge.first >= fewest && source.buffer->levels.mUpperLevel > source.buffer->levels.mLowerLevel;
}

}  // namespace

double TimeOnEdge(const tMeasSource& source, const tSourceEdge& edge, bool rising) {
    if (!HasSlowEdge(source, edge, 4)) return CrossingTime(source, edge.middle);
    return PassingTime(*source.buffer, edge.first, edge.last, source.buffer->levels.mMiddleLevel, rising);
}

tEdgeEnds EndsOfEdge(const tMeasSource& source, const tSourceEdge& edge, bool rising) {
    const tWaveTime& time = source.buffer->time;
    if (!HasSlowEdge(source, edge, 32)) return {time.SampledAt(edge.first), time.SampledAt(edge.last)};
    const tWaveLevels& levels = source.buffer->levels;
    const tWaveBuffer& buffer = *source.buffer;
    const int around = (edge.last - edge.first) / 8;
    const int before = SamplesBesideMiddle(buffer, edge.first - 1, -1, around);
    const int behind = SamplesBesideMiddle(buffer, edge.last, 1, around);
    return {PassingTime(buffer, edge.first - before, edge.first + around,
                        rising ? levels.mLowerLevel : levels.mUpperLevel, rising),
            PassingTime(buffer, edge.last - around, edge.last + behind,
                        rising ? levels.mUpperLevel : levels.mLowerLevel, rising)};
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
    const int samples = source.IsDigital() ? 2 : source.missesEdges ? kFewestSamples : 3;
    return std::max(FrontEndRiseTime() / 2, samples * source.buffer->time.interval);
}

}  // namespace orvista
