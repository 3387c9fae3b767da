#pragma once

// The two timers of the trigger network: which input starts them and what time since then lets a trigger pass.

#include <optional>

#include "board/board.h"

namespace board {

enum class TimerInput {
    pattern1 = 0,
    pattern2 = 1,
    sequenceFind = 2,
    edge1 = 3,
    gatedEdge1 = 5,
    always = 6,
    stopped = 7,
    runt = 8,
    patterns = 15,  // both patterns at once: digital and analog ones together
};

struct TriggerTimers {
    TimerInput input = TimerInput::stopped;
    std::optional<Time> first, second;
    bool outside = false;  // below the second time instead of above the first; with both, outside of the two

    bool Pass(Time since) const;
    Time Longest() const;
};

TriggerTimers ReadTriggerTimers(const Board& board);

// Digital inputs reach the network so much later than channels.
Time DigitalLag(const Model& model);

// Setup and hold: how long after the clock's edge the data edges are judged.
Time ReadClockDelay(const Board& board, bool analogClockForDigitalData);

}  // namespace board
