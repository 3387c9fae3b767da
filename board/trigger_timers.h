#pragma once

// The two timers of the trigger network: which input starts them and what time since then lets a trigger pass.

#include <optional>

#include "board/errors.h"
#include "registers/trigger_network.h"

namespace board {

struct TriggerTimers {
    reg::eTimerInput input = reg::eTimerInput::never;
    std::optional<Time> first, second;
    bool outside = false;  // below the second time instead of above the first; with both, outside of the two

    bool Pass(Time since) const;
    std::optional<Time> End() const { return first ? first : second; }  // when time itself triggers
    Time Longest() const;
};

TriggerTimers ReadTriggerTimers(const Board& board, const Errors& errors);

// The oscillator behind the short times, in Hz
double TimerOscillator(const Errors& errors);

// Digital inputs reach the network so much later than channels.
Time DigitalLag(const Model& model);

// The delay lines of a pattern detector.
Time ReadPatternDelay(const Board& board, const Errors& errors, int detector);

// Setup and hold: how much later the clock's edge triggers, and how long after it the data edges are judged.
struct ClockDelay {
    Time told, judged;
};
ClockDelay ReadClockDelay(const Board& board, const Errors& errors, bool analogClockForDigitalData);

}  // namespace board
