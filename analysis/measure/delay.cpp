// The time between the edges of two signals, and what part of a period it is.

#include <algorithm>
#include <cmath>

#include "analysis/core/measurement_support.h"
#include "analysis/edges/levels.h"
#include "analysis/measure/edges.h"
#include "analysis/measure/points.h"

namespace orvista {
namespace {

double Interval(const tMeasSource& source) {
    return source.buffer->time.interval;
}

// Around an edge of the other source instead of the record's reference.
class cReferenceAt {
public:
    cReferenceAt(tMeasSource& source, int sample) : mSource(source) {
        // The inner max keeps the limits in order for a record without samples, where count - 1 is
        // -1.
        source.SetReference(std::clamp(sample, 0, std::max(source.buffer->time.count - 1, 0)));
    }
    // Also runs when a search fails and returns early. It sets -1 and not what was there before,
    // so one of these inside another on the same source would end both.
    ~cReferenceAt() { mSource.SetReference(-1); }
    cReferenceAt(const cReferenceAt&) = delete;
    cReferenceAt& operator=(const cReferenceAt&) = delete;

private:
    tMeasSource& mSource;
};

eMeasStatus FindEdgeTime(const tMeasContext& context, bool rising, double& time) {
    if (const eMeasStatus status = FindEdges(context, 1, eBothClipped::giveUp); status != eMeasStatus::ok)
        return status;
    // FindEdges asks for one edge of either direction, so there may still be none of the wanted
    // one.
    const tSourceEdge* edge = NearestEdge(context.source1, rising);
    if (!edge) return eMeasStatus::noEdges;
    time = TimeOnEdge(context.source1, *edge, rising);
    return eMeasStatus::ok;
}

void ReportDelay(tMeasContext& context, double from, double to) {
    context.result.x1 = from;
    context.result.x2 = to;
    context.result.value = to - from;
    context.result.resolution = std::max(Interval(context.source1), Interval(*context.source2));
    context.result.unit = context.source1.Record().xUnit;
}

// From the first source's edge nearest to its reference to the second source's edge nearest to that.
eMeasStatus MeasNearestEdges(tMeasContext& context, bool rising1, bool rising2) {
    double from = 0, to = 0;
    if (const eMeasStatus status = FindEdgeTime(context, rising1, from); status != eMeasStatus::ok) return status;
    // FindEdges writes the middle level to y1 of the result it is given. A result of its own for
    // the second source keeps y1 of the first, and its y1 becomes y2.
    tMeasResult second;
    tMeasSource& source2 = *context.source2;
    // By way of the time, since the same index may be another time in the second record.
    const cReferenceAt reference(source2, static_cast<int>(std::lround(source2.buffer->time.IndexAt(from))));
    const tMeasContext other{context.definition, second, source2};
    if (const eMeasStatus status = FindEdgeTime(other, rising2, to); status != eMeasStatus::ok) return status;
    ReportDelay(context, from, to);
    context.result.y2 = second.y1;
    return eMeasStatus::ok;
}

eMeasStatus MeasDelay(tMeasContext& context) {
    const auto& [edge1, edge2] = context.definition.delayEdges;
    if (edge1.number == 0 || edge2.number == 0) return MeasNearestEdges(context, edge1.rising, edge2.rising);
    const auto time = [](tMeasSource& source, const tDelayEdge& edge, tMeasResult& result) {
        return FindTimeOfEdge(source, edge.rising ? edge.number : -edge.number, result);
    };
    tMeasResult second;
    if (const eMeasStatus status = time(context.source1, edge1, context.result); status != eMeasStatus::ok)
        return status;
    if (const eMeasStatus status = time(*context.source2, edge2, second); status != eMeasStatus::ok) return status;
    // The value still holds the first edge's time here; ReportDelay gets a copy before it
    // overwrites it.
    ReportDelay(context, context.result.value, second.value);
    context.result.y2 = second.y1;
    return eMeasStatus::ok;
}

eMeasStatus MeasPhase(tMeasContext& context) {
    tMeasSource& source = context.source1;
    tMeasResult& result = context.result;
    const eMeasStatus periodStatus = MeasPeriod(context);
    result.unit = eBaseUnits::degree;  // of the statistics, too, when this result fails
    // Relies on the order of eMeasStatus: what comes after aboveScreen ends the measurement.
    if (periodStatus > eMeasStatus::aboveScreen) return periodStatus;
    // Saved because MeasNearestEdges puts the delay in their place.
    const double period = result.value, uncertain = result.resolution;
    // A period takes three edges, so index 1 exists, and one of the first two rises.
    const cReferenceAt reference(source, source.edges[source.firstRising ? 0 : 1].middle);
    if (const eMeasStatus status = MeasNearestEdges(context, true, true); status != eMeasStatus::ok) return status;
    const double delay = std::abs(result.value);
    const double finest = (Interval(source) + Interval(*context.source2)) * (HasFineTimes(source) ? 0.05 : 1);
    result.value *= 360 / period;
    // Half the distance between the largest and the smallest phase possible: a delay of 2.5 ± 0.1
    // in a period of 10 ± 0.1 gives 90 degrees and 180 * (2.6 / 9.9 - 2.4 / 10.1) = 4.5.
    result.resolution = 180 * ((delay + finest) / (period - uncertain) - (delay - finest) / (period + uncertain));
    result.unit = eBaseUnits::degree;
    // If the period is shorter than the one used, the angle is larger.
    return periodStatus == eMeasStatus::less ? eMeasStatus::greater : eMeasStatus::ok;
}

}  // namespace

MEASUREMENT(delay, MeasDelay, "x1 y1 x2 y2", twoSources | samples | levels | digital);
MEASUREMENT(phase, MeasPhase, "x1 y1 x2 y2", twoSources | levels | digital, eBaseUnits::degree);

}  // namespace orvista
