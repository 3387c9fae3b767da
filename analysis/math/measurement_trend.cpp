#include "analysis/math/measurement_trend.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "analysis/core/measurement_dispatch.h"
#include "analysis/core/measurement_support.h"
#include "analysis/edges/clamps.h"
#include "analysis/edges/edge_finder.h"
#include "analysis/math/result_scale.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/acquisition_setup.h"

namespace orvista {
namespace {

// A channel's record in acquisition memory: short cycles have few samples on the screen, or none. Null where it has no
// more than that.
const tWaveBuffer* FinerRecord(const tMeasSource& shown) {
    const tWaveBuffer* record = GetSigWaveBuffer(shown.source, eWaveType::memoryMain);
    const bool isUsable =
        !HasClamp(shown.source) && record && record->HasSamples() && LastAcqSetup().TimeMode() != eTimeMode::roll;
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
    cAllEdges(const tMeasSource& shown, bool isFiner, tMeasDb& edges) {
        mRecord = isFiner ? *FinerRecord(shown) : *shown.buffer;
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

// Averages have less noise than the last record alone, which is all that acquisition memory has of them.
bool AreAveragesFine(const tMeasSource& shown, tMeasDb& edges) {
    constexpr int enough = 1000;  // points in a cycle
    if (LastAcqSetup().AcqMode() != eAcqMode::averaging) return false;
    cAllEdges last(shown, true, edges);
    if (!EnsureEdgeList(last.source) || last.source.edgeCount < 3) return false;
    const int samples = last.source.edges[2].middle - last.source.edges[0].middle;
    return samples * last.source.buffer->time.interval >= enough * shown.buffer->time.interval;
}

}  // namespace

eMathErrorMsg ChartTrend(tMathJob& job) {
    const eWindow window = WindowOf(job.source1.type);
    const tMeasSource& shown = *MeasSourceOf(job.setup.source1, window);
    const tMeasRow* const row = FindMeasRow(job.setup.trend);
    const bool isOfBoth = row && row->Has(meas_traits::twoSources);
    const tMeasSource* const second = isOfBoth ? MeasSourceOf(job.setup.source2, window) : nullptr;
    static tMeasDb edgesOfBoth[] = {tMeasDb("trend", 100'000), tMeasDb("trend", 100'000)};  // two a point of the screen
    const bool isFiner =
        FinerRecord(shown) && (!second || FinerRecord(*second)) && !AreAveragesFine(shown, edgesOfBoth[0]);
    cAllEdges all(shown, isFiner, edgesOfBoth[0]);
    std::optional<cAllEdges> other;
    if (second) other.emplace(*second, isFiner, edgesOfBoth[1]);
    tMeasSource& source = all.source;
    tMeasDefinition definition{.type = job.setup.trend, .source1 = job.setup.source1, .source2 = job.setup.source2};
    tMeasResult result;
    tMeasContext context{definition, result, source, other ? &other->source : nullptr};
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
