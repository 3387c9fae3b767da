/*
 * Works out how fast and how deep to sample analog, digital and serial sources, where the record
 * lies around the trigger, and which reduced records the main and zoom windows get.
 * CalculateFactors drives this: it sets the sources, computes the working set's records from a
 * timing lookup, and derives window records from them and from those of the last acquisition.
 * LatchFactors copies the working set and its setup into that last set. Both sets are static
 * objects, each tied to its own setup. Changes of sources, mode, rate or depth limits are marked
 * in the setup.
 */
#include "hardware/setup/acquisition_factors.h"

#include <algorithm>
#include <cinttypes>
#include <cmath>
#include <cstdio>

#include "hardware/setup/display_settings.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

constexpr std::int64_t kPixels = cDvrXAxis::kPixels;
constexpr std::int64_t kReducedDepthLimit = 16384;  // points with a mean, which averaging adds up
constexpr std::uint32_t kAnalogRowBytes = 256;
constexpr std::uint32_t kLogicRowBytes = 128;

bool IsFastClock() {
    return PlatformProfile().sampleRate > 4.5e9;
}

int OneTwoOrFour(int count) {
    // Rounds up to 1, 2 or 4: a count of 3 becomes 4, and 0 becomes 1.
    return count > 2 ? 4 : std::max(count, 1);
}

tTicks ShortestWindow(const cDvrXAxis& main, const tAcqSetup& setup) {
    return setup.IsZoomOn() ? std::min(main.ScrFullScale(), TimeDriver().Zoom().ScrFullScale()) : main.ScrFullScale();
}

// Points for a window of n samples, at most `limit`: as many as fit, each made of a whole number of samples if that is
// possible, so that all are alike and their times exact. Thousands come first: then 1000, 500, 250 or 100 of them, as
// programs like to have them, are made of a whole number of points.
std::int64_t ReducedDepth(std::int64_t n, std::int64_t limit, eRecordSizing sizing) {
    // MeasRecordSize calls this with n above limit and limit at least kPixels, so ratio is 2 or
    // more and no result is 0. For whole samples with n = 1,000,000 and limit = 16384, the
    // thousands are tried from 16000 down; 10000 is the first that divides n, with 100 samples to
    // a point.
    if (sizing == eRecordSizing::pixels) return kPixels;
    if (sizing == eRecordSizing::wholePixels) return std::min(n, limit) / kPixels * kPixels;
    const std::int64_t ratio = (n + limit - 1) / limit;
    if (sizing == eRecordSizing::wholeSamples) {
        constexpr std::int64_t round = 1000, fewest = 10'000;
        for (std::int64_t depth = limit / round * round; depth >= fewest; depth -= round)
            if (n % depth == 0) return depth;
        // Where no thousand divides n, up to 100 ratios are tried from the smallest that respects
        // the limit, while there is still a point for each pixel. Failing that, n / ratio is
        // rounded down.
        for (int tries = 0; tries < 100 && n / (ratio + tries) >= kPixels; ++tries)
            if (n % (ratio + tries) == 0) return n / (ratio + tries);
    }
    return std::max(n / ratio, kPixels);
}

}  // namespace

cDvrAcqFactors& cDvrAcqFactors::operator=(const cDvrAcqFactors& other) {
    // Takes over the computed values and the lanes; what else the derived class holds itself keeps
    // its value.
    static_cast<tAcqFactors&>(*this) = other;
    mLanes = other.mLanes;
    return *this;
}

void cDvrAcqFactors::Reset() {
    static_cast<tAcqFactors&>(*this) = {};
}

void cDvrAcqFactors::UpdateChannels(cSourceSet sources) {
    // An unchanged set returns before the mark, so repeated calculations don't report new sources.
    if (sources == mSources) return;
    mSetup->Changes().Mark(eChange::sources | eChange::store);
    mSources = sources;
}

int cDvrAcqFactors::Sharing() const {
    switch (mKind) {
        case eAcqKind::digital:
            return mSources.Intersects(kPod2Bits) && mSources.Intersects(kPod1Bits) ? 2 : 1;
        case eAcqKind::serial:
            return mLanes.count;
        case eAcqKind::analog:
            break;
    }
    // With two ASICs, ch1 and ch2 are counted apart from the other channels, and the fuller group
    // decides. Channels ch1, ch2 and ch3 give 2 there, but 4 with a single ASIC.
    const cSourceSet first{eChanId::ch1, eChanId::ch2};
    if (!PlatformProfile().HasSlave()) return OneTwoOrFour(mSources.Count());
    return OneTwoOrFour(std::max((mSources & first).Count(), (mSources - first).Count()));
}

tTiming cDvrAcqFactors::Lookup(const cDvrXAxis& axis, std::uint32_t leastDecimation) const {
    tTimingRequest request;
    request.kind = mKind;
    request.acqMode = mSetup->AcqMode();
    request.timebaseIndex = axis.TimebaseIndex();
    request.screenTime = axis.ScrFullScale();
    request.sharing = Sharing();
    request.fastClock = IsFastClock();
    request.shortMemory = mSetup->TimeMode() == eTimeMode::roll;
    request.repetitive = mSetup->IsRepetitive() ? ShortestWindow(axis, *mSetup) : 0;
    request.beforeTrigger = -axis.ScrLeft();
    request.leastDecimation = leastDecimation;
    return LookupTiming(request);
}

void cDvrAcqFactors::SetDecimation(std::uint32_t decimation, std::uint32_t places) {
    mDecimation = decimation;
    mPlaces = places;
    // Places shorten the period that decimation lengthens: decimation 1 with 4 places gives a
    // quarter of the base period and four times the top rate. Multiplying before dividing keeps
    // the integer result as exact as it can be.
    mSamplePeriod = BaseSamplePeriod(mKind, IsFastClock()) * decimation / places;
    mInterval = ToSeconds(mSamplePeriod);
    mSampleRate = MaxSampleRate(mKind, IsFastClock()) * places / decimation;
}

void cDvrAcqFactors::SetDepth(std::int64_t depth) {
    mDepth = static_cast<std::uint32_t>(std::min<std::int64_t>(depth, 0xFFFFFFFF));
    mSamples = mDepth;
    mMinSampleNum = 0;
    mMaxSampleNum = mSamples - 1;
}

void cDvrAcqFactors::Calculate(const cDvrXAxis& axis, std::uint32_t leastDecimation) {
    if (mSources.IsEmpty()) return Reset();
    const tTiming timing = Lookup(axis, leastDecimation);
    const bool sameDepth = timing.minDepth == mMinDepth && timing.maxDepth == mMaxDepth;
    const eStoreMode modeBefore = mAcqConfig;
    const std::uint32_t decimationBefore = mDecimation, placesBefore = mPlaces;
    mAcqConfig = timing.mode;
    mMinDepth = timing.minDepth;
    mMaxDepth = timing.maxDepth;
    mBlocksPerSegment = 1;
    // The period must be set before DepthForWindow divides by it, and the depth limits before it
    // clamps to them. FitSegment may slow the sampling again, so the dithered mode, the comparison
    // with the saved values and CalculateWindow come after it.
    SetDecimation(timing.decimation, timing.places);
    SetDepth(DepthForWindow(axis));
    if (mSetup->IsSegmented()) FitSegment();
    if (mSetup->HasDither()) mAcqConfig = DitheredMode(mAcqConfig, mDecimation);
    if (!sameDepth || mAcqConfig != modeBefore || mDecimation != decimationBefore || mPlaces != placesBefore)
        mSetup->Changes().Mark(eChange::store);

    mTimebaseIndex = axis.TimebaseIndex();
    mTimeLeftEdge = axis.ScrLeft();
    mTimeRightEdge = axis.ScrRight();
    CalculateWindow(axis);
}

// From the trigger to the farther edge of the window, and never less than the window.
std::int64_t cDvrAcqFactors::DepthForWindow(const cDvrXAxis& axis) const {
    const tTicks reach = axis.ScrTimeDelayPix() >= 0 ? axis.ScrRight() : -axis.ScrLeft();
    // The division rounds down and the added sample covers the rest: a reach of 1005 ticks at 10
    // ticks a sample needs 101.
    return std::clamp<std::int64_t>(reach / mSamplePeriod + 1, mMinDepth, mMaxDepth);
}

// Segments share the memory. What one of them can't hold at the chosen rate is sampled more slowly.
void cDvrAcqFactors::FitSegment() {
    const std::int64_t factor = ConfigFactor(mAcqConfig);
    const std::int64_t rowBytes = mKind == eAcqKind::analog ? kAnalogRowBytes : kLogicRowBytes;
    mBlocksPerSegment = static_cast<std::uint32_t>(kMemoryBytes / rowBytes / mSetup->SegmentCount());
    const std::int64_t rows =
        std::max<std::int64_t>(mBlocksPerSegment - 2, 1);  // one each for where it starts and ends
    const std::int64_t limit = std::min<std::int64_t>(rows * rowBytes / factor, kShortMemory);
    const std::int64_t needed = mDepth;
    if (needed <= limit) return;
    // The ratio is rounded up, then raised until the new decimation is a multiple of factor. With
    // 10000 samples needed, a limit of 4000, decimation 1 and factor 2, slower goes from 3 to 4.
    std::int64_t slower = (needed + limit - 1) / limit;
    while (mDecimation * slower % factor != 0) ++slower;
    SetDecimation(static_cast<std::uint32_t>(mDecimation * slower));
    // The depth shrinks with the rate and moves up to the next multiple of 16: 10000 / 4 = 2500
    // becomes 2512. The limit has the last word.
    SetDepth(std::min(limit, (needed / slower + 16) / 16 * 16));
}

// Where the record lies around the trigger. Its reference point is that of the window, so it reaches beyond both edges
// alike; a window far from the trigger is reached by skipping samples, or by ending the record at the trigger. Rolling,
// there is no trigger: the newest sample stands at the right edge.
void cDvrAcqFactors::CalculateWindow(const cDvrXAxis& axis) {
    const tTicks left = axis.ScrLeft();
    const tTicks right = axis.ScrRight();
    const tTicks delay = axis.ScrTimeDelayPix();
    const std::int64_t depth = mDepth;
    const tTicks period = mSamplePeriod;
    const tTicks record = depth * period;
    // The reference is taken in whole percent, so that the split stays in integers. With 1000
    // samples of 10 ticks and a reference of 0.5, before and after are 5000 ticks each; the cases
    // below use these numbers.
    const tTicks before = std::llround(axis.Reference() * 100) * record / 100;
    const tTicks after = record - before;

    mPostTrigDelay = 0;
    if (mSetup->TimeMode() == eTimeMode::roll) {
        mPreTrigDelay = depth;
        mPostTrigSamples = 1;
    } else if (delay < 0) {
        // A delay of -2000 leaves (5000 - 2000) / 10 = 300 samples after the trigger and 700
        // before it, so the record runs from -7000 to 3000.
        mPostTrigSamples = -delay >= after ? 0 : (after + delay) / period;
        mPreTrigDelay = depth - mPostTrigSamples;
    } else if (delay >= before && delay > 0) {
        mPreTrigDelay = 0;
        // A window from 7000 to 9000 ends within a record that starts at the trigger: 700 samples
        // are skipped and 300 stored. One from 19000 to 21000 ends beyond it: 1900 are skipped and
        // 2000 / 10 + 2 = 202 stored, the extra two for periods cut by the edges.
        mPostTrigDelay = std::max<tTicks>(left, 0) / period;
        mPostTrigSamples = right > record ? (right - left) / period + 2 : depth - mPostTrigDelay;
    } else {
        // A delay of 2000 puts 300 samples before the trigger. If the window starts at 1000, the
        // first 100 after the trigger are skipped and the other 600 stored.
        mPreTrigDelay = (before - delay) / period;
        mPostTrigDelay = std::max<tTicks>(left, 0) / period;
        mPostTrigSamples = depth - mPostTrigDelay - mPreTrigDelay;
    }
    mTimeRightMem = mSetup->TimeMode() == eTimeMode::roll ? right : (mPostTrigSamples + mPostTrigDelay) * period;
    mTimeLeftMem = mTimeRightMem - record;
}

tTicks cDvrAcqFactors::CountedFrom() const {
    return mSetup->TimeMode() == eTimeMode::roll ? mTimeRightMem - mSamplePeriod : 0;
}

void cDvrAcqFactors::CalculateMemEdges(const cDvrXAxis& axis) {
    mTimeLeftMem = axis.ScrLeft();
    mTimeRightMem = axis.ScrRight();
    const std::int64_t offset = mSamplePeriod > 0 ? axis.ScrLeft() / mSamplePeriod : 0;
    mPreTrigDelay = std::max<std::int64_t>(-offset, 0);
    mPostTrigDelay = std::max<std::int64_t>(offset, 0);
    mPostTrigSamples = mDepth - std::min<std::int64_t>(mPreTrigDelay, mDepth);
}

// A record of so many samples that fills the window exactly.
void cDvrAcqFactors::FillWindow(const cDvrXAxis& axis, std::int64_t depth) {
    mTimeLeftEdge = axis.ScrLeft();
    mTimeRightEdge = axis.ScrRight();
    SetDepth(depth);
    mMinDepth = mMaxDepth = mDepth;
    // The period is cut to whole ticks but the interval isn't: 10007 ticks over 1000 samples give
    // a period of 10, while mInterval keeps the 10.007 in seconds. CalculateMemEdges needs depth
    // and period, so it comes last.
    mSamplePeriod = axis.ScrFullScale() / depth;
    mInterval = ToSeconds(axis.ScrFullScale()) / static_cast<double>(depth);
    mSampleRate = std::llround(1 / mInterval);
    CalculateMemEdges(axis);
}

void cDvrAcqFactors::CalculateMeas(const cDvrXAxis& axis, const cDvrAcqFactors& source, std::uint32_t requested) {
    *this = source;
    // The copy above has to be cleared again if the source has no record. Modes are read from the
    // source's setup, since a plot of the working set can be made from the last acquisition.
    if (!source.IsOn() || source.mSamplePeriod <= 0) return Reset();
    const std::int64_t samples = axis.ScrFullScale() / mSamplePeriod;
    const bool interpolated = samples < kPixels;
    // Means are what averaging adds up; minimum and maximum would lose what it gains.
    const eAcqMode mode = source.Setup().AcqMode();
    const bool mean = interpolated || mode == eAcqMode::averaging || mode == eAcqMode::highResolution;
    mAcqConfig = MeasuredMode(mAcqConfig, mean);
    FillWindow(axis, interpolated ? kPixels : MeasRecordSize(source.Setup(), samples, requested));
}

std::int64_t cDvrAcqFactors::MeasRecordSize(const tAcqSetup& setup, std::int64_t samples,
                                            std::int64_t requested) const {
    const eAcqMode mode = setup.AcqMode();
    const bool analog = mKind == eAcqKind::analog;
    if (setup.TimeMode() == eTimeMode::xy) return kPixels;
    if (setup.TimeMode() == eTimeMode::roll) {
        // CalculateMeas interpolates below kPixels samples and doesn't ask here, so rounding down
        // to a multiple of kPixels can't give 0.
        const std::int64_t most = analog && mode == eAcqMode::highResolution ? 2 * kPixels : 10 * kPixels;
        return std::min(samples / kPixels * kPixels, most);
    }
    const bool mean = analog && (mode == eAcqMode::averaging || mode == eAcqMode::highResolution);
    const std::int64_t limit =
        std::max(kPixels, std::min<std::int64_t>(requested, mean ? kReducedDepthLimit : kMeasDepthLimit));
    return samples <= limit ? samples : ReducedDepth(samples, limit, GetDisplaySettings().recordSizing);
}

tAcqSetup::tRecord cDvrAcqFactors::Record() const {
    if (!IsOn() || mInterval <= 0) return {};
    return {1 / mInterval, mSamples, ToSeconds(mTimeLeftMem), ToSeconds(mTimeRightMem)};
}

tTicks cDvrAcqFactors::MaxMemoryTime(const cDvrXAxis& axis) const {
    const tTiming timing = Lookup(axis);
    return BaseSamplePeriod(mKind, IsFastClock()) * timing.decimation * static_cast<tTicks>(timing.maxDepth);
}

std::string cDvrAcqFactors::Dump(const cDvrXAxis& axis) const {
    std::string text = axis.Dump();
    char line[80];
    // Each value is printed raw and then readable, so both arguments must have the types that the
    // format names.
    const auto add = [&](const char* format, const char* name, auto value, auto shown) {
        std::snprintf(line, sizeof line, format, name, value, shown);
        text += line;
    };
    const auto addTime = [&](const char* name, tTicks t) {
        add("%18s: 0x%016" PRIx64 ", %lg\n", name, static_cast<std::uint64_t>(t), ToSeconds(t));
    };
    const auto addCount = [&](const char* name, std::int64_t n) {
        add("%18s: 0x%016" PRIx64 ", %" PRId64 "\n", name, static_cast<std::uint64_t>(n), n);
    };
    addCount("scrTimeDelayPix", axis.ScrTimeDelayPix());
    addTime("mSamplePeriod", mSamplePeriod);
    addTime("mTimeLeftEdge", mTimeLeftEdge);
    addTime("mTimeRightEdge", mTimeRightEdge);
    addTime("mTimeLeftMem", mTimeLeftMem);
    addTime("mTimeRightMem", mTimeRightMem);
    addCount("mPreTrigDelay", mPreTrigDelay);
    for (const auto& [name, depth] : {std::pair{"mDepth", mDepth}, {"mMinDepth", mMinDepth}, {"mMaxDepth", mMaxDepth}})
        add("%18s: 0x%08x, %u\n", name, depth, depth);
    addCount("mSamples", mSamples);
    addCount("mMinSampleNum", mMinSampleNum);
    addCount("mMaxSampleNum", mMaxSampleNum);
    return text;
}

namespace {

std::array<cDvrAcqFactors, 4> FourPlots(eAcqKind kind, tAcqSetup& setup) {
    const cDvrAcqFactors one(kind, setup);
    return {one, one, one, one};
}

constexpr std::array kKinds{eAcqKind::analog, eAcqKind::digital, eAcqKind::serial};

void Copy(tAcqFactorSet& to, tAcqFactorSet& from) {
    for (eAcqKind kind : kKinds) {
        to.Of(kind) = from.Of(kind);
        for (int i = 0; i < 4; ++i) to.Plot(kind, ePlotIndex(i)) = from.Plot(kind, ePlotIndex(i));
    }
}

}  // namespace

tAcqFactorSet::tAcqFactorSet(tAcqSetup& setup)
    : analog(eAcqKind::analog, setup),
      digital(eAcqKind::digital, setup),
      serial(eAcqKind::serial, setup),
      plots{FourPlots(eAcqKind::analog, setup), FourPlots(eAcqKind::digital, setup),
            FourPlots(eAcqKind::serial, setup)} {}

cDvrAcqFactors& tAcqFactorSet::Of(eAcqKind kind) {
    return kind == eAcqKind::analog ? analog : kind == eAcqKind::digital ? digital : serial;
}

tAcqFactorSet& AcqFactors() {
    static tAcqFactorSet factors(AcqSetup());
    return factors;
}

tAcqFactorSet& LastAcqFactors() {
    static tAcqFactorSet factors(LastAcqSetup());
    return factors;
}

namespace {

void CalculateRecords(tAcqFactorSet& factors) {
    const cDvrXAxis& axis = TimeDriver().Main();
    cDvrAcqFactors &digital = factors.digital, &serial = factors.serial;
    factors.analog.Calculate(axis);
    // A single ASIC stores digital channels and serial buses in the same steps: the coarser ones of both.
    const bool shared = !PlatformProfile().HasSlave() && !digital.mSources.IsEmpty() && !serial.mSources.IsEmpty();
    // Both kinds start with the larger of their needs, but FitSegment may then slow one alone: if
    // serial ends at 30 and digital at 10, digital is calculated again with at least 30.
    std::uint32_t step = shared ? std::max(digital.NeededDecimation(axis), serial.NeededDecimation(axis)) : 1;
    digital.Calculate(axis, step);
    serial.Calculate(axis, step);
    if (!shared || digital.mDecimation == serial.mDecimation) return;
    step = std::max(digital.mDecimation, serial.mDecimation);  // segments that one of them can't hold
    (digital.mDecimation < step ? digital : serial).Calculate(axis, step);
}

}  // namespace

void CalculateFactors(cSourceSet needed) {
    tAcqFactorSet& working = AcqFactors();
    working.analog.UpdateChannels(needed & kAnalogSources);
    working.digital.UpdateChannels(needed & kDigitalSources);
    working.serial.UpdateChannels(needed & kSerialSources);
    tAcqSetup& setup = AcqSetup();
    // Each window has a pair of plots, the first from the working set and the second from the last
    // acquisition. The setup gets the record of the first while running and of the second when
    // stopped.
    const int shown = setup.IsRunning() ? 0 : 1;
    CalculateRecords(working);
    for (eAcqKind kind : kKinds) {
        setup.Record(kind) = working.Of(kind).Record();
        for (eWindow window : {eWindow::main, eWindow::zoom}) {
            const int first = 2 * static_cast<int>(Index(window));
            const cDvrXAxis& axis = TimeDriver().Window(window);
            working.Plot(kind, ePlotIndex(first)).CalculateMeas(axis, working.Of(kind));
            working.Plot(kind, ePlotIndex(first + 1)).CalculateMeas(axis, LastAcqFactors().Of(kind));
            setup.MeasRecord(kind, window) = working.Plot(kind, ePlotIndex(first + shown)).Record();
        }
    }
}

void LatchFactors() {
    // Setup and factors are latched together, so that the last set matches its setup. Plots of the
    // working set that derive from the last one are renewed by the next CalculateFactors.
    LastAcqSetup().CopyFrom(AcqSetup());
    Copy(LastAcqFactors(), AcqFactors());
}

}  // namespace orvista
