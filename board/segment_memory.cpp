/*
 * Keeps the records of a segmented acquisition by number and answers the registers that tell their
 * count and time tags. Begins() arms, Locate() gives the coming record its place in memory, and
 * GoesOn() stores it and tells whether another is wanted. Until the first new record arrives, the
 * old segments stay readable. Shown() picks a segment by the row registers, InHalf() by the
 * progress of the tag readout.
 */
#include "board/segment_memory.h"

#include <algorithm>

#include "board/acquisition.h"
#include "registers/memory_access.h"

namespace board {

namespace {

constexpr std::uint64_t none = 0xFFFF;
constexpr Time fineStep = 8;  // 2.5 ps

Time CoarsePeriod(const Board& board) {
    // Multiplied first, so that 6.4 ns stays in whole units of Time.
    return board.Type().samplesPerNs == 5 ? 64 * nanosecond / 10 : 8 * nanosecond;
}

}  // namespace

SegmentMemory::SegmentMemory(Board& board) : mBoard(board) {
    board.OnRead(reg::segment_number, [this](Place) -> std::uint64_t {
        // Takes in what has finished by now, before the number is formed.
        mBoard.Get<Acquisition>().Update();
        if (mBegun || mSegments.empty()) return none;
        // The last one written. With four segments, mNext is 0 again after the fourth, and the
        // answer is 3.
        return (mNext == 0 ? mSegments.size() : mNext) - 1;
    });

    // The first two segments stand in the halves; each half moves on by two when the software has read it.
    board.OnWrite(reg::set_sync_acq_ready_to_run, [this](Place at, std::uint64_t halves) {
        // The same write to another ASIC must not move a half twice.
        if (at.asic != 0) return;
        if (halves == 15) mHalves = {0, 1};
        if (halves == 5) mHalves[0] += 2;
        if (halves == 10) mHalves[1] += 2;
        mReading = true;
    });
    board.OnWrite(reg::clr_sync_acq_ready_to_run, [this](Place, std::uint64_t) { mReading = false; });
    board.OnRead(reg::sync_acq_run_status, [this](Place) -> std::uint64_t {
        constexpr std::uint64_t first = 0x50, second = 0xA0;
        return (InHalf(0) ? first : 0) | (InHalf(1) ? second : 0);
    });
    board.OnRead(reg::sync_acq_end_status, [](Place) { return std::uint64_t{0}; });
    for (int half = 0; half < 2; ++half) {
        for (const reg::Asic fine : {reg::xs_ti_result_p0, reg::xl_ti_result_p0})
            board.OnRead(fine + half, [this, id = fine + half, half](Place at) {
                // Without a segment in this half, the register gives its stored value.
                const RecordPtr record = InHalf(half);
                return record ? Fine(record->analog.trigger) : mBoard.Value(at, id);
            });
        board.OnRead(reg::timeTag_data_pph0 + half,
                     [this, half](Place) { return InHalf(half) ? Coarse(mHalves[half]) : 0; });
    }
}

bool SegmentMemory::IsCircular() const {
    return mBoard.Value(reg::seg_mem_ctl) == reg::segmentsFillInCircles;
}

bool SegmentMemory::Begins() {
    mBegun = IsCircular() || mBoard.Value(reg::seg_mem_ctl) == reg::segmentsFill;
    return mBegun;
}

bool SegmentMemory::GoesOn(const RecordPtr& record) {
    if (mBegun) {
        Forget();
        // Zero segments count as one, since mNext is taken modulo the size.
        mSegments.resize(std::max<std::size_t>(1, mBoard.Value(reg::num_segments)));
        mBegun = false;
    }
    mSegments[mNext] = record;
    mNext = (mNext + 1) % mSegments.size();
    // Three segments give true, true, false; in a circle it goes on and overwrites from number 0.
    return mNext != 0 || IsCircular();
}

void SegmentMemory::Forget() {
    mSegments.clear();
    mShown = nullptr;
    mNext = 0;
    mReading = false;
}

// Odd segments are written through the second port. The first two have their rows in the registers, the others follow.
void SegmentMemory::Locate(FinishedRecord& record) const {
    // While armed, mNext still belongs to the old series.
    const std::size_t number = mBegun ? 0 : mNext;
    const auto place = [&](auto& rings, reg::Asic increment, std::uint32_t rowBytes) {
        for (int asic = 0; asic < mBoard.Asics(); ++asic) {
            // Segment 5 takes the second port's ring, moved on by two increments. Both entries
            // then get that ring, so a second call for the same record would start from a wrong
            // base.
            Ring ring = rings[asic][number % 2];
            ring.start += static_cast<std::uint32_t>(number / 2 * mBoard.Value({asic}, increment)) * rowBytes;
            rings[asic] = {ring, ring};
        }
    };
    place(record.analogRings, reg::xs_seg_row_incr, analogRowBytes);
    place(record.logicRings, reg::xl_seg_row_incr, logicRowBytes);
}

bool SegmentMemory::IsShown(const FinishedRecord& record) const {
    const bool analog = std::ranges::any_of(record.analog.channels, [](const auto& c) { return c.signal != nullptr; });
    const reg::Asic row = analog ? reg::xs_last_write_row_min_p0 : reg::xl_last_write_row_min_p0;
    const std::uint64_t start =
        analog ? record.analogRings[0][0].start / analogRowBytes : record.logicRings[0][0].start / logicRowBytes;
    return mBoard.Value(row) == start && mBoard.Value(row + 2) == start;
}

RecordPtr SegmentMemory::Shown() {
    if (mSegments.empty()) return nullptr;
    // The present choice stays as long as its rows fit, even if another segment has the same ones.
    if (mShown && IsShown(*mShown)) return mShown;
    const auto chosen = std::ranges::find_if(mSegments, [&](const auto& one) { return one && IsShown(*one); });
    const RecordPtr before = std::move(mShown);
    mShown = chosen != mSegments.end() ? *chosen : mSegments[(mNext == 0 ? mSegments.size() : mNext) - 1];
    // Only the shown record keeps its reduced data.
    if (before && before != mShown) before->reduced.clear();
    return mShown;
}

RecordPtr SegmentMemory::InHalf(int half) const {
    return mReading && mHalves[half] < mSegments.size() ? mSegments[mHalves[half]] : nullptr;
}

// From the trigger to the next edge of the coarse clock.
std::uint64_t SegmentMemory::Fine(Time trigger) const {
    const Time period = CoarsePeriod(mBoard);
    // A trigger 1 ns after an edge of the 8 ns clock gives 7 ns, or 2800 steps. The second modulo
    // makes it 0 on the edge itself, not a whole period.
    return static_cast<std::uint64_t>((period - trigger % period) % period / fineStep);
}

// Edges of that clock since the trigger before, in 32 bits.
std::uint64_t SegmentMemory::Coarse(std::size_t segment) const {
    const Time period = CoarsePeriod(mBoard);
    // Rounds up to the edge that Fine() measures to. With 8 ns, triggers at 3 and 50 ns have edges
    // 1 and 7, so the tag is 6; 48 ns plus the fine 5 less 6 gives back 47 ns.
    const auto edge = [&](const FinishedRecord& record) { return (record.analog.trigger + period - 1) / period; };
    // Before segment 0 comes the last one; while that is unwritten, the tag is 0.
    const RecordPtr& before = mSegments[(segment == 0 ? mSegments.size() : segment) - 1];
    return before ? static_cast<std::uint32_t>(edge(*mSegments[segment]) - edge(*before)) : 0;
}

}  // namespace board
