/*
 * Runs the segmented memory through one acquisition and works out when each segment was triggered.
 * BeginAcquisition() programs the ASICs, CountSegments() notes at each look which segments are
 * complete, and EndAcquisition() stops the filling, orders the segments, reads their tags and
 * turns these into times. Show() then writes one stored segment's values back to the ASICs. The
 * order and the times are guarded by mLock, since other threads ask for them, while the two counts
 * are atomic.
 */
#include "hardware/acquisition/segment_times.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/chips/asic_access.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/chips/fpga.h"
#include "hardware/records/acquisition_rows.h"
#include "registers/memory_access.h"
#include "runtime/build_variant.h"
#include "runtime/clocks.h"
#include "runtime/error_log.h"
#include "runtime/platform_profile.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

// Seconds for one step of the interpolators' fine results.
constexpr double kFineStep = 2.5e-12;
constexpr double kTagRange = 0x1p32;

// Seconds for one tick of the coarse tag: 32 samples at 5 GSa/s or at 4 GSa/s. The 32-bit tag thus
// comes round after about 27.5 s or 34.4 s.
double CoarsePeriod() {
    return PlatformProfile().sampleRate > 4.5e9 ? 6.4e-9 : 8e-9;
}

// Reads ask the master alone, whereas Write() reaches all ASICs, so that they share the same
// settings.
std::uint32_t Read(reg::Asic id) {
    return Hoskar().ReadRef(masterAsic, id);
}
void Write(reg::Asic id, std::uint32_t value) {
    Hoskar().WriteRef(allAsics, id, value);
}

// How much the times between the segments differ
void AddSpread(cStatusLines& lines, const std::vector<double>& times) {
    std::vector<double> intervals(times.size());
    std::adjacent_difference(times.begin(), times.end(), intervals.begin());
    // adjacent_difference() copies the first time as it is, and that is no interval.
    intervals.erase(intervals.begin());
    const auto count = static_cast<double>(intervals.size());
    const double mean = std::accumulate(intervals.begin(), intervals.end(), 0.0) / count;
    double squares = 0;
    for (const double interval : intervals) squares += (interval - mean) * (interval - mean);
    const double longest = *std::ranges::max_element(intervals) * 1e6;
    lines.Add("max  = %10.6fus", longest);
    lines.Add("min  = %10.6fus", *std::ranges::min_element(intervals) * 1e6);
    lines.Add("mean = %10.6fus", mean * 1e6);
    // Dividing by one less than the count needs two intervals, that is three times; StatusText()
    // sees to that before it calls.
    lines.Add("sd   = %10.6fns", std::sqrt(squares / (count - 1)) * 1e9);
    lines.Add("maxDeltaTimeTag  = %10.6fus", longest);
}

}  // namespace

tSegTimeTags& SegTimeTags() {
    static tSegTimeTags tags;
    return tags;
}

// The first two segments have their rows from the memory control; each further one follows two segments later.
void tSegTimeTags::SetupSegmentMemory() const {
    constexpr std::uint32_t everything = 31;
    Write(reg::num_segments, static_cast<std::uint32_t>(mSegmentCount));
    Write(reg::xs_seg_row_incr, static_cast<std::uint32_t>(2 * ScopeMemory().SegmentRows(AcqFactors())));
    Write(reg::xl_seg_row_incr, static_cast<std::uint32_t>(2 * LogicMemory().SegmentRows(AcqFactors())));
    Write(reg::seg_mem_ddr2_start_addr, 0);
    Write(reg::seg_mem_data_sel, everything);
}

// A program that digitizes waits for the end, so that must come.
void tSegTimeTags::BeginAcquisition() {
    const eRunMode mode = AcqSetup().RunMode();
    mIsCircular = AcqSetup().IsCircular() && (mode == eRunMode::running || mode == eRunMode::single);
    // The cap is the size of mSegments; each index taken modulo mSegmentCount relies on it.
    mSegmentCount = std::min(AcqSetup().SegmentCount(), kMostSegments);
    SetupSegmentMemory();
    Write(reg::clr_sync_acq_ready_to_run, 15);
    Write(reg::seg_mem_ctl, mIsCircular ? reg::segmentsFillInCircles : reg::segmentsFill);
    // The result is dropped on purpose: CountSegments() adds up what each call gives, and triggers
    // from before this run must not enter the sum.
    AcqDriver().TakeTriggerCount(eAcqCounter::segments);
    mAcquired = 0;
    ExpectAcquisition();
    // Takes a new starting point without moving mClock, so the pause since the last run is left
    // out. Without it, the first BoardClock() of this run would add that pause, less any whole
    // turns of the counter.
    mCounter = Fpga().ReadReg(reg::fpga::timer);
    mStarted = mClock;
}

// In microseconds. The counter itself comes round after 71 minutes, so it is carried on at each look.
std::int64_t tSegTimeTags::BoardClock() {
    const std::uint32_t counter = Fpga().ReadReg(reg::fpga::timer);
    // The unsigned subtraction survives one turn of the counter: 5 after 0xFFFFFFFB gives 10. Two
    // looks must therefore lie less than a full turn apart.
    mClock += counter - mCounter;
    mCounter = counter;
    return mClock;
}

// Returns all segments since the start, also those overwritten, while mFilled stops at the room
// there is: 8 triggers with room for 5 return 8 and leave mFilled at 5.
int tSegTimeTags::CountSegments() {
    const int before = mAcquired;
    mAcquired += static_cast<int>(AcqDriver().TakeTriggerCount(eAcqCounter::segments));
    MarkSegments(before, mAcquired);
    mFilled = std::min(mAcquired, mSegmentCount);
    return mAcquired;
}

// All that have come since the last look are complete now.
void tSegTimeTags::MarkSegments(int first, int end) {
    // Read even if nothing new has come, because this call is what carries the counter on.
    const std::int64_t completed = BoardClock();
    if (first == end) return;
    if (first == 0) mFirstCame = completed;
    const std::int64_t clock = ReadClockTicks();
    // If more came at once than the memory holds, the overwritten ones are skipped. With room for
    // 5, first 0 and end 12, i runs from 7 to 11 and fills the numbers 2, 3, 4, 0, 1.
    for (int i = std::max(first, end - mSegmentCount); i < end; ++i) {
        tSegment& segment = mSegments[static_cast<std::size_t>(i % mSegmentCount)];
        segment.completed = completed;
        segment.clock = clock;
    }
}

// Stops the filling and nothing else: order, times and Count() stay as they were.
void tSegTimeTags::GiveUp() {
    Write(reg::seg_mem_ctl, reg::segmentsOff);
}

void tSegTimeTags::EndAcquisition() {
    // The filling has to end before the tags are read, or segments could still change under
    // ReadTags().
    Write(reg::seg_mem_ctl, reg::segmentsOff);
    const std::scoped_lock hold(mLock);
    mStopped = BoardClock();
    // Needs at least one acquired segment; with none, the last number would be -1.
    BuildOrder((mAcquired - 1) % mSegmentCount, mAcquired);
    const int read = ReadTags();
    // After a timeout, the segments from number read on have no tags of this run and drop out of
    // the order. If 3 were read, the order 4, 0, 1, 2 becomes 0, 1, 2.
    std::erase_if(mOrder, [read](int segment) { return segment >= read; });
    ComputeTimes();
    if (!BuildVariant().ordersSegmentsByTime) SortByNumber();
    mShown = static_cast<int>(mOrder.size());
}

// In circles, the segment after the last finished one was being written again when the filling ended.
void tSegTimeTags::BuildOrder(int last, int count) {
    const bool cameRound = mIsCircular && count >= mSegmentCount;
    mOrder.resize(static_cast<std::size_t>(cameRound ? mSegmentCount - 1 : count));
    // With room for 5 and 8 acquired in circles, last is 2: the four places get 4, 5, 6, 7, which
    // the modulo turns into 4, 0, 1, 2. Number 3 is left out. If the memory has not come round,
    // the order is simply 0, 1, 2 and so on.
    std::iota(mOrder.begin(), mOrder.end(), cameRound ? last + 2 : 0);
    for (int& segment : mOrder) segment %= mSegmentCount;
}

// Two halves of the registers take turns: while one is read, the ASIC fetches the tags of the next segment but one for
// the other. Gives the number of segments read.
int tSegTimeTags::ReadTags() {
    constexpr std::array<std::uint32_t, 2> ready{0x50, 0xA0}, done{5, 10};
    const int count = std::min(mAcquired, mSegmentCount);
    // Asks for both halves at once, which brings segments 0 and 1; the two values in done add up
    // to this 15.
    Write(reg::set_sync_acq_ready_to_run, 15);
    int read = 0;
    for (; read < count; ++read) {
        const std::size_t half = read % 2;
        // A half that does not get ready within 100 ms ends the reading. The segments read so far
        // are kept and the return value tells how many.
        if (!Hoskar().WaitRef(masterAsic, reg::sync_acq_run_status, ready[half], ready[half], 100ms)) {
            ReportHardwareError(eHardwareFault::memoryReadTimeout);
            break;
        }
        // The register of the second half directly follows that of the first, so adding half picks
        // the right one.
        const auto value = [half](reg::Asic first) { return Read(first + static_cast<int>(half)); };
        tSegment& segment = mSegments[static_cast<std::size_t>(read)];
        segment.scopeFine = value(reg::xs_ti_result_p0) & 0x7FFF;
        segment.scopeCross = value(reg::xs_ti_cross_p0) & 0x7FF;
        segment.scopeReadAddress = value(reg::xs_read_address_p0) & 0x3FFFFF;
        segment.logicFine = value(reg::xl_ti_result_p0) & 0x7FFF;
        segment.logicCross = value(reg::xl_ti_cross_p0) & 0x7FF;
        segment.logicReadAddress = value(reg::xl_read_address_p0) & 0x3FFFFF;
        segment.coarseTag = value(reg::timeTag_data_pph0);
        // Frees this half for the segment two further on, so the last two ask for nothing. With 5
        // segments, the requests after 0, 1 and 2 bring 2, 3 and 4.
        if (read < count - 2) Write(reg::set_sync_acq_ready_to_run, done[half]);
    }
    Write(reg::clr_sync_acq_ready_to_run, 15);
    return read;
}

void tSegTimeTags::ComputeTimes() {
    const double period = CoarsePeriod();
    mTimes.assign(mOrder.size(), 0);
    mFirstClock = mOrder.empty() ? 0 : mSegments[static_cast<std::size_t>(mOrder[0])].clock;
    // A tag counts from the trigger before, so times are summed along the order and the first
    // place stays at 0.
    for (std::size_t place = 1; place < mOrder.size(); ++place) {
        const tSegment &before = mSegments[static_cast<std::size_t>(mOrder[place - 1])],
                       &segment = mSegments[static_cast<std::size_t>(mOrder[place])];
        const double passed = static_cast<double>(segment.completed - before.completed) * 1e-6;
        // The software's clock is coarse but tells how often the tag came round. With 6.4 ns
        // ticks, 60 s are 9,375,000,000 ticks; less a tag of 785,065,408 that makes exactly 2
        // rounds. Rounding forgives errors below half a round. Segments seen in the same look have
        // passed 0, where a tag of 3e9 would round to -1, hence the lower limit.
        const double rounds = std::max(0.0, std::round((passed / period - segment.coarseTag) / kTagRange));
        // A larger fine result of the earlier segment lengthens the interval: 400 before and 100
        // now add 300 steps, or 750 ps.
        const double fine = (static_cast<double>(before.scopeFine) - segment.scopeFine) * kFineStep;
        mTimes[place] = mTimes[place - 1] + (rounds * kTagRange + segment.coarseTag) * period + fine;
    }
}

// The first one in the memory is at 0 then, and those before it in time have negative times.
void tSegTimeTags::SortByNumber() {
    const auto first = std::ranges::min_element(mOrder);
    if (first == mOrder.end()) return;
    const auto before = first - mOrder.begin();
    // Start and clock are taken before the rotation, after which first points at another number.
    // The order 4, 0, 1, 2 with times 0, 1, 2, 3 ms becomes 0, 1, 2, 4 with 0, 1, 2, -1 ms.
    const double start = mTimes[static_cast<std::size_t>(before)];
    mFirstClock = mSegments[static_cast<std::size_t>(*first)].clock;
    std::rotate(mOrder.begin(), first, mOrder.end());
    std::rotate(mTimes.begin(), mTimes.begin() + before, mTimes.end());
    for (double& time : mTimes) time -= start;
}

double tSegTimeTags::SegmentTime(int place) const {
    const std::scoped_lock hold(mLock);
    // A place outside the results gives 0, as does every place once Forget() has cleared them.
    return place >= 0 && place < static_cast<int>(mTimes.size()) ? mTimes[static_cast<std::size_t>(place)] : 0;
}

std::tm tSegTimeTags::FirstSegmentClock() const {
    const std::scoped_lock hold(mLock);
    return ToLocalDateTime(mFirstClock);
}

// The interpolators' results and the addresses go back to where they came from, so that all that follows finds the
// segment as if it had been acquired last.
void tSegTimeTags::Show(int place) {
    constexpr std::uint32_t seed = 0x2545F491;  // dithering is the same each time
    // The number is copied under the lock and the ASIC writes follow without it, so threads that
    // ask for times need not wait for the hardware.
    int number;
    {
        const std::scoped_lock hold(mLock);
        if (mOrder.empty()) return;
        number = mOrder[static_cast<std::size_t>(std::clamp(place, 0, static_cast<int>(mOrder.size()) - 1))];
    }
    ScopeMemory().ProgramLastRows(number);
    LogicMemory().ProgramLastRows(number);
    const tSegment& segment = mSegments[static_cast<std::size_t>(number)];
    // Even numbers go to the first half of the registers and odd ones to the second, just as
    // ReadTags() took them.
    const int half = number % 2;
    for (const auto& [id, value] : {std::pair{reg::xs_ti_result_p0, segment.scopeFine},
                                    {reg::xs_ti_cross_p0, segment.scopeCross},
                                    {reg::xs_read_address_p0, segment.scopeReadAddress},
                                    {reg::xl_ti_result_p0, segment.logicFine},
                                    {reg::xl_ti_cross_p0, segment.logicCross},
                                    {reg::xl_read_address_p0, segment.logicReadAddress},
                                    {reg::acq_prbs_seed_p0, seed}})
        Write(id + half, value);
}

void tSegTimeTags::Forget() {
    const std::scoped_lock hold(mLock);
    mOrder.clear();
    mTimes.clear();
    mShown = 0;
}

std::string tSegTimeTags::StatusText() const {
    constexpr std::size_t mostTags = 11;
    const std::scoped_lock hold(mLock);
    cStatusLines lines;
    lines.Add("Segments = %zu", mOrder.size());
    if (mOrder.empty()) return lines.Text();
    const int last = mOrder.back();
    lines.Add("Last Segment = %d", last);
    // How many numbers lie behind the last segment: with room for 5 and last at 2, there are 2.
    lines.Add("Wrap Segment %d", mSegmentCount - last - 1);
    for (std::size_t place = 0; place < std::min(mOrder.size(), mostTags); ++place) {
        const tSegment& tag = mSegments[static_cast<std::size_t>(mOrder[place])];
        lines.Add("%-3d %06x %02x %04x %-8u %10.6fus", mOrder[place], tag.scopeReadAddress, tag.scopeCross,
                  tag.scopeFine, tag.coarseTag, place == 0 ? 0 : (mTimes[place] - mTimes[place - 1]) * 1e6);
    }
    if (mOrder.size() > mostTags) lines.Add("... and others");
    if (mTimes.size() >= 3) AddSpread(lines, mTimes);

    // When the software saw them come, beside what their tags say.
    const auto seconds = [](std::int64_t microseconds) { return static_cast<double>(microseconds) * 1e-6; };
    const auto completed = [&](int segment) { return mSegments[static_cast<std::size_t>(segment)].completed; };
    // The first place is at time 0, so the last time is also the whole span, comparable with what
    // the software saw. A deltaTags near 27.5 s or 34.4 s would point to a miscounted round.
    const double firstSeen = seconds(completed(mOrder[0])), lastSeen = seconds(completed(last)),
                 seen = lastSeen - firstSeen, tagged = mTimes.back();
    const std::pair<const char*, double> times[] = {{"Test Start", seconds(mStarted)},
                                                    {"First Seg", seconds(mFirstCame)},
                                                    {"Earliest Seg", firstSeen},  // that is still there
                                                    {"Last Seg", lastSeen},
                                                    {"Test Stop", seconds(mStopped)},
                                                    {"upFirstTag", firstSeen},
                                                    {"upLastTag", lastSeen},
                                                    {"upTags", seen},
                                                    {"countTags", tagged},
                                                    {"deltaTags", seen - tagged}};
    for (const auto& [name, time] : times) lines.Add("%s  = %13.9fs", name, time);
    return lines.Text();
}

}  // namespace orvista
