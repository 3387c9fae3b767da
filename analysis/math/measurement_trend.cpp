#include "analysis/math/measurement_trend.h"

#include <algorithm>
#include <cmath>

#include "analysis/core/measurement_dispatch.h"
#include "analysis/core/measurement_support.h"
#include "analysis/edges/clamps.h"
#include "analysis/edges/edge_finder.h"
#include "analysis/math/result_scale.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/acquisition_setup.h"

namespace orvista {
namespace {

// The record of a channel's times in acquisition memory: short cycles have few samples on the screen. Null where it has
// no more than the screen.
const tWaveBuffer* FinerRecord(const tMeasSource& shown, eMeasType type) {
    using enum eMeasType;
    constexpr cSet<eMeasType> times{frequency, period, positiveWidth, negativeWidth, dutyCycle, riseTime, fallTime};
    constexpr int enough = 1000;  // samples in a cycle
    if (shown.edgeCount < 3 || shown.edges[2].middle - shown.edges[0].middle >= enough) return nullptr;
    const tWaveBuffer* record = GetSigWaveBuffer(shown.source, eWaveType::memoryMain);
    const bool isUsable = times.IsMember(type) && !HasClamp(shown.source) && record && record->HasSamples() &&
                          LastAcqSetup().TimeMode() != eTimeMode::roll;
    if (!isUsable) return nullptr;
    const tWaveTime &time = shown.buffer->time, &whole = record->time;
    const bool hasAll = whole.interval < time.interval && whole.Start() < time.Start() + time.interval &&
                        whole.End() > time.End() - time.interval;
    return hasAll ? record : nullptr;
}

// A source with all its edges, of which a record keeps only those around the trigger. The measurements keep what they
// know of it.
class cAllEdges {
public:
    cAllEdges(const tMeasSource& shown, eMeasType type) {
        static tMeasDb edges("trend", 100'000);  // two a point of the screen's record
        const tWaveBuffer* finer = FinerRecord(shown, type);
        mRecord = finer ? *finer : *shown.buffer;
        mRecord.edges = &edges;
        mRecord.edgeStats = nullptr;
        edges.Reset();
        source.source = shown.source;
        source.window = shown.window;
        source.buffer = &mRecord;
    }
    cAllEdges(const cAllEdges&) = delete;
    cAllEdges& operator=(const cAllEdges&) = delete;

    // Those of a cycle take the place of those around the reference.
    bool LoadCycle(int first) {
        source.SetReference(-1);
        if (!LoadEdges(source, first)) return false;
        const auto edges = source.edges;
        source.SetReference(edges[0].middle);  // of two edges alike, a cycle has the first one
        return LoadEdges(source, first);
    }

    tMeasSource source;

private:
    tWaveBuffer mRecord;
};

}  // namespace

eMathErrorMsg ChartTrend(tMathJob& job) {
    const eWindow window = WindowOf(job.source1.type);
    tMeasSource& shown = *MeasSourceOf(job.setup.source1, window);
    if (!EnsureEdgeList(shown)) return eMathErrorMsg::none;
    cAllEdges all(shown, job.setup.trend);
    tMeasSource& source = all.source;
    tMeasDefinition definition{.type = job.setup.trend, .source1 = job.setup.source1, .source2 = job.setup.source2};
    tMeasResult result;
    tMeasContext context{definition, result, source, MeasSourceOf(definition.source2, window)};
    const eMeasStatus ofAll = PrepareAndMeasure(context);
    if (IsSigPathHaltRequested() || !EnsureEdgeList(source)) return eMathErrorMsg::none;
    if (source.edgeCount < 3) return eMathErrorMsg::noEdges;
    if (!HasValue(ofAll)) return eMathErrorMsg::noData;

    const tMeasDb& edges = *source.buffer->edges;
    std::fill(job.values.begin(), job.values.end(), kNoResult);
    job.first = job.end = -1;
    const auto place = [&](int sample) {
        const double index = job.time.IndexAt(source.buffer->time.TimeAt(sample));
        return std::clamp(static_cast<int>(std::lround(index)), 0, static_cast<int>(job.values.size()));
    };
    double resolutions = 0;
    int steps = 0;
    for (int first = edges.NextValid(0); first >= 0 && all.LoadCycle(first); first = edges.NextValid(first + 2)) {
        if (IsSigPathHaltRequested()) return eMathErrorMsg::none;
        const int from = source.edges[0].middle, to = source.edges[2].middle;
        definition.gate = {true, from, to - 1};
        if (job.first < 0) job.first = place(from);
        job.end = place(to);
        result = {};
        if (!HasValue(PrepareAndMeasure(context))) continue;
        resolutions += result.resolution;
        ++steps;
        std::fill(job.values.begin() + place(from), job.values.begin() + job.end, result.value);
    }
    if (steps > 0 && job.setup.chooseScale) {
        // Not so fine that it shows nothing but the measurement's own steps.
        tExtremes span = FindExtremes(job.values);
        const double middle = (span.low + span.high) / 2, least = 50 * resolutions / steps;
        if (span.high - span.low < least) span = {middle - least / 2, middle + least / 2};
        job.scale = FitScale(span, job.setup);
        if (std::abs(middle) > 100 * job.scale->range) job.scale->range = RoundRangeUp(middle / 100, job.setup);
    }
    return eMathErrorMsg::none;
}

}  // namespace orvista
