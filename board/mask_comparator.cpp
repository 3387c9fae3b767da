/*
 * Checks waveforms against a mask held in register memory, and draws the mask and the places where
 * it is touched. Single records come through Begins and GoesOn as a series; averages are compared
 * when the software writes a plot's start address. Both ways read the plot's settings into a
 * Trace, reduce the samples to a range of screen codes per column, and let Compare update
 * counters, failure status and listeners. Note holds on to the records on show, and the two layers
 * draw from them later. The mask is read lazily, after a write to its memory or a reset.
 */
#include "board/mask_comparator.h"

#include <algorithm>
#include <utility>

#include "board/display/plane_mixer.h"
#include "board/display/trace_drawing.h"
#include "registers/frame_managers.h"
#include "registers/mask_memory.h"

namespace board {

namespace {

const Attach<MaskComparator> attach;

constexpr Time longestSeries = second / 60;

}  // namespace

MaskComparator::MaskComparator(Board& board) : mBoard(board) {
    Acquisition& acquisition = board.Get<Acquisition>();
    acquisition.Add(*this);
    // Records that are merely drawn again don't count towards the average.
    acquisition.OnMeasure([this](const RecordPtr&, bool again) { mAveraged += !again; });
    acquisition.OnDraw([this](const RecordPtr& record, bool again) { Note(record, again); });
    board.OnWrite(reg::cx_init_addr_main_cur,
                  [this](Place place, std::uint64_t) { CompareAverage(mBoard.ChannelAt(place)); });
    // A write just marks the mask as old, so loading it byte by byte costs one reading at the next
    // use.
    board.OnWrite(reg::hwm_base, [this](Place, std::uint64_t) { mMaskRead = false; });
    board.OnWrite(reg::fm_strobe, [this](Place at, std::uint64_t command) {
        if (at != Place{} || command != reg::frameForgetsFailure) return;
        // Compare sets the status in each ASIC, so it has to be cleared in each.
        for (int asic = 0; asic < mBoard.Asics(); ++asic) mBoard.SetValue({asic}, reg::hwm_failure_status, 0);
    });
    board.OnWrite(reg::hwm_min_num_averages, [this](Place, std::uint64_t) { mAveraged = 0; });
    // One write to the first ASIC latches the counters of all channels.
    board.OnWrite(reg::hwm_sync_counter_enab, [this](Place at, std::uint64_t on) {
        if (at.asic == 0 && on != 0) Latch();
    });
    // Latch is done before the write returns, so the software never has to wait for it.
    board.OnRead(reg::hwm_sync_counter_status, [](Place) { return std::uint64_t{1}; });
    PlaneMixer& mixer = board.Get<PlaneMixer>();
    mixer.AddLayer(Layer::maskArea, [this](WaveformPlane& plane) { DrawArea(plane); });
    mixer.AddLayer(Layer::maskErrors, [this](WaveformPlane& plane) { DrawErrors(plane); });
}

void MaskComparator::Reset() {
    mMaskRead = false;
    mTraces.clear();
    mFailed = nullptr;
    mShown = mShownFailure = {};
    mAveraged = 0;
}

// --- Comparing

bool MaskComparator::Limits::Forbids(int code) const {
    // The bounds themselves are allowed: a block from 10 to 20 forbids 11 to 19, and one from 0 to
    // 0 forbids nothing.
    return code > upper || code < lower ||
           std::ranges::any_of(blocks, [=](const Block& block) { return code > block.lower && code < block.upper; });
}

const std::array<MaskComparator::Limits, MaskComparator::columns>& MaskComparator::Mask() {
    if (std::exchange(mMaskRead, true)) return mMask;
    // Tells DrawArea that its picture belongs to the old mask.
    mAreaColour = 0;
    const std::span<const std::uint8_t> memory = mBoard.Memory(0, reg::hwm_base);
    // Column 5 has its lower and upper limit at bytes 20 and 21, and its two blocks in the four
    // bytes from maskBlocksAt + 20.
    for (std::size_t i = 0; i < mMask.size(); ++i) {
        const std::span<const std::uint8_t> limits = memory.subspan(4 * i, 2),
                                            blocks = memory.subspan(reg::maskBlocksAt + 4 * i, 4);
        mMask[i] = {limits[0], limits[1], {{{blocks[0], blocks[1]}, {blocks[2], blocks[3]}}}};
    }
    return mMask;
}

bool MaskComparator::IsCompared(int channel) const {
    return (mBoard.Value(mBoard.PlaceOf(channel), reg::cx_hwm_test_enab) & reg::maskCompares) != 0;
}

std::uint64_t MaskComparator::LeastAverages() const {
    return mBoard.Value(reg::hwm_min_num_averages);
}

// Drops what the last series left behind, and is true when at least one channel is to be compared.
bool MaskComparator::Begins() {
    mBegan = mBoard.Now();
    mTraces.clear();
    mFailed = nullptr;
    for (int channel = 0; channel < mBoard.Type().channels; ++channel)
        if (IsCompared(channel)) return true;
    return false;
}

RecordPtr MaskComparator::Chosen() const {
    return mBoard.Value(reg::hw_mask_test_config) != 0 ? mFailed : nullptr;
}

bool MaskComparator::IsOver() const {
    return mBoard.Now() - mBegan >= longestSeries;
}

bool MaskComparator::GoesOn(const RecordPtr& record) {
    const bool isOnlyOne = (mBoard.Value(reg::fm_configC) & reg::frameTakesOne) != 0;
    // Averages are compared in CompareAverage, once the software has computed them, so the series
    // ends with this record.
    if (LeastAverages() >= 2) return false;
    // The settings are read once, at the first record with a signal, and serve for the rest of the
    // series.
    if (mTraces.empty())
        for (int channel = 0; channel < mBoard.Type().channels; ++channel)
            if (IsCompared(channel) && record->analog.channels[channel].signal)
                mTraces.push_back(ReadTrace(*record, channel, mainCurrent));
    bool hasFailed = false;
    // No short circuit here: a failure on one channel mustn't keep the others from being compared
    // and counted.
    for (const Trace& trace : mTraces) hasFailed |= Compare(*record, trace);
    // While the software acts on failures, Chosen gives the first failed record and it stays.
    // Otherwise each later failure replaces it.
    if (hasFailed && !Chosen()) mFailed = record;
    return !isOnlyOne;
}

MaskComparator::Trace MaskComparator::ReadTrace(const FinishedRecord& record, int channel, int plot) const {
    const Place place = mBoard.PlaceOf(channel);
    Trace trace{channel,
                ReadGeometry(mBoard, record, channel, Reducer::points, plot),
                ReadColumns(mBoard, place, plot),
                {},
                {}};
    // As the plotter does it, but a trace beyond the screen is still above or below what stands there.
    const CodeRows rows({static_cast<int>(mBoard.Value(place, reg::cx_vpz_gain_main_cur + plot)),
                         static_cast<int>(mBoard.Signed(place, reg::cx_vpz_offset_main_cur + plot)), lowestCode + 1,
                         highestCode - 1, (mBoard.Value(place, reg::cx_vpz_polarity) >> plot & 1) != 0});
    // Codes outside this range keep 0, which stands for no level.
    for (int code = lowestCode; code <= highestCode; ++code)
        trace.codes[code] = static_cast<std::uint8_t>(rows.At(static_cast<std::uint8_t>(code)));

    const PlotGeometry& points = trace.points;
    // Whole records of plain codes can be reduced straight from samples to columns. Anything else
    // leaves bounds empty, and SpansOf then goes by way of the plot's points.
    const bool isPlain = !points.computed && !points.means && points.buckets.middleSize != 0 &&
                         FormatOf(record.analog.mode).element == Element::code && record.IsWhole(record.analog);
    if (!isPlain || trace.perColumn.Count() != columns || trace.perColumn.first != 0) return trace;
    BucketWalk samples(points.buckets), perColumn(trace.perColumn);
    std::int64_t sample = points.first;
    int left = points.buckets.Count();
    // Adds up the samples of each column's points: two points of 5 samples move the bound by 10.
    // The last entry is the end of the last column, hence one more than there are columns.
    for (int column = 0; column <= columns; ++column) {
        trace.bounds.push_back(sample);
        if (column == columns) break;
        const int count = static_cast<int>(perColumn.Next());
        left -= count;
        // A column without points, or more points asked for than there are, makes the bounds
        // useless; the slower way takes over.
        if (count == 0 || left < 0) return trace.bounds.clear(), trace;
        for (int i = 0; i < count; ++i) sample += std::max(samples.Next(), 1u);
    }
    return trace;
}

MaskComparator::Spans MaskComparator::SpansOf(const FinishedRecord& record, const Trace& trace) {
    Spans spans;
    if (!trace.bounds.empty()) {
        ReduceExtremes(record.analog, trace.channel, trace.bounds, spans);
    } else {
        std::vector<Column> points(static_cast<std::size_t>(trace.points.buckets.Count()));
        Reduce(record, trace.channel, trace.points, points);
        std::array<Column, columns> reduced{};
        const int first = std::clamp(trace.perColumn.first, 0, columns),
                  count = std::min(trace.perColumn.Count(), columns - first);
        ReducePoints(points, trace.perColumn, std::span(reduced).subspan(first, count));
        // A minimum of 0 marks a column without points; its span stays as it began and is skipped
        // below.
        for (int i = 0; i < columns; ++i)
            if (reduced[i].min != 0) spans[i] = {reduced[i].min, reduced[i].max};
    }
    for (CodeRange& span : spans) {
        if (span.min > span.max) continue;
        // An inverted plot turns the order round, so the ends are sorted again after the
        // conversion.
        const auto [min, max] = std::minmax(trace.codes[span.min], trace.codes[span.max]);
        span = {min, max};
    }
    return spans;
}

bool MaskComparator::Compare(const FinishedRecord& record, const Trace& trace) {
    const Spans spans = SpansOf(record, trace);
    const auto& mask = Mask();
    const auto bound = [&](reg::Asic id) { return static_cast<int>(mBoard.Value(id)); };
    // Bits 0 and 1 are top and bottom, 2 to 4 the first block, 5 to 7 the second. The right part
    // of the second block is 4 << 5, bit 7.
    unsigned failed = 0;  // parts of the mask, a bit each: top, bottom, and left, middle and right of each block
    for (int i = 0; i < columns; ++i) {
        const CodeRange span = spans[i];
        const Limits& limits = mask[i];
        const auto enters = [&](const Limits::Block& block) {
            // Bounds that are equal or next to each other, such as 10 and 11, leave no code
            // between them, so there is no block.
            return block.upper - block.lower > 1 && span.max > block.lower && span.min < block.upper;
        };
        if (span.min > span.max) continue;
        failed |= (span.max > limits.upper ? 1u : 0) | (span.min < limits.lower ? 2u : 0);
        for (int block = 0; block < 2; ++block) {
            if (!enters(limits.blocks[block])) continue;
            const int part = i < bound(reg::hwm_ko3_left_bucket + 2 * block)    ? 0
                             : i > bound(reg::hwm_ko3_right_bucket + 2 * block) ? 2
                                                                                : 1;
            failed |= 4u << (3 * block + part);
        }
    }
    // Each compared waveform counts, failed or not. A part of the mask counts at most once per
    // waveform, however many columns touch it.
    Count(trace.channel, reg::cx_hwm_count);
    if (failed == 0) return false;
    Count(trace.channel, reg::cx_hwm_failure_count);
    for (int part = 0; part < 8; ++part)
        if ((failed >> part & 1) != 0) Count(trace.channel, reg::cx_hwm_region1_count + part);
    // Adds the channel's bit to what is there: channel 2 adds 4. Bits of earlier failures stay
    // until the software clears them.
    for (int asic = 0; asic < mBoard.Asics(); ++asic)
        mBoard.SetValue({asic}, reg::hwm_failure_status,
                        mBoard.Value({asic}, reg::hwm_failure_status) | 1u << trace.channel);
    // Comes after the counters and the status, so a listener finds them up to date. Two failed
    // channels of one record call it twice.
    for (const auto& listener : mFailureListeners) listener(record.analog.trigger);
    return true;
}

// The software computes them, and tells the plotter where they are.
void MaskComparator::CompareAverage(int channel) {
    // Nothing is done for a place without a channel, or while single records are compared.
    const RecordPtr record = channel < 0 || LeastAverages() < 2 ? nullptr : mBoard.Get<Acquisition>().Last();
    if (!record) return;
    // Decides about comparing alone; the picture below is renewed even when too few records were
    // averaged.
    const bool isDue = IsCompared(channel) && mAveraged >= LeastAverages();
    const Trace trace = ReadTrace(*record, channel, mainCurrent);
    if (!trace.points.computed) return;
    for (Trace& shown : mShown.traces)
        if (shown.channel == channel) shown = trace;
    // The old spans belong to the old trace; DrawErrors makes new ones when it next needs them.
    mShown.spans.reset();
    if (isDue) Compare(*record, trace);
}

// Counters wrap at 32 bits: after 0xFFFFFFFF comes 0.
void MaskComparator::Count(int channel, reg::Asic counter) {
    const Place place = mBoard.PlaceOf(channel);
    mBoard.SetValue(place, counter, static_cast<std::uint32_t>(mBoard.Value(place, counter) + 1));
}

void MaskComparator::Latch() {
    // Brings the acquisition up to date first, so that the copies hold the waveforms compared
    // until now.
    mBoard.Get<Acquisition>().Update();
    for (int channel = 0; channel < mBoard.Type().channels; ++channel) {
        const Place place = mBoard.PlaceOf(channel);
        mBoard.SetValue(place, reg::cx_sync_hwm_count, mBoard.Value(place, reg::cx_hwm_count));
        mBoard.SetValue(place, reg::cx_sync_hwm_failure_count, mBoard.Value(place, reg::cx_hwm_failure_count));
    }
}

// --- The picture

// A failure that came before the series' last record shows with it, until the next one.
void MaskComparator::Note(const RecordPtr& record, bool again) {
    const std::uint64_t shown = mBoard.Value(reg::hwmask_plane_enable);
    if (shown == 0) return void(mShown = mShownFailure = {});
    // True when the record noted just before is the series' failed one; a record drawn again never
    // keeps it.
    const bool belongs = !again && mFailed && mShown.record == mFailed;
    // Must happen before mShown is overwritten, since its traces and spans move along.
    mShownFailure = belongs ? std::move(mShown) : Shown{};
    mShown = {record, {}, {}};
    for (int channel = 0; channel < mBoard.Type().channels; ++channel)
        if ((shown >> channel & 1) != 0 && record->analog.channels[channel].signal)
            mShown.traces.push_back(ReadTrace(*record, channel, again ? mainLast : mainCurrent));
}

void MaskComparator::DrawArea(WaveformPlane& plane) {
    if ((mBoard.Value(reg::mask_config) & reg::maskShown) == 0) return;
    const auto colour = static_cast<std::uint16_t>(mBoard.Value(reg::color_mask_test));
    // Has to come before the colour is checked: reading a changed mask sets mAreaColour to 0,
    // which brings about the new drawing.
    const auto& mask = Mask();
    if (std::exchange(mAreaColour, colour) != colour) {
        mArea.Clear();
        for (int y = WaveformPlane::top; y <= WaveformPlane::bottom; ++y)
            for (int column = 0; column < columns; ++column)
                if (mask[column].Forbids(CodeOfRow(y))) mArea.At(WaveformPlane::left + column, y) = colour;
    }
    plane.Cover(mArea);
}

void MaskComparator::DrawErrors(WaveformPlane& plane) {
    if ((mBoard.Value(reg::mask_config) & reg::maskShown) == 0) return;
    // The failed record is drawn first, then the newest one.
    for (Shown* shown : {&mShownFailure, &mShown}) {
        if (!shown->record) continue;
        // Made at the first drawing and kept for later ones, as reducing a record is the costly
        // part.
        if (!shown->spans) {
            shown->spans.emplace();
            for (const Trace& trace : shown->traces) shown->spans->push_back(SpansOf(*shown->record, trace));
        }
        for (const Spans& spans : *shown->spans) DrawErrors(spans, plane);
    }
}

// Goes through each column's codes from lowest to highest; an empty column has its minimum above
// its maximum and draws nothing. A code covers two rows of the screen.
void MaskComparator::DrawErrors(const Spans& spans, WaveformPlane& plane) {
    const auto colour = static_cast<std::uint16_t>(mBoard.Value(reg::color_hwmask_err_fb));
    for (int column = 0; column < columns; ++column)
        for (int code = spans[column].min; code <= spans[column].max; ++code)
            if (Mask()[column].Forbids(code))
                for (const int y : {RowOfCode(code), RowOfCode(code) + 1})
                    plane.Set(WaveformPlane::left + column, y, colour);
}

}  // namespace board
