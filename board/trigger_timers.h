#pragma once

// The two timers of the trigger network: which input starts them and what time since then lets a trigger pass.

#include <optional>

#include "board/board.h"
#include "registers/trigger_network.h"

namespace board {

struct TriggerTimers {
    reg::eTimerInput input = reg::eTimerInput::never;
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
