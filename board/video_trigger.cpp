#include "board/video_trigger.h"

namespace board {

using enum reg::eVideoEvent;
using reg::eVideoPulses;

VideoSetup ReadVideoSetup(const Board& board) {
    constexpr Time tick = 5 * nanosecond;
    const auto time = [&](reg::Asic id) { return static_cast<Time>(board.Value(id)) * tick; };
    const std::uint32_t path = board.Value(reg::fpga::misc_control);
    const std::uint64_t events = board.Value(reg::videoTrigMisc1);
    VideoSetup setup;
    setup.on = (board.Value(reg::videoTrigMisc2) & reg::videoParked) == 0 && (path & reg::fpga::videoOn) != 0;
    setup.channel = reg::fpga::ChannelOfVideo(path);
    setup.positive = (path & reg::fpga::videoPositive) != 0;
    setup.byPattern = reg::videoInput.Of(events) == reg::eVideoInput::pattern3;
    setup.shortestLine = time(reg::hsyncDetMin);
    setup.longestLine = time(reg::hsyncDetMax);
    setup.vertical = time(reg::vertDet);
    setup.event = reg::videoEvent.Of(events);
    setup.pulses = reg::videoPulses.Of(events);
    setup.counts = {board.Value(reg::videoTrigFld1Cnt), board.Value(reg::videoTrigFld2Cnt)};
    return setup;
}

// Halfway between the pulses' tips and the black level, whatever the signal's size.
Comparator SyncPulses(const SignalPtr& signal, bool positive) {
    constexpr double part = 0.15, hysteresis = 0.01;
    if (!signal) return {};
    const Range range = signal->Extremes(0, second);
    const double size = range.max - range.min;
    const double slice = positive ? range.max - part * size : range.min + part * size;
    return {signal, slice + hysteresis * size, slice - hysteresis * size};
}

bool VideoTrigger::Step(bool begins, Time at) {
    return begins ? Begin(at) : End(at);
}

// In the vertical interval there are pulses at half lines, too. They come too early for a line.
bool VideoTrigger::Begin(Time at) {
    mPulse = at;
    const Time since = mLine == never ? never : at - mLine;
    const bool isLine = since >= mSetup.shortestLine && since <= mSetup.longestLine;
    if (since >= mSetup.shortestLine) mLine = at;
    if (mSetup.pulses == eVideoPulses::lineSync && !isLine) return false;
    if (mSetup.event == all) return mSetup.pulses == eVideoPulses::lineSync;
    if (mSetup.event < line1 || !mCounts) return false;
    const bool second = mSetup.event == line2 || (mSetup.event == lineInTurn && mSecond);
    return mCount++ == mSetup.counts[second];
}

// The vertical sync begins with a line in the first field, and in the middle of one in the second.
bool VideoTrigger::End(Time at) {
    if (mPulse == never) return false;  // nobody saw it begin
    const bool isVertical = at - mPulse >= mSetup.vertical;
    const bool starts = isVertical && !mVertical;
    mVertical = isVertical;
    if (!starts) return false;
    const bool first = mPulse == mLine;
    if (first) mCounts = true, mCount = 0;
    switch (mSetup.event) {
        case field1:
            return first;
        case field2:
            return !first;
        case anyField:
            return true;
        default:
            return mSetup.event == all && mSetup.pulses == eVideoPulses::vertical;
    }
}

}  // namespace board
