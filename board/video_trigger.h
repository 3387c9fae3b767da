#pragma once

// Finds lines and fields in the sync pulses of a video signal.

#include <array>

#include "board/board.h"
#include "board/comparators.h"
#include "registers/video_path.h"

namespace board {

struct VideoSetup {
    bool on = false;
    int channel = 0;
    bool positive = false;   // the sync pulses are above the picture
    bool byPattern = false;  // pattern 3, false during a pulse, instead of the sync separator
    Time shortestLine = 0, longestLine = 0, vertical = 0;
    reg::eVideoEvent event{};
    reg::eVideoPulses pulses{};  // that trigger then
    std::array<std::uint64_t, 2> counts{};
};

VideoSetup ReadVideoSetup(const Board& board);

// The sync separator: on one side of it are the pulses, on the other the picture.
Comparator SyncPulses(const SignalPtr& signal, bool positive);

class VideoTrigger {
public:
    explicit VideoTrigger(const VideoSetup& setup, bool second = false) : mSetup(setup), mSecond(second) {}

    // A sync pulse begins or ends. True when it triggers.
    bool Step(bool begins, Time at);

private:
    bool Begin(Time at);
    bool End(Time at);

    VideoSetup mSetup;
    bool mSecond;  // it is the second field's turn
    Time mPulse = never, mLine = never;
    bool mVertical = true;  // until a shorter pulse came: a vertical sync must be seen from its start
    bool mCounts = false;
    std::uint64_t mCount = 0;
};

}  // namespace board
