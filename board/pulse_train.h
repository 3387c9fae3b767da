#pragma once

// Pulses that the board gives while it works, at instants that nobody knows before. A signal of them grows: its past
// stands, and its future is still empty.

#include <deque>

#include "board/signal_sources.h"

namespace board {

class PulseTrain {
public:
    void Give(Time at);  // none before the last one has ended
    SignalPtr Output() const;

private:
    std::shared_ptr<std::deque<Time>> mStarts = std::make_shared<std::deque<Time>>();  // of the last ones
};

}  // namespace board
