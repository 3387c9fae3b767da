#include "hardware/records/column_mapping.h"

#include <algorithm>
#include <cmath>

#include "hardware/records/computed_record.h"
#include "hardware/records/waveform_fill.h"
#include "hardware/setup/horizontal_axis.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

// 64 bits don't hold ticks of 500 s times columns.
using tWide = __int128;

// Longer ones don't fit the fine word. There the fraction alone tells the start.
constexpr tTicks kLongestFinePeriod = 100'000;

tWide FloorDivide(tWide a, tWide b) {
    return a / b - (a % b < 0 ? 1 : 0);
}

// Bucket b begins (origin + b x step) / unit samples after sample 0, and takes the samples from there on.
struct tGrid {
    tWide origin;
    tWide step;
    tWide unit;

    tWide Begin(int bucket) const { return origin + bucket * step; }
    std::int64_t FirstSample(int bucket) const { return static_cast<std::int64_t>(-FloorDivide(-Begin(bucket), unit)); }
    std::int64_t SampleBefore(int bucket) const { return static_cast<std::int64_t>(FloorDivide(Begin(bucket), unit)); }
    // From there to the bucket's edge.
    tWide Rest(int bucket) const { return Begin(bucket) - SampleBefore(bucket) * unit; }
    std::uint32_t Fraction(tWide rest) const { return static_cast<std::uint32_t>((rest << 32) / unit); }
};

// Sizes of the buckets when samples from `begin` up to `end` exist; the answer is how many the first bucket lacks.
std::int64_t FillSizes(tPlotXMap& map, const tGrid& grid, std::int64_t begin, std::int64_t end) {
    // A bucket may be longer than the hardware counts, but no record is.
    const auto whole = static_cast<std::int64_t>(grid.step / grid.unit);
    const auto without = [whole](std::int64_t missing) {
        return static_cast<std::uint32_t>(std::clamp<std::int64_t>(whole - missing, 0, UINT32_MAX));
    };
    map.samplesPerBucket = map.firstSize = map.lastSize = without(0);
    map.fraction = grid.Fraction(grid.step % grid.unit);
    if (whole == 0) return 0;
    const std::int64_t before = std::max<std::int64_t>(begin - grid.FirstSample(map.firstBucket), 0);
    const std::int64_t after = std::max<std::int64_t>(grid.FirstSample(map.lastBucket + 1) - end, 0);
    map.firstSize = without(before + (map.firstBucket == map.lastBucket ? after : 0));
    map.lastSize = without(after);
    return before;
}

// The hardware adds up fractions from that of the start on; a bucket gets one sample more when they pass a whole one.
// Beginning just below the edge's own, they do so for each edge that lies beyond a sample, however little.
tPlotXMap::tStart StartOf(const tPlotXMap& map, const tGrid& grid) {
    const tWide rest = grid.Rest(map.firstBucket);
    if (map.samplesPerBucket > 0) {
        const double part = static_cast<double>(rest) / static_cast<double>(grid.unit);
        const double late = map.fraction != 0 ? 0.5 : rest != 0 ? 1 - part : 0;
        return {grid.FirstSample(map.firstBucket), 0, grid.Fraction(rest) - 1, late};
    }
    return {grid.SampleBefore(map.firstBucket), static_cast<tTicks>(rest / map.columns), grid.Fraction(rest)};
}

// Buckets that hardly differ from samples slip past them one sample at a time, and there the time jumps. The grid moves
// so that this happens far from the window's middle. There an edge mostly lies on a sample or halfway between two: a
// limit beside both has all channels, which are sampled in turn, take the same one.
tWide WayFromSlip(const tPlotXMap& map, const tGrid& grid) {
    if (map.samplesPerBucket == 0 || map.fraction == 0) return 0;
    const tWide rest = grid.Rest(map.columns / 2), half = grid.unit / 2;
    return (rest < half / 2 ? -half : half) - rest;
}

}  // namespace

tPlotXMap MapSamples(ePlotIndex index, const cDvrAcqFactors& record, const cDvrAcqFactors& window) {
    tPlotXMap map;
    map.index = index;
    map.kind = record.Kind();
    map.columns = static_cast<int>(window.mDepth);
    const tWaveTime covered = CoveredPoints(record, window);
    if (covered.count == 0) return map;
    map.firstBucket = covered.first;
    map.lastBucket = covered.last;
    map.fineStart = record.mSamplePeriod <= kLongestFinePeriod &&
                    (record.Kind() != eAcqKind::analog || IsPlainMode(record.mAcqConfig));

    const tWide columns = map.columns;
    tGrid grid{(window.mTimeLeftEdge - record.CountedFrom()) * columns, window.mTimeRightEdge - window.mTimeLeftEdge,
               record.mSamplePeriod * columns};
    // A mean stands for the middle of its samples.
    if (IsHighResMode(window.mAcqConfig)) grid.origin -= std::max<tWide>(grid.step - grid.unit, 0) / 2;
    const std::int64_t begin = (record.mTimeLeftMem - record.CountedFrom()) / record.mSamplePeriod;
    const std::int64_t missing = FillSizes(map, grid, begin, begin + record.mDepth);
    const bool acquired = &record != ComputedRecord(index);  // else its points are in their places
    for (int channel = 0; channel < 4; ++channel) {
        tGrid own = grid;
        if (acquired) own.origin -= SampleLateness(record, eChanId::ch1 + channel) * columns;
        const tWide moved = record.Kind() == eAcqKind::analog ? WayFromSlip(map, own) : 0;
        own.origin += moved;
        map.starts[channel] = StartOf(map, own);
        map.starts[channel].sample += missing;
        map.starts[channel].late += static_cast<double>(moved) / static_cast<double>(own.unit);
    }
    return map;
}

double PointLateness(const tPlotXMap& samples, const cDvrAcqFactors& record, eChanId channel) {
    return samples.Start(channel).late * ToSeconds(record.mSamplePeriod);
}

tPlotXMap MapPoints(const tPlotXMap& samples, int columns) {
    tPlotXMap map;
    map.index = samples.index;
    map.kind = samples.kind;
    map.columns = columns;
    if (!samples.IsValid() || samples.columns <= 0 || columns <= 0) return map;
    const auto columnOf = [&](int point) { return static_cast<int>(std::int64_t{point} * columns / samples.columns); };
    map.firstBucket = columnOf(samples.firstBucket);
    map.lastBucket = columnOf(samples.lastBucket);
    const tGrid grid{0, samples.columns, columns};
    FillSizes(map, grid, samples.firstBucket, samples.lastBucket + 1);
    map.starts.fill(StartOf(map, grid));
    return map;
}

tPlotFactors FactorsOf(eAcqKind kind, ePlotIndex index) {
    const bool last = index == ePlotIndex::mainLast || index == ePlotIndex::zoomLast;
    if (const cDvrAcqFactors* computed = kind == eAcqKind::analog ? ComputedRecord(index) : nullptr)
        return {*computed, AcqFactors().Plot(kind, index)};
    return {(last ? LastAcqFactors() : AcqFactors()).Of(kind), AcqFactors().Plot(kind, index)};
}

namespace {

// Channels that share a converter are sampled in turn.
tTicks TurnOf(const cDvrAcqFactors& record, eChanId channel) {
    if (!IsPlainMode(record.mAcqConfig)) return 0;
    const bool fourOnOne = !PlatformProfile().HasSlave() && PlatformProfile().IsFourChannel();
    const int number = Number(channel), sharing = ChannelsSharing(record.mAcqConfig);
    const eChanId partner{number ^ 1};
    const bool pair = record.mSources.IsMember(channel) && record.mSources.IsMember(partner);
    const tTicks turn = BaseSamplePeriod(eAcqKind::analog, PlatformProfile().sampleRate > 4.5e9);
    if (sharing == 4 || (sharing == 2 && fourOnOne && pair)) return (3 - number) * turn;
    return (sharing == 2 || fourOnOne) && number % 2 == 0 ? turn : 0;
}

// One of several samples, by chance, lies in their middle on average.
tTicks MeanDither(const cDvrAcqFactors& record) {
    if (!IsDitheredMode(record.mAcqConfig)) return 0;
    const tTicks converter = record.mSamplePeriod / record.mDecimation * ChannelsSharing(record.mAcqConfig);
    return (record.mSamplePeriod - converter) / 2;
}

}  // namespace

tTicks SampleLateness(const cDvrAcqFactors& record, eChanId channel) {
    // Rolling, nothing has triggered.
    const tTicks trigger = record.Setup().TimeMode() == eTimeMode::roll ? 0 : record.mLateness.trigger;
    if (record.Kind() != eAcqKind::analog) return trigger;
    return TurnOf(record, channel) + MeanDither(record) - TimeDriver().GetChannelSkew(channel) + trigger -
           record.mLateness.channels[static_cast<std::size_t>(Number(channel))];
}

tPlotYScale MapVolts(const tVerticalScale& record, double voltsPerDivision, double offset, ePlotHalf half) {
    constexpr double codes = tVerticalScale::kCodesPerDivision, middleOfUpperHalf = 50;
    if (voltsPerDivision <= 0) return {};
    tPlotYScale scale{std::abs(record.voltsPerCode) * codes / voltsPerDivision,
                      codes * (record.offset - offset) / voltsPerDivision, record.voltsPerCode < 0};
    if (half == ePlotHalf::whole) return scale;
    scale.gain /= 2;
    scale.offset = scale.offset / 2 + (half == ePlotHalf::upper ? middleOfUpperHalf : -middleOfUpperHalf);
    return scale;
}

}  // namespace orvista
