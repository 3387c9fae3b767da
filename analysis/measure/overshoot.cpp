// How far a signal goes beyond its top and base around an edge.

#include <algorithm>

#include "analysis/core/measurement_support.h"
#include "analysis/edges/levels.h"
#include "analysis/measure/edges.h"

namespace orvista {
namespace {

// Starts the wrong way round, so that the first sample replaces both. If there are only holes,
// MeasShoot falls back on top and base, and the result is 0 %.
struct tExtremes {
    int low = 2047;
    int high = kHoleCode;

    void Take(int smallest, int largest) {
        low = std::min(low, smallest);
        high = std::max(high, largest);
    }
};

// From the samples themselves: a point of a reduced record knows the narrow spikes that its code doesn't show.
tExtremes FindExtremes(const tMeasSource& source, int first, int end) {
    const tWaveBuffer& buffer = *source.buffer;
    const int sign = buffer.scale.scale < 0 ? -1 : 1;
    // Brings a byte to measurement codes: 200 becomes (200 - 128) * 16 = 1152, or -1152 with a
    // negative scale. The sign also swaps minimum and maximum, so they are sorted again below.
    const auto code = [sign](int byte) { return sign * (byte - 128) * 16; };
    tExtremes extremes;
    for (int at = first; at < end; ++at) {
        const auto i = static_cast<std::size_t>(at);
        if (source.codes[i] == kHoleCode) continue;
        if (buffer.format == eSampleFormat::points) {
            const tWavePoint& point = buffer.Points()[i];
            const auto [low, high] = std::minmax({code(point.minimum), code(point.maximum)});
            extremes.Take(low, high);
        } else {
            extremes.Take(source.codes[i], source.codes[i]);
        }
    }
    return extremes;
}

enum class eSide { before, after };

struct tSpan {
    int first;
    int end;
};

// Half way to the next edge, and the point behind an edge at least: the overshoot of a fast signal lies there.
tSpan SpanBeside(const tMeasSource& source, eSide side) {
    const int count = source.buffer->time.count;
    // A single edge has no neighbour to share the record with, so both sides get all of it.
    if (source.edgeCount == 1) return {0, count};
    const auto middle = [&](int edge) { return source.edges[static_cast<std::size_t>(edge)].middle; };
    const int edge = source.selectedEdge, at = middle(edge);
    // With edges at 100 and 300 and the second one selected, the span is 200 to 300. Before the
    // first edge the start of the record takes the neighbour's place.
    if (side == eSide::before) return {((edge > 0 ? middle(edge - 1) : 0) + at) / 2, at};
    const int next = edge + 1 < source.edgeCount ? middle(edge + 1) : count;
    // Begins a sample early and goes on for two at least, but not past the next edge: edges at 10
    // and 12 give 9 to 12, where half way would end at 11.
    return {std::max(at - 1, 0), std::max((at + next) / 2, std::min(at + 2, next))};
}

template <eSide side>
eMeasStatus MeasShoot(tMeasContext& context) {
    // Has to come first, because the span and the direction below depend on the edges and the
    // selected one.
    if (const eMeasStatus status = FindEdges(context, 1, eBothClipped::measure); status != eMeasStatus::ok)
        return status;
    const tMeasSource& source = context.source1;
    const tWaveLevels& levels = source.buffer->levels;
    if (levels.mLevelFlags & lowSignal) return eMeasStatus::lowSignal;
    // Without a true top and base there is nothing to compare with. Clipped extremes alone don't
    // stop the measurement; they are dealt with at the end.
    if (levels.mLevelFlags & (topClipped | baseClipped | madeOfClipped)) return eMeasStatus::clipped;
    const tSpan span = SpanBeside(source, side);
    const tExtremes extremes = FindExtremes(source, span.first, span.end);
    // The signal is high after a rising edge and before a falling one; there it is measured
    // upwards from the top, otherwise downwards from the base.
    const bool isHigh = source.IsRising(source.selectedEdge) == (side == eSide::after);
    // Including the level itself keeps the result from going negative when the signal doesn't
    // reach it.
    const int high = isHigh ? std::max<int>(extremes.high, levels.mTopCode) : levels.mBaseCode;
    const int low = isHigh ? levels.mTopCode : std::min<int>(extremes.low, levels.mBaseCode);
    const double amplitude = levels.mTopCode - levels.mBaseCode;
    tMeasResult& result = context.result;
    result.x1 = source.buffer->time.TimeAt(span.first);
    result.x2 = source.buffer->time.TimeAt(span.end);
    result.y1 = source.Volts(low);
    result.y2 = source.Volts(high);
    // With base -800, top 800 and a highest code of 960 this is 100 * 160 / 1600 = 10 %.
    result.value = 100 * (high - low) / amplitude;
    result.resolution = 14.1 * ResolutionCodes(*source.buffer) / amplitude;
    result.unit = eBaseUnits::percent;
    // Clipping matters only if the extreme in this span is the clipped one; elsewhere in the
    // record it doesn't spoil the value.
    const bool isCut = isHigh ? high == levels.mMaxCode && (levels.mLevelFlags & maximumClipped)
                              : low == levels.mMinCode && (levels.mLevelFlags & minimumClipped);
    return isCut ? eMeasStatus::aboveScreen : eMeasStatus::ok;
}

}  // namespace

MEASUREMENT(overshoot, MeasShoot<eSide::after>, "x1 y1 x2 y2", samples | levels | snapshot);
MEASUREMENT(preshoot, MeasShoot<eSide::before>, "x1 y1 x2 y2", samples | levels | snapshot);

}  // namespace orvista
