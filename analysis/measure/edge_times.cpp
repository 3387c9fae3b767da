// Periods, pulses, edges and bursts of one signal.

#include <cmath>
#include <limits>

#include "analysis/core/measurement_support.h"
#include "analysis/edges/digital_edges.h"
#include "analysis/edges/edge_finder.h"
#include "analysis/edges/levels.h"
#include "analysis/edges/thresholds.h"
#include "analysis/measure/edges.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// Two ends that are each uncertain by one interval, independently, make √2 intervals together.
const double kRoot2 = std::sqrt(2);

// The markers stand on the two ends of the time.
void ReportTime(tMeasContext& context, double from, double to) {
    context.result.x1 = from;
    context.result.x2 = to;
    context.result.value = to - from;
    context.result.resolution = kRoot2 * context.source1.buffer->time.interval;
    context.result.unit = context.source1.Record().xUnit;
}

// From one of the edges to another, at the middle threshold.
void ReportTimeBetween(tMeasContext& context, int from, int to) {
    const tMeasSource& source = context.source1;
    const auto time = [&](int edge) {
        return TimeOnEdge(source, source.edges[static_cast<std::size_t>(edge)], source.IsRising(edge));
    };
    ReportTime(context, time(from), time(to));
    // These times lie between samples: at an interval of 1 ns the resolution goes from 1.41 ns to
    // 0.07 ns.
    if (HasFineTimes(source)) context.result.resolution *= 0.05;
}

eMeasStatus MeasFrequency(tMeasContext& context) {
    // Edges 0 and 2 have the same direction, so a whole period lies between them at whatever level
    // they are taken. That is why a signal clipped at both ends is measured here but not for its
    // widths.
    if (const eMeasStatus status = FindEdges(context, 3, eBothClipped::measure); status != eMeasStatus::ok)
        return status;
    ReportTimeBetween(context, 0, 2);
    const tMeasSource& source = context.source1;
    tMeasResult& result = context.result;
    const double period = result.value, interval = source.buffer->time.interval;
    result.value = 1 / period;
    // 1 / p - 1 / (p + i) is i / (p * (p + i)): for a period of 10 and an interval of 1 that is
    // 0.1 - 0.0909 = 0.0091, times the factor that ReportTimeBetween put in.
    result.resolution *= result.value / (period + interval);
    result.unit = eBaseUnits::hertz;
    // Twice the bandwidth or one period in the fewest samples, whichever is lower. At 100 MHz and
    // 1 ns, a digital signal gets the smaller of 200 MHz and 1 / 6 ns, which is 167 MHz.
    const double limit =
        std::min(2e6 * PlatformProfile().bandwidthMHz, 1 / ((source.IsDigital() ? 6 : kFewestSamples) * interval));
    if (static_cast<float>(result.value) <= static_cast<float>(limit)) return eMeasStatus::ok;
    result.value = limit;
    result.resolution = 0.1 * limit;
    return eMeasStatus::greater;
}

template <bool positive>
eMeasStatus MeasWidth(tMeasContext& context) {
    if (const eMeasStatus status = FindEdges(context, 2, eBothClipped::giveUp); status != eMeasStatus::ok)
        return status;
    const tMeasSource& source = context.source1;
    const int first = source.firstRising == positive ? 0 : 1;
    // FindEdges only made sure of two edges. If the first of two has the wrong direction, the
    // pulse would need a third: 1 + 2 > 2.
    if (first + 2 > source.edgeCount) return eMeasStatus::noEdges;
    ReportTimeBetween(context, first, first + 1);
    const eMeasStatus status = LimitFromBelow(context.result, ShortestPulse(source));
    // The middle of a clipped signal isn't that of the real one: its positive pulse would be narrower further up.
    if (Has(source, topClipped)) return positive ? eMeasStatus::belowScreen : eMeasStatus::aboveScreen;
    // Here the real middle lies further down, where a positive pulse is wider and a negative one
    // narrower.
    if (Has(source, baseClipped)) return positive ? eMeasStatus::aboveScreen : eMeasStatus::belowScreen;
    return status;
}

struct tInterval {
    double from = 0;
    // Infinite until something is found, so the first interval with finite ends is shorter. One of
    // length 0 counts as found, and nothing can beat it.
    double to = std::numeric_limits<double>::infinity();
    void Shorten(double start, double end) {
        if (end - start < to - from) from = start, to = end;
    }
    bool IsFound() const { return to != std::numeric_limits<double>::infinity(); }
};

// A sample that toggled holds an edge, or several: with the same level on both sides, or beside another one that
// toggled, there is a bit between them that is shorter than the samples can tell.
tInterval ShortestDigitalInterval(const tMeasSource& source) {
    const tWaveTime& time = source.buffer->time;
    tInterval shortest;
    int level = -1, edge = -1, toggled = -1;
    for (int i = 0; i < time.count; ++i) {
        const tLogicState state = LogicStateAt(source, i);
        // A hole leaves level and toggled as they are, so a change of level across it still counts
        // as an edge.
        if (!state.present) continue;
        if (state.toggled) {
            if (toggled >= 0) shortest.Shorten(time.TimeAt(toggled), time.TimeAt(toggled));
            toggled = i;
            continue;
        }
        if (level >= 0 && state.high != (level == 1)) {
            // Of low, low, toggled, high, high, low the edges are samples 2 and 5, which makes 3
            // intervals: the toggled sample holds the first edge, and where none toggled it is the
            // first sample of the new level.
            const int at = toggled >= 0 ? toggled : i;
            if (edge >= 0) shortest.Shorten(time.TimeAt(edge), time.TimeAt(at));
            edge = at;
        } else if (level >= 0 && toggled >= 0) {
            // edge may stay where it was: with a length of 0 found, no later interval can be
            // shorter.
            shortest.Shorten(time.TimeAt(toggled), time.TimeAt(toggled));
        }
        level = state.high;
        toggled = -1;
    }
    return shortest;
}

tInterval ShortestInterval(const tWaveBuffer& buffer) {
    const tMeasDbStats::tPulse& pulse = buffer.edgeStats->shortest;
    if (pulse.start.middle < 0) return {};
    return {buffer.time.TimeAt(pulse.start.middle), buffer.time.TimeAt(pulse.end.middle)};
}

// From the shortest time between two edges, whatever their directions.
eMeasStatus MeasBitRate(tMeasContext& context) {
    if (const eMeasStatus status = FindEdges(context, 2, eBothClipped::giveUp); status != eMeasStatus::ok)
        return status;
    const tMeasSource& source = context.source1;
    const tInterval bit = source.IsDigital() ? ShortestDigitalInterval(source) : ShortestInterval(*source.buffer);
    if (!bit.IsFound()) return eMeasStatus::noEdges;
    ReportTime(context, bit.from, bit.to);
    tMeasResult& result = context.result;
    // Taken before LimitFromBelow replaces both. Only a time that isn't too short goes into the
    // resolution below, and its uncertainty is smaller than itself: a digital signal needs 2
    // samples against √2 intervals.
    const double seconds = result.value, uncertain = result.resolution;
    const bool isTooShort = LimitFromBelow(result, ShortestPulse(source)) != eMeasStatus::ok;
    result.value = 1 / result.value;
    // Half the distance between the rates at both ends of the uncertainty: 100 ± 10 ns give (11.1
    // - 9.1) / 2, about 1 Mbit/s.
    result.resolution = isTooShort ? 0.1 * result.value : 0.5 * (1 / (seconds - uncertain) - 1 / (seconds + uncertain));
    result.unit = eBaseUnits::bitsPerSecond;
    if (isTooShort) return eMeasStatus::greater;
    if (Has(source, baseClipped)) return eMeasStatus::belowScreen;
    return Has(source, topClipped) ? eMeasStatus::aboveScreen : eMeasStatus::ok;
}

eMeasStatus MeasDutyCycle(tMeasContext& context) {
    if (const eMeasStatus status = FindEdges(context, 3, eBothClipped::giveUp); status != eMeasStatus::ok)
        return status;
    const tMeasSource& source = context.source1;
    tMeasResult& result = context.result;
    const int rise = source.firstRising ? 0 : 1;
    ReportTimeBetween(context, rise, rise + 1);
    const double width = result.value;
    // The period comes second, so the markers and the resolution in the result are its own, while
    // the width only survives in its variable.
    ReportTimeBetween(context, 0, 2);
    const double period = result.value;
    const double limit = ShortestPulse(source);
    const bool isTooFast = static_cast<float>(period) <= static_cast<float>(2 * limit);
    const bool isTooNarrow = static_cast<float>(width) < static_cast<float>(limit);
    if (isTooFast && isTooNarrow) return eMeasStatus::noEdges;
    // A pulse that is too narrow counts with the shortest width: at a limit of 3 ns and a period
    // of 100 ns it shows 3 %, and the status says less. For a period that is too short, 1.5 limits
    // take its place.
    result.value = 100 * (isTooNarrow ? limit / period : width / (isTooFast ? 1.5 * limit : period));
    result.resolution *= 100 / period;
    result.unit = eBaseUnits::percent;
    // With the base cut off, the real middle is lower and the pulse wider there. This comes before
    // the other cases and hides them.
    if (Has(source, baseClipped)) return eMeasStatus::greater;
    return Has(source, topClipped) || isTooFast || isTooNarrow ? eMeasStatus::less : eMeasStatus::ok;
}

// Half of what the front end would make of the fastest edge, between the same thresholds. An edge with no more than two
// samples has no time but this: it ends before the next one.
double ShortestEdge(const tMeasSource& source, double seen) {
    const tWaveLevels& levels = source.buffer->levels;
    const double amplitude = levels.mTopCode - levels.mBaseCode, step = source.buffer->time.interval;
    const tThresholdCodes thresholds = ThresholdCodesOf(source);
    // Thresholds at 10 % and 90 % give 0.8, and 0.625 * 0.8 is the half of the rise time. A flat
    // signal has no amplitude to divide by.
    const double part = amplitude > 0 ? (thresholds.upper - thresholds.lower) / amplitude : 0;
    const bool isShort = source.missesEdges || seen < 2.5 * step;
    // For a short edge this is above what was seen, so LimitFromBelow replaces it: 2 intervals
    // seen become less than 3.
    return std::max(0.625 * part * FrontEndRiseTime(), isShort ? seen + step : 0);
}

template <bool rising>
eMeasStatus MeasTransition(tMeasContext& context) {
    if (const eMeasStatus status = FindEdges(context, 1, eBothClipped::measure); status != eMeasStatus::ok)
        return status;
    const tMeasSource& source = context.source1;
    // After FindEdges, which has put the middle level into y1.
    context.result.y1 = source.buffer->levels.mLowerLevel;
    context.result.y2 = source.buffer->levels.mUpperLevel;
    const tSourceEdge* edge = NearestEdge(source, rising);
    if (!edge) return eMeasStatus::noEdges;
    const tEdgeEnds ends = EndsOfEdge(source, *edge, rising);
    ReportTime(context, ends.first, ends.last);
    const eMeasStatus status = LimitFromBelow(context.result, ShortestEdge(source, context.result.value));
    return Has(source, topClipped | baseClipped | madeOfClipped) ? eMeasStatus::aboveScreen : status;
}

// All edges of the record, not just those around the reference.
const tMeasDbStats* FindAllEdges(tMeasContext& context, eMeasStatus& status) {
    status = FindEdges(context, 1, eBothClipped::giveUp);
    const tMeasDbStats* statistics = context.source1.buffer->edgeStats;
    // Null goes with a status other than ok, and only then, so callers can test the pointer and
    // pass the status on.
    if (status == eMeasStatus::ok && !statistics) status = eMeasStatus::noEdges;
    return status == eMeasStatus::ok ? statistics : nullptr;
}

// The limit in the last line is one in four points: 251 edges in 1000 points are reported as 251
// or more.
eMeasStatus ReportCount(tMeasContext& context, int count, int first, int last) {
    if (count == 0) return eMeasStatus::noEdges;
    const tWaveTime& time = context.source1.buffer->time;
    context.result.x1 = time.TimeAt(first);
    context.result.x2 = time.TimeAt(last);
    context.result.value = count;
    context.result.resolution = 1;
    context.result.unit = eBaseUnits::constant;
    // A point may hold more than one.
    return context.source1.missesEdges || 4 * count > time.count ? eMeasStatus::greater : eMeasStatus::ok;
}

template <tMeasDbStats::tEdges tMeasDbStats::*edges>
eMeasStatus CountEdges(tMeasContext& context) {
    eMeasStatus status;
    const tMeasDbStats* all = FindAllEdges(context, status);
    if (!all) return status;
    return ReportCount(context, (all->*edges).count, (all->*edges).first.middle, (all->*edges).last.middle);
}

template <tMeasDbStats::tPulses tMeasDbStats::*pulses>
eMeasStatus CountPulses(tMeasContext& context) {
    eMeasStatus status;
    const tMeasDbStats* all = FindAllEdges(context, status);
    if (!all) return status;
    return ReportCount(context, (all->*pulses).count, (all->*pulses).first.start.middle,
                       (all->*pulses).last.end.middle);
}

eMeasStatus MeasBurstWidth(tMeasContext& context) {
    eMeasStatus status;
    const tMeasDbStats* all = FindAllEdges(context, status);
    if (!all) return status;
    // Without both directions, one of the two firsts and lasts below would be that of an empty
    // list.
    if (all->rising.count == 0 || all->falling.count == 0) return eMeasStatus::noEdges;
    const tWaveTime& time = context.source1.buffer->time;
    ReportTime(context, time.TimeAt(std::min(all->rising.first.middle, all->falling.first.middle)),
               time.TimeAt(std::max(all->rising.last.middle, all->falling.last.middle)));
    return LimitFromBelow(context.result, ShortestPulse(context.source1));
}

}  // namespace

MEASUREMENT(frequency, MeasFrequency, "x1 y1 x2", levels | digital | snapshot | bounded, eBaseUnits::hertz);
MEASUREMENT(period, MeasPeriod, "x1 y1 x2", levels | digital | snapshot | bounded, eBaseUnits::second);
MEASUREMENT(positiveWidth, MeasWidth<true>, "x1 y1 x2", levels | digital | snapshot | bounded, eBaseUnits::second);
MEASUREMENT(negativeWidth, MeasWidth<false>, "x1 y1 x2", levels | digital | snapshot | bounded, eBaseUnits::second);
MEASUREMENT(bitRate, MeasBitRate, "x1 y1 x2", levels | digital | bounded, eBaseUnits::bitsPerSecond);
MEASUREMENT(dutyCycle, MeasDutyCycle, "x1 y1 x2", levels | digital | snapshot | bounded, eBaseUnits::percent);
MEASUREMENT(riseTime, MeasTransition<true>, "x1 y1 x2 y2", levels | snapshot | bounded, eBaseUnits::second);
MEASUREMENT(fallTime, MeasTransition<false>, "x1 y1 x2 y2", levels | snapshot | bounded, eBaseUnits::second);
MEASUREMENT(risingEdges, CountEdges<&tMeasDbStats::rising>, "x1 y1 x2", levels | snapshot);
MEASUREMENT(fallingEdges, CountEdges<&tMeasDbStats::falling>, "x1 y1 x2", levels | snapshot);
MEASUREMENT(positivePulses, CountPulses<&tMeasDbStats::positive>, "x1 y1 x2", levels | snapshot);
MEASUREMENT(negativePulses, CountPulses<&tMeasDbStats::negative>, "x1 y1 x2", levels | snapshot);
MEASUREMENT(burstWidth, MeasBurstWidth, "x1 y1 x2", levels | snapshot | bounded);

// Outside the unnamed namespace because the phase calls it, too, and then takes the period and its
// uncertainty from the result.
eMeasStatus MeasPeriod(tMeasContext& context) {
    if (const eMeasStatus status = FindEdges(context, 3, eBothClipped::measure); status != eMeasStatus::ok)
        return status;
    const tMeasSource& source = context.source1;
    ReportTimeBetween(context, 0, 2);
    // Twice the samples that ShortestPulse asks for, 2 or 3, since a period holds two pulses;
    // kFewestSamples is the same for both.
    const int samples = source.IsDigital() ? 4 : source.missesEdges ? kFewestSamples : 6;
    const double limit = std::max(FrontEndRiseTime(), samples * source.buffer->time.interval);
    return LimitFromBelow(context.result, limit);
}

}  // namespace orvista
