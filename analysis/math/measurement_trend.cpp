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

// Of a channel's times: short cycles have few samples on the screen, and there are more of them than its record keeps
// edges. Acquisition memory has them all.
class cWholeRecord {
public:
    cWholeRecord(eChanId source, eMeasType type) {
        using enum eMeasType;
        constexpr cSet<eMeasType> times{frequency, period, positiveWidth, negativeWidth, dutyCycle, riseTime, fallTime};
        const tWaveBuffer* record = GetSigWaveBuffer(source, eWaveType::memoryMain);
        const bool isUsable = times.IsMember(type) && !HasClamp(source) && record && record->HasSamples() &&
                              record->format != eSampleFormat::codes16 && LastAcqSetup().TimeMode() != eTimeMode::roll;
        if (!isUsable) return;
        mRecord = *record;  // the measurements keep what they know of it
        mRecord.edges = FullRecordEdgeDb(source);
        mRecord.edgeStats = nullptr;
        mRecord.edges->Reset();
        mSource.source = source;
        mSource.buffer = &mRecord;
    }
    // The better one of the two.
    tMeasSource& InsteadOf(tMeasSource& shown) {
        constexpr int enough = 1000;  // samples in a cycle
        const tWaveTime &time = shown.buffer->time, &whole = mRecord.time;
        const bool isFine = shown.edgeCount < 3 || shown.edges[2].middle - shown.edges[0].middle >= enough;
        const bool hasAll = mSource.buffer && whole.interval < time.interval &&
                            whole.Start() < time.Start() + time.interval && whole.End() > time.End() - time.interval;
        return !isFine && hasAll ? mSource : shown;
    }

private:
    tWaveBuffer mRecord;
    tMeasSource mSource;
};

// The edges that a source lends to a cycle belong to the record's reference again afterwards.
class cLentEdges {
public:
    explicit cLentEdges(tMeasSource& source) : mSource(source) {}
    ~cLentEdges() {
        mSource.SetReference(-1);
        mSource.edgeCount = -1;
    }
    cLentEdges(const cLentEdges&) = delete;
    cLentEdges& operator=(const cLentEdges&) = delete;

    bool Lend(int first) {
        mSource.SetReference(-1);
        if (!LoadEdges(mSource, first)) return false;
        const auto edges = mSource.edges;
        mSource.SetReference(edges[0].middle);  // of two edges alike, a cycle has the first one
        return LoadEdges(mSource, first);
    }

private:
    tMeasSource& mSource;
};

}  // namespace

eMathErrorMsg ChartTrend(tMathJob& job) {
    const eWindow window = WindowOf(job.source1.type);
    tMeasSource& shown = *MeasSourceOf(job.setup.source1, window);
    if (!EnsureEdgeList(shown)) return eMathErrorMsg::none;
    cWholeRecord whole(job.setup.source1, job.setup.trend);
    tMeasSource& source = whole.InsteadOf(shown);
    tMeasDefinition definition{.type = job.setup.trend, .source1 = job.setup.source1, .source2 = job.setup.source2};
    tMeasResult result;
    tMeasContext context{definition, result, source, MeasSourceOf(definition.source2, window)};
    const eMeasStatus ofAll = PrepareAndMeasure(context);
    if (IsSigPathHaltRequested() || !EnsureEdgeList(source)) return eMathErrorMsg::none;
    if (source.edgeCount < 3) return eMathErrorMsg::noEdges;
    if (!HasValue(ofAll)) return eMathErrorMsg::noData;

    const tMeasDb& edges = *source.buffer->edges;
    cLentEdges lent(source);
    std::fill(job.values.begin(), job.values.end(), kNoResult);
    job.first = job.end = -1;
    const auto place = [&](int sample) {
        const double index = job.time.IndexAt(source.buffer->time.TimeAt(sample));
        return std::clamp(static_cast<int>(std::lround(index)), 0, static_cast<int>(job.values.size()));
    };
    double resolutions = 0;
    int steps = 0;
    for (int first = edges.NextValid(0); first >= 0 && lent.Lend(first); first = edges.NextValid(first + 2)) {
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
