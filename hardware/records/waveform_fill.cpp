/*
 * Works out, for each acquired source, the sample format, volts, times and array of its waveform
 * buffers, and marks them filled only when the record has samples for them. Fill chooses the
 * record and the window's reduced record for a buffer, FillWaveBuffer derives the rest from the
 * two, and both screen and memory buffers end in MakeTime. The sample values are not read here, so
 * the points must already be in the arrays. Afterwards a filled buffer can be narrowed in place,
 * or viewed through a work buffer that shares its samples, until the next fill describes it anew.
 */
#include "hardware/records/waveform_fill.h"

#include <algorithm>
#include <cmath>

#include "hardware/records/column_mapping.h"
#include "hardware/records/computed_record.h"
#include "hardware/records/plot_registers.h"
#include "hardware/records/run_state.h"
#include "hardware/setup/vertical_scale.h"

namespace orvista {
namespace {

constexpr eAcqKind KindOfRecord(eSourceKind kind) {
    if (kind == eSourceKind::analog) return eAcqKind::analog;
    return kind == eSourceKind::serialBus ? eAcqKind::serial : eAcqKind::digital;
}

constexpr cSourceSet kAcquired = kAnalogSources | kDigitalSources | kSerialSources;

eSampleFormat DigitalFormat(eSourceKind kind, bool levelsOnly) {
    if (kind == eSourceKind::serialBus) return eSampleFormat::busWords;
    if (kind == eSourceKind::digitalBus) return levelsOnly ? eSampleFormat::podLevels : eSampleFormat::podWords;
    return levelsOnly ? eSampleFormat::levels : eSampleFormat::bits;
}

// Memory buffers follow the mode the record was stored in, screen buffers that of the window's
// reduced record. Digital sources therefore have the one-bit-a-channel formats only in memory, and
// only in the pod modes; on screen they keep the bits that tell of toggling.
eSampleFormat FormatOf(const tWaveBuffer& buffer, eStoreMode record, eStoreMode window) {
    const eSourceKind kind = KindOf(buffer.source);
    const eStoreMode mode = IsMemoryType(buffer.type) ? record : window;
    if (kind != eSourceKind::analog)
        return DigitalFormat(kind,
                             IsMemoryType(buffer.type) && (mode == eStoreMode::onePod || mode == eStoreMode::twoPods));
    if (IsPeakMode(mode)) return eSampleFormat::points;
    return IsHighResMode(mode) ? eSampleFormat::codes16 : eSampleFormat::codes8;
}

// Both widths must give the same volts: 8-bit code 100 is 25600 in 16 bits, and with the centre
// 256 times larger and the volts per code 256 times smaller, the factor cancels out.
tWaveScale ScaleOf(eChanId channel, eSampleFormat format) {
    const tVerticalScale scale = AcquiredScale(channel);
    const int factor = format == eSampleFormat::codes16 ? 256 : 1;
    return {scale.offset, scale.voltsPerCode / factor, tVerticalScale::kCentreCode * factor};
}

// The samples that a digital channel or bus is read from.
bool Holds(const cDvrAcqFactors& record, eChanId source) {
    // A pod is stored as a whole, so one member of it in the record is enough for all of its
    // channels, and any digital source is enough for a bus.
    if (kPod1Bits.IsMember(source)) return record.mSources.Intersects(kPod1Bits);
    if (kPod2Bits.IsMember(source)) return record.mSources.Intersects(kPod2Bits);
    if (kDigitalBuses.IsMember(source)) return record.mSources.Intersects(kDigitalSources);
    return record.mSources.IsMember(source);
}

// The computed record is recognised by its address. The factors must stay references all the way
// from FactorsOf, as a copy would lose the computed part of the lateness.
double LatenessOf(const tWaveBuffer& buffer, const cDvrAcqFactors& record, const cDvrAcqFactors& window) {
    const ePlotIndex plot = PlotOf(WindowOf(buffer.type), true);
    const double ofPoints = PointLateness(MapSamples(plot, record, window), record, buffer.source);
    return ofPoints + (&record == ComputedRecord(plot) ? ComputedLateness(record, buffer.source) : 0);
}

void Fill(eFill fill, bool (*ofThese)(eWaveType)) {
    const bool zoom = (fill == eFill::redrawn ? AcqSetup() : LastAcqSetup()).IsZoomOn();
    for (eChanId source : kAcquired) {
        for (eWaveType type : WaveTypesOf(KindOf(source))) {
            tWaveBuffer* buffer = GetSigWaveBuffer(source, type);
            if (!ofThese(type) || buffer->source != source) continue;  // shared ones are filled once
            const eAcqKind kind = KindOfRecord(KindOf(source));
            const auto [shown, window] = FactorsOf(fill, kind, WindowOf(type));
            // Acquisition memory holds just the last record, so memory buffers use it even when
            // the windows are redrawn from another one.
            const cDvrAcqFactors& record = IsMemoryType(type) ? LastAcqFactors().Of(kind) : shown;
            if (Holds(record, source) && (zoom || WindowOf(type) == eWindow::main))
                FillWaveBuffer(*buffer, record, window);
            else
                buffer->flags.Clear(eWaveFlag::filled);
        }
    }
}

}  // namespace

// Example: start -10, interval 2, samples 3 to 8. The first lies at -4, so the trigger is at place
// 2, refTime is 0 and count is 6. A trigger before or after the samples is clamped to the first or
// last of them. With last below first the result is empty, but keeps interval and screenSamples.
tWaveTime MakeTime(double start, double interval, std::int64_t first, std::int64_t last, std::int64_t screenSamples) {
    tWaveTime time;
    time.interval = interval;
    time.screenSamples = static_cast<int>(screenSamples);
    if (last < first) return time;
    time.first = static_cast<int>(first);
    time.last = static_cast<int>(last);
    time.count = static_cast<int>(last - first + 1);
    const double firstTime = start + static_cast<double>(first) * interval;
    time.refIndex = static_cast<int>(std::clamp<double>(std::round(-firstTime / interval), 0, time.count - 1));
    time.refTime = firstTime + time.refIndex * interval;
    return time;
}

// Each window has a pair of plots: the first of the pair is used for a new acquisition, the second
// for a redraw.
tFillFactors FactorsOf(eFill fill, eAcqKind kind, eWindow window) {
    const int first = 2 * static_cast<int>(Index(window));
    if (fill == eFill::acquired) return {LastAcqFactors().Of(kind), LastAcqFactors().Plot(kind, ePlotIndex(first))};
    const auto [record, reduced] = FactorsOf(kind, ePlotIndex(first + 1));
    return {record, reduced};
}

tWaveTime CoveredPoints(const cDvrAcqFactors& record, const cDvrAcqFactors& window) {
    if (!record.IsOn() || !window.IsOn() || window.mInterval <= 0) return {};
    const double start = ToSeconds(window.mTimeLeftEdge);
    const double step = window.mInterval / kTick;
    const std::int64_t points = window.mDepth;
    // A point counts when a sample lies in it, or between fewer samples than points when the record reaches into it.
    const double period = static_cast<double>(record.mSamplePeriod) / step;
    // Edges are counted in points from the window's left edge. With points of 10 ticks and samples
    // every 2 ticks from 25 to 69, the record ends at 71: before is 2.5, until 7.1 and period 0.2,
    // which gives points 2 to 6. Point 7 is touched by the record's end but has no sample. Were
    // the samples wider than a point, ceil would include it.
    const double before = static_cast<double>(record.mTimeLeftMem - window.mTimeLeftEdge) / step;
    const double until = static_cast<double>(record.mTimeRightMem - window.mTimeLeftEdge) / step;
    const double rounding = std::min(1e-6, 1 / step);  // no more than a tick: a wide point's edge may lie in the record
    const double last = period > 1 ? std::ceil(until - rounding) : std::floor(until - period + rounding) + 1;
    const auto first = static_cast<std::int64_t>(std::clamp<double>(std::floor(before + rounding), 0, points));
    const auto end = static_cast<std::int64_t>(std::clamp<double>(last, 0, points));
    // A record wholly beside the window has both limits clamped to the same end, so the last point
    // falls below the first and MakeTime returns an empty record.
    return MakeTime(start, window.mInterval, first, end - 1, points);
}

tWaveTime SamplesInWindow(const cDvrAcqFactors& record, tTicks left, tTicks right) {
    if (!record.IsOn() || record.mSamplePeriod <= 0) return {};
    const tTicks period = record.mSamplePeriod;
    // Whole ticks need no slack for rounding. The left edge rounds up to the next sample, and at
    // the right a sample counts only if its full period fits. With a period of 4 and edges 10 and
    // 21 ticks after the record's start, first is 3 and end is 5: the samples at 12 and 16.
    const std::int64_t first = std::max<tTicks>(left - record.mTimeLeftMem + period - 1, 0) / period;
    const std::int64_t end = std::max<tTicks>(std::min(right, record.mTimeRightMem) - record.mTimeLeftMem, 0) / period;
    return MakeTime(ToSeconds(record.mTimeLeftMem), record.mInterval, first, end - 1, (right - left) / period);
}

void FillWaveBuffer(tWaveBuffer& buffer, const cDvrAcqFactors& record, const cDvrAcqFactors& window) {
    buffer.flags.Clear(eWaveFlag::filled);
    buffer.ResetAnalysis();
    buffer.format = FormatOf(buffer, record.mAcqConfig, window.mAcqConfig);
    if (KindOf(buffer.source) == eSourceKind::analog) buffer.scale = ScaleOf(buffer.source, buffer.format);
    const tAcqSetup& setup = record.Setup();
    // The four values also put codeStep back to 1, so a step left from earlier content does not
    // survive the fill.
    buffer.info = {setup.AcqMode(), setup.AcqMode() == eAcqMode::averaging ? ComputedAverages() : 1,
                   setup.IndexSegment(), record.mInterval};

    if (IsScreenType(buffer.type)) {
        buffer.time = CoveredPoints(record, window);
        if (KindOf(buffer.source) == eSourceKind::analog) buffer.time.lateness = LatenessOf(buffer, record, window);
        // Window operations may have moved it.
        buffer.data = reinterpret_cast<std::byte*>(SigWaveBufMgr().GetLaneArray(buffer.source, buffer.type).data());
        buffer.secondData = SigWaveBufMgr().GetSecondLaneArray(buffer.source, buffer.type).data();
    } else if (buffer.type == eWaveType::memoryWhole) {
        buffer.time = SamplesInWindow(record, record.mTimeLeftMem, record.mTimeRightMem);
    } else {
        buffer.time = SamplesInWindow(record, window.mTimeLeftEdge, window.mTimeRightEdge);
    }
    // Here the lateness goes into the times themselves, while screen records keep it apart in
    // time.lateness. It is added after the samples were chosen, so it doesn't change which of them
    // belong to the window.
    if (IsMemoryType(buffer.type)) buffer.time.refTime += ToSeconds(SampleLateness(record, buffer.source));
    if (buffer.time.count > 0) buffer.flags.Set(eWaveFlag::filled);
    if (buffer.type == eWaveType::screenMain) SetShownPoints(buffer.source, buffer.time.count);
}

void FillScreenBuffers(eFill fill) {
    Fill(fill, IsScreenType);
}

void FillMeasBuffers(eFill fill) {
    Fill(fill, IsMemoryType);
}

bool HasMeasRecord(eChanId source, eWindow window) {
    if (!kAcquired.IsMember(source)) return false;
    if (window == eWindow::zoom && !AcqSetup().IsZoomOn()) return false;
    return Holds(LastAcqFactors().Of(KindOfRecord(KindOf(source))), source);
}

// Takes the window's edges as they are now, not as they were at the acquisition. The result can be
// 0 although HasMeasRecord is true, when the window has been moved off the record.
int GetMeasRecordLength(eChanId source, eWindow window) {
    if (!HasMeasRecord(source, window)) return 0;
    const cDvrXAxis& axis = TimeDriver().Window(window);
    return SamplesInWindow(LastAcqFactors().Of(KindOfRecord(KindOf(source))), axis.ScrLeft(), axis.ScrRight()).count;
}

// Start 0, interval 2 and limits 3 to 11 give places 1.5 and 5.5, hence samples 2 to 5. Limits
// between two neighbouring samples give last below first. Limits wholly beside the record are
// clamped to one end and give a single sample that isn't inside, so callers have to test for that
// themselves.
tIndexRange GetWindowIndexRange(const tWaveTime& time, tTimeLimits limits) {
    if (time.count <= 0 || time.interval <= 0) return {0, -1};
    // A limit that lies on a sample includes it, in spite of rounding.
    const auto indexOf = [&](double limit, double slack) {
        return std::clamp((limit - time.Start()) / time.interval + slack, 0.0, time.count - 1.0);
    };
    return {static_cast<int>(std::ceil(indexOf(limits.from, -1e-6))),
            static_cast<int>(std::floor(indexOf(limits.to, 1e-6)))};
}

// A reference sample outside of them is replaced by the nearest one that stays.
void NarrowWave(tWaveBuffer& buffer, int first, int last) {
    // Needs 0 <= first <= last < count, counted from the record's present start, so that repeated
    // narrowing adds up. Order matters: refTime is taken with the old refIndex, and time.last with
    // the old time.first. From time.first 10, narrowing to 5 and 9 leaves points 15 to 19.
    tWaveTime& time = buffer.time;
    const int reference = std::clamp(time.refIndex, first, last);
    time.refTime = time.TimeAt(reference);
    time.refIndex = reference - first;
    time.count = last - first + 1;
    time.last = time.first + last;
    time.first += first;
    if (buffer.data) buffer.data += static_cast<std::ptrdiff_t>(first) * BytesPerSample(buffer.format);
    if (buffer.secondData) buffer.secondData += first;
}

namespace {

bool IsClippable(const tWaveBuffer& buffer) {
    return buffer.IsValid() && !buffer.flags.Has(eWaveFlag::fixed);
}

}  // namespace

void ClipWaveToWindow(tWaveBuffer& buffer, tTimeLimits limits) {
    if (!IsClippable(buffer)) return;
    const tIndexRange range = GetWindowIndexRange(buffer.time, limits);
    // A single sample is not enough here, which also catches a window wholly beside the record.
    if (range.last <= range.first)
        buffer.flags.Clear(eWaveFlag::filled);
    else
        NarrowWave(buffer, range.first, range.last);
}

// The assignment copies the pointers too. Samples stay shared with the source, so changing them
// through the copy changes the source. The change record, edges and statistics must be the work
// buffer's own again before ResetAnalysis, or the reset would reach those of the source.
void PrepareWindowedCopy(tWaveBuffer& work, const tWaveBuffer& source, tTimeLimits limits) {
    cChange* own = work.change;
    const eWaveType type = work.type;
    tMeasDb* edges = work.edges;
    tMeasDbStats* stats = work.edgeStats;
    work = source;
    work.change = own;
    work.type = type;
    work.edges = edges;
    work.edgeStats = stats;
    work.ResetAnalysis();
    // What was found about clipping in the source's own samples is dropped, clampsLooked included;
    // what a computed record inherited from its source still holds for any part of it.
    work.clipping = source.clipping & (sourceClipped | sourceFaster);
    // When both share one change record, clearing it would lose the very marks that are to be
    // copied.
    if (own && own != source.change) {
        own->Clear();
        if (source.change) own->Mark(source.change->Get());
    }
    // An invalid or fixed record is passed on at full length, with the source's flags.
    if (!IsClippable(source)) return;
    const tIndexRange range = GetWindowIndexRange(work.time, limits);
    // Tested apart from the range, which would offer the nearest end sample. Unlike in
    // ClipWaveToWindow, one sample is enough.
    const bool outside = source.time.End() <= limits.from || source.time.Start() >= limits.to;
    if (outside || range.last < range.first) {
        // With no samples and the reference at place 0, Start and End both give limits.to.
        work.time.count = work.time.refIndex = 0;
        work.time.refTime = limits.to;
        work.flags.Clear(eWaveFlag::filled);
    } else {
        NarrowWave(work, range.first, range.last);
    }
}

}  // namespace orvista
