// Single points of a signal: its value at a time, and the time of a value, an edge or an extreme.

#include <algorithm>
#include <cmath>
#include <optional>

#include "analysis/core/measurement_support.h"
#include "analysis/edges/digital_edges.h"
#include "analysis/edges/level_crossing.h"
#include "analysis/edges/levels.h"
#include "analysis/edges/thresholds.h"
#include "analysis/measure/edges.h"
#include "analysis/measure/points.h"

namespace orvista {
namespace {

// In sample codes where those are finer than measurement codes.
std::optional<double> VoltsAt(const tMeasSource& source, int sample) {
    // A place outside the record is treated like a hole. InterpolateVolts relies on it when its
    // search runs off either end.
    if (sample < 0 || sample >= static_cast<int>(source.codes.size())) return {};
    const auto i = static_cast<std::size_t>(sample);
    if (source.codes[i] == kHoleCode) return {};
    const tWaveBuffer& buffer = *source.buffer;
    return buffer.scale.centre == 32768 ? buffer.scale.Volts(buffer.Codes16()[i]) : source.Volts(source.codes[i]);
}

// On the line between the samples on both sides. With `skipHoles` those may be further away: then the nearer one.
std::optional<double> InterpolateVolts(const tMeasSource& source, double position, bool skipHoles) {
    const int count = source.buffer->time.count;
    // Stops at the last but one sample, so that there is one after it. Just outside the record the
    // line is continued: position 9.3 of 10 samples uses 8 and 9 with a part of 1.3.
    int before = std::clamp(static_cast<int>(std::floor(position)), 0, std::max(count - 2, 0));
    int after = before + 1;
    const double part = position - before;
    // Directly on a sample both sides become that sample, so that a hole beside it does no harm.
    if (std::abs(part) < 1e-9) after = before;
    if (std::abs(part - 1) < 1e-9) before = after;
    if (skipHoles) {
        while (before >= 0 && !VoltsAt(source, before)) --before;
        while (after < count && !VoltsAt(source, after)) ++after;
    }
    const std::optional<double> left = VoltsAt(source, before), right = VoltsAt(source, after);
    if (left && right && after - before <= 1) return *left + (*right - *left) * part;
    // A record of a single sample gets past this even without `skipHoles` and yields that sample.
    if (!skipHoles && count > 1) return {};
    if (!left || !right) return left ? left : right;
    // Position 5.2 between samples 3 and 9 takes the left one, 2.2 away against 3.8. The left one
    // also wins a tie.
    return position - before <= after - position ? left : right;
}

eMeasStatus MeasValueAtTime(tMeasContext& context) {
    const tMeasSource& source = context.source1;
    const tWaveBuffer& buffer = *source.buffer;
    const double time = context.definition.time;
    const double position = buffer.time.IndexAt(time - buffer.time.lateness);
    // Half a sample beyond each end still belongs to the record. The negation refuses NaN as well.
    if (!(position >= -0.5 && position <= buffer.time.count - 0.5)) return eMeasStatus::clipped;
    tMeasResult& result = context.result;
    result.unit = source.Record().yUnit;
    if (source.IsDigital()) {
        // Logic states can't be interpolated, so the nearest sample decides: 7.4 reads sample 7.
        const tLogicState state = LogicStateAt(source, static_cast<int>(std::lround(position)));
        if (!state.present) return eMeasStatus::incomplete;
        result.x1 = time;
        result.y1 = result.value = state.high;
        result.resolution = 1;
        return eMeasStatus::ok;
    }
    const std::optional<double> volts = InterpolateVolts(source, position, context.definition.skipHoles);
    if (!volts) return eMeasStatus::incomplete;
    result.x1 = time;
    result.y1 = result.value = *volts;
    result.resolution = ResolutionVolts(buffer);
    // Within half a code of a clipped extreme the value can't be told from the limit, so it is
    // reported as a bound: the signal may have been beyond it.
    const double half = buffer.levels.mVoltsPerCode / 2;
    if (Has(source, maximumClipped) && *volts > source.Volts(buffer.levels.mMaxCode) - half)
        return eMeasStatus::greater;
    if (Has(source, minimumClipped) && *volts < source.Volts(buffer.levels.mMinCode) + half) return eMeasStatus::less;
    return eMeasStatus::ok;
}

// `level` is in measurement codes, not volts, and plays no part for a digital source. The callers
// set y1 themselves, as they know the level in the source's unit.
eMeasStatus ReportCrossing(const tMeasSource& source, int number, double level, tMeasResult& result) {
    const double position =
        source.IsDigital() ? FindNthDigitalEdge(source, number) : FindNthLevelCrossing(source, number, level);
    // Both special positions must be caught before the position is converted to a time.
    if (position == kSearchHalted) return eMeasStatus::aborted;
    if (position == kNoCrossing) return eMeasStatus::noEdges;
    result.x1 = result.value = source.buffer->time.SampledAt(position);
    result.resolution = source.buffer->time.interval;
    result.unit = source.Record().xUnit;
    return eMeasStatus::ok;
}

eMeasStatus MeasTimeAtEdge(tMeasContext& context) {
    return FindTimeOfEdge(context.source1, context.definition.edge, context.result);
}

eMeasStatus MeasTimeAtValue(tMeasContext& context) {
    const tMeasSource& source = context.source1;
    const tWaveLevels& levels = source.buffer->levels;
    if (Has(source, lowSignal)) return eMeasStatus::lowSignal;
    const double level = context.definition.level;
    // Undoes the conversion to volts: 1.5 V with an offset of 0.5 V and 1 mV per code is code
    // 1000.
    const double code = (level - levels.mOffsetVolts) / levels.mVoltsPerCode;
    // A level outside the extremes is never crossed, so the search is spared. NaN or infinity from
    // a scale of zero is refused here too.
    if (!(code >= levels.mMinCode && code <= levels.mMaxCode)) return eMeasStatus::lowSignal;
    const eMeasStatus status = ReportCrossing(source, context.definition.crossing, code, context.result);
    if (status == eMeasStatus::ok) context.result.y1 = level;
    return status;
}

// When the extreme is clipped, the real peak lay out of sight and its time is unknown, so no time
// is given rather than that of a cut sample.
eMeasStatus ReportExtreme(tMeasContext& context, int sample, std::uint32_t clipping) {
    if (Has(context.source1, lowSignal)) return eMeasStatus::lowSignal;
    if (Has(context.source1, clipping)) return eMeasStatus::clipped;
    const tWaveTime& time = context.source1.buffer->time;
    context.result.x1 = context.result.value = time.SampledAt(sample);
    context.result.resolution = time.interval;
    context.result.unit = context.source1.Record().xUnit;
    return eMeasStatus::ok;
}

eMeasStatus MeasTimeOfMaximum(tMeasContext& context) {
    const tWaveLevels& levels = context.source1.buffer->levels;
    // The place was found along with the levels, so the samples needn't be searched again.
    const eMeasStatus status = ReportExtreme(context, levels.mMaxIndex, maximumClipped);
    if (status == eMeasStatus::ok) context.result.y2 = context.source1.Volts(levels.mMaxCode);
    return status;
}

eMeasStatus MeasTimeOfMinimum(tMeasContext& context) {
    const tWaveLevels& levels = context.source1.buffer->levels;
    const eMeasStatus status = ReportExtreme(context, levels.mMinIndex, minimumClipped);
    if (status == eMeasStatus::ok) context.result.y1 = context.source1.Volts(levels.mMinCode);
    return status;
}

}  // namespace

MEASUREMENT(valueAtTime, MeasValueAtTime, "x1 y1", samples | levels | digital | onlyPrograms);
MEASUREMENT(timeAtEdge, MeasTimeAtEdge, "x1 y1", samples | levels | digital | onlyPrograms);
MEASUREMENT(timeAtValue, MeasTimeAtValue, "x1 y1", samples | levels | onlyPrograms);
MEASUREMENT(timeOfMaximum, MeasTimeOfMaximum, "x1 y2", levels | spectrum | snapshot);
MEASUREMENT(timeOfMinimum, MeasTimeOfMinimum, "x1 y1", levels | spectrum | snapshot);

// Shared by timeAtEdge and by callers that have a source but no context. It sets y1 itself, and
// ReportCrossing adds the time if there is such an edge.
eMeasStatus FindTimeOfEdge(tMeasSource& source, int number, tMeasResult& result) {
    if (source.IsDigital()) {
        // Half way between the states 0 and 1, where a digital edge is drawn. The level of 0
        // passed on below is ignored.
        result.y1 = 0.5;
        return ReportCrossing(source, number, 0, result);
    }
    if (IsTooLowForEdges(source)) return eMeasStatus::lowSignal;
    // Set before the thresholds are checked, so that the middle level is in the result even if
    // they lie outside the signal.
    result.y1 = source.buffer->levels.mMiddleLevel;
    if (ThresholdsOutsideSignal(source)) return eMeasStatus::badThresholds;
    // The search compares codes, so it gets the threshold as a code, while y1 holds the level
    // itself.
    return ReportCrossing(source, number, ThresholdCodesOf(source).middle, result);
}

}  // namespace orvista
