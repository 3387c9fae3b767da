/*
 * Turns the reducer registers of a plot into a first sample and bucket sizes, then makes one
 * result for each bucket out of a finished record or out of points that software left in the DDR
 * memory. ReadGeometry and ReadLogicGeometry do the first half; their PlotGeometry goes to Reduce
 * or Points for the second. Peaks are kept in the record itself, up to a limit, so that the same
 * geometry need not be reduced twice, while means are reckoned each time. Where a roll has stored
 * nothing, results are blanked in the caller's copy and the kept ones stay whole.
 */
#include "board/plot_geometry.h"

#include <algorithm>
#include <cstring>

#include "registers/reducer_registers.h"

namespace board {

namespace {

// The plot number is added to each register id, so the registers of a family must stand in the
// order of PlotIndex.
Buckets ReadBuckets(const Board& board, Place place, const reg::Reducer& family, int plot) {
    const auto value = [&](reg::Asic id) { return static_cast<std::uint32_t>(board.Value(place, id + plot)); };
    // The sizes are divided by the wide size, 64 with a wide size of 4 being buckets of 16; a wide
    // size of 0 counts as 1. Fraction and start are taken as they are.
    const std::uint32_t wide = std::max(1u, value(family.wideSize));
    return {value(family.firstSize) / wide,
            value(family.middleSize) / wide,
            value(family.lastSize) / wide,
            value(family.fraction),
            value(family.start),
            static_cast<int>(value(family.firstBucket)),
            static_cast<int>(value(family.lastBucket))};
}

// No plot gets more samples than the whole memory holds, whatever its registers say.
Buckets Limited(Buckets buckets) {
    constexpr std::uint32_t memory = 8 << 20;
    buckets.firstSize = std::min(buckets.firstSize, memory);
    // The middle size is held down by the number of buckets: with 1000 of them it is at most
    // 8388608 / 1000 = 8388. Without any bucket the divisor is 1.
    buckets.middleSize =
        std::min(buckets.middleSize, memory / static_cast<std::uint32_t>(std::max(buckets.Count(), 1)));
    buckets.lastSize = std::min(buckets.lastSize, memory);
    return buckets;
}

struct FineStart {
    std::int64_t sample;
    std::uint32_t fraction;  // 2^32 = one sample
};

// The offset's address stands some bytes late, and the fine word takes their time back, so that it needs no sign.
FineStart ReadStart(const AcquisitionRecord& side, std::int64_t address, std::uint64_t fine, std::int64_t lateBytes,
                    Time perByte, const FinishedRecord& record, const Ring& ring) {
    const int step = FormatOf(side.mode).stepBytes;
    constexpr std::uint64_t fineUsed = 1 << 14;
    const Element element = FormatOf(side.mode).element;
    // The fine word counts when its bit 14 is set and the elements are codes or pods. Otherwise
    // the address alone gives the start, on a whole sample.
    if ((fine & fineUsed) == 0 || (element != Element::code && element != Element::pod))
        return {record.Sample(side, ring, address, step), 0};
    // Keeps the lower 14 bits and takes bit 13 as their sign: 0x7FFF becomes -1, 0x6000 becomes
    // -8192.
    const std::int64_t signedFine = static_cast<std::int64_t>(fine << 50) >> 50;
    const Time late = lateBytes * perByte + 8 * signedFine;
    // Rounds down for negative times too, so that the fraction below is never negative: late = -1
    // with a period of 200 gives sample -1 and a part of 199/200.
    const Time samples = late >= 0 ? late / side.period : -((-late + side.period - 1) / side.period);
    const double part = static_cast<double>(late - samples * side.period) / static_cast<double>(side.period);
    return {record.Sample(side, ring, address - lateBytes, step) + samples, static_cast<std::uint32_t>(part * 0x1p32)};
}

// Computed points stand in the DDR memory; the address of the first one counts bytes of an area of their own.
std::shared_ptr<const std::vector<std::uint16_t>> ReadComputed(Board& board, int asic, std::uint64_t address,
                                                               const Buckets& buckets) {
    constexpr std::size_t area = 0x1000000, mostPoints = 65536;  // the area's first word
    BucketWalk walk(buckets);
    // Two points more than the buckets add up to, as far as the limits below allow.
    std::size_t count = 2;
    for (int i = 0; i < buckets.Count(); ++i) count += walk.Next();
    const std::span<const std::uint8_t> bytes{reinterpret_cast<const std::uint8_t*>(board.Ddr(asic).data()),
                                              4 * board.Ddr(asic).size()};
    // The area's start counts 32-bit words and the address bytes, hence the 4.
    const std::size_t start = 4 * area + address;
    count = std::min({count, mostPoints, (bytes.size() - start) / 2});
    auto points = std::make_shared<std::vector<std::uint16_t>>(count);
    std::memcpy(points->data(), &bytes[start], 2 * count);
    return points;
}

}  // namespace

PlotGeometry ReadGeometry(const Board& board, const FinishedRecord& record, int channel, Reducer reducer, int plot) {
    const Place place = board.PlaceOf(channel);
    const auto value = [&](reg::Asic id) { return board.Value(place, id + plot); };
    const Ring& ring = record.analogRings[place.asic][0];
    const bool fast = board.Type().samplesPerNs == 5;
    const FineStart start =
        ReadStart(record.analog, ring.start + static_cast<std::int64_t>(value(reg::cx_ra_offset_main_cur)),
                  value(reg::cx_ti_offset_main_cur), fast ? 64 : 48, fast ? 640 : 800, record, ring);

    const reg::Reducer& family = reg::analogReducers[static_cast<int>(reducer)];
    Buckets buckets = ReadBuckets(board, place, family, plot);
    // The running acquisition is always measured by its samples.
    constexpr std::uint64_t noComputedPoints = 0x400000;
    // An address below the limit means that the points are there already. The points reducer takes
    // them for each plot, the others for the odd ones, mainLast and delayedLast. The first sample
    // is 0 then, as the buckets count from the first computed point.
    const std::uint64_t computed = value(reg::cx_init_addr_main_cur);
    if (computed < noComputedPoints && (reducer == Reducer::points || plot % 2 != 0))
        return {0, buckets, true, ReadComputed(const_cast<Board&>(board), place.asic, computed, buckets)};

    // Read again from the stage's own register if a stage is in between; it decides at the end
    // whose start counts.
    std::uint64_t source = value(family.startSource);
    bool means = false;
    // Behind the interpolator and the high-resolution sums the reducers see finished points; these know the samples.
    // One switch serves all plots: a plot that doesn't need the stage has single samples pass it.
    const auto between = static_cast<std::uint32_t>(value(reg::cx_interp_samples_per_bucket_fraction_main_cur));
    const auto summed = static_cast<std::uint32_t>(value(reg::cx_hrm_mid_spb_main_cur));
    const auto summedPart = static_cast<std::uint32_t>(value(reg::cx_hrm_samples_per_bucket_fraction_main_cur));
    // The interpolator comes first: with both stages on, the sums are not looked at. Its enable
    // bits begin at 12, so channel 2 has bit 14.
    if ((board.Value(place, reg::cx_interp_cfg) >> (12 + channel) & 1) != 0 && between != 0) {
        // With sizes of 0 the fraction alone moves the walk on: 0x40000000 is a quarter of a
        // sample, which makes four points from one sample to the next.
        buckets.firstSize = buckets.middleSize = buckets.lastSize = 0;
        buckets.fraction = between;
        buckets.start = static_cast<std::uint32_t>(value(reg::cx_interp_init_fract_main_cur));
        buckets.filtered = record.analog.parts.empty();  // their samples are close, but some may be missing
        source = value(reg::cx_interp_init_fract_source_main_cur);
    } else if ((board.Value(place, reg::xs_hrm_enab) >> channel & 1) != 0 && (summed > 1 || summedPart != 0)) {
        // One whole sample to a sum would change nothing, so the condition asks for more than one
        // or for a fraction. No size is read for the last sum; it gets that of the middle ones.
        buckets.firstSize = static_cast<std::uint32_t>(value(reg::cx_hrm_first_spb_main_cur));
        buckets.middleSize = buckets.lastSize = summed;
        buckets.fraction = summedPart;
        buckets.start = static_cast<std::uint32_t>(value(reg::cx_hrm_init_fract_main_cur));
        source = value(reg::cx_hrm_init_fract_source_main_cur);
        means = true;
    }
    // Must follow the choice of the stage, since both source and buckets.start may have been
    // replaced there. A source other than 0 takes the fraction that ReadStart found.
    if (source != 0) buckets.start = start.fraction;
    return {start.sample, Limited(buckets), means, nullptr};
}

// Logic has no stage between samples and reducer, so the sizes of the digital family hold as they
// are and the results are extremes.
PlotGeometry ReadLogicGeometry(const Board& board, const FinishedRecord& record, Reducer reducer, int plot) {
    const Place master{};
    const Ring& ring = record.logicRings[0][0];
    const bool fast = board.Type().samplesPerNs == 5;
    const FineStart start =
        ReadStart(record.logic, ring.start + static_cast<std::int64_t>(board.Value(reg::xl_ra_offset_main_cur + plot)),
                  board.Value(reg::xl_ti_offset_main_cur + plot), fast ? 32 : 24, fast ? 1280 : 1600, record, ring);
    const Buckets buckets = ReadBuckets(board, master, reg::digitalReducers[static_cast<int>(reducer)], plot);
    return {start.sample, Limited(buckets), false, nullptr};
}

namespace {

// Looks for the same peaks in the record before it makes them. The comparison knows neither means
// nor computed points, so callers must ask IsPlain first. The returned span lives as long as its
// entry, and the oldest entry goes when a seventeenth comes.
std::span<const Column> ReduceOnce(const FinishedRecord& record, int channel, const PlotGeometry& geometry) {
    constexpr std::size_t most = 16;  // two windows of four channels, by running and by last plots
    const auto& [first, buckets, means, computed] = geometry;
    const std::size_t count = static_cast<std::size_t>(buckets.Count());
    for (const FinishedRecord::Reduced& known : record.reduced)
        if (known.channel == channel && known.first == first && known.buckets == buckets)
            return {known.columns.get(), count};
    if (record.reduced.size() == most) record.reduced.erase(record.reduced.begin());
    // The memory is not cleared beforehand, so ReducePeaks has to write all `count` columns.
    const auto columns = std::make_shared_for_overwrite<Column[]>(count);
    ReducePeaks(record.analog, channel, first, buckets, {columns.get(), count});
    record.reduced.push_back({channel, first, buckets, columns});
    return {columns.get(), count};
}

bool IsPlain(const PlotGeometry& geometry) {
    return !geometry.computed && !geometry.means;
}

// A roll that has just begun has nothing on its left side yet, one that was stopped early nothing on its right side.
template <typename Value>
void LeaveHoles(const FinishedRecord& record, int channel, const PlotGeometry& geometry, std::span<Value> values) {
    const AcquisitionRecord& analog = record.analog;
    if (record.IsWhole(analog)) return;
    BucketWalk walk(geometry.buckets);
    std::int64_t sample = geometry.first;
    // The first sample of a bucket decides for the whole bucket. The walk must move on for blanked
    // ones too, or the later ones would be tested at the wrong time.
    for (Value& value : values) {
        if (!record.IsStored(analog, analog.TimeOf(channel, sample))) value = {};
        sample += walk.Next();
    }
}

}  // namespace

void Reduce(const FinishedRecord& record, int channel, const PlotGeometry& geometry, std::span<Column> columns) {
    if (IsPlain(geometry)) {
        const std::span<const Column> points = ReduceOnce(record, channel, geometry);
        // A copy, because LeaveHoles writes into it and the kept columns must stay as they are.
        // The caller's span needs room for all buckets.
        std::copy_n(points.data(), points.size(), columns.data());
        return LeaveHoles(record, channel, geometry, columns);
    }
    std::vector<std::uint16_t> means(columns.size());
    Reduce(record, channel, geometry, means);
    std::transform(means.begin(), means.end(), columns.begin(), [](std::uint16_t mean) {
        // Rounds 16 bits to 8: 0x1280 becomes 0x13. The limit keeps 0xFFF0 at 0xFF, where the sum
        // would otherwise run over to 0. A mean has no extremes, so all four values are the same.
        const auto code = static_cast<std::uint8_t>(std::min(mean + 128, 0xFFFF) >> 8);
        return Column{code, code, code, code};
    });
}

void Reduce(const FinishedRecord& record, int channel, const PlotGeometry& geometry, std::span<std::uint16_t> means) {
    // Returns before LeaveHoles, as computed points don't hang on which samples were stored.
    if (geometry.computed) return ReduceMeans(*geometry.computed, geometry.buckets, means);
    ReduceMeans(record.analog, channel, geometry.first, geometry.buckets, means);
    LeaveHoles(record, channel, geometry, means);
}

std::span<const Column> Points(const FinishedRecord& record, int channel, const PlotGeometry& geometry,
                               std::vector<Column>& own) {
    // The kept columns can be lent without a copy when there is nothing to blank; else `own` takes
    // the copy and the span points there.
    if (IsPlain(geometry) && record.IsWhole(record.analog)) return ReduceOnce(record, channel, geometry);
    own.resize(static_cast<std::size_t>(geometry.buckets.Count()));
    Reduce(record, channel, geometry, own);
    return own;
}

Buckets ReadColumns(const Board& board, Place path, int plot) {
    const reg::Reducer& family =
        (path.unit == digitalPath ? reg::digitalReducers : reg::analogReducers)[static_cast<int>(Reducer::columns)];
    Buckets buckets = ReadBuckets(board, path, family, plot);
    // Brings 20 bits to the 32 that Buckets has: half a point, 0x80000, becomes 0x80000000.
    buckets.fraction <<= 12;  // 20 bits there
    buckets.start <<= 12;
    return buckets;
}

}  // namespace board
