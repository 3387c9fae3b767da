#pragma once

// A signal against a level, with hysteresis: what the trigger network, the counters and the activity registers see.

#include "board/signal_sources.h"

namespace board {

struct Comparator {
    SignalPtr signal;     // null: the output stays low
    double rises = 0;     // volts at which the output goes high
    double falls = 0;     // and low again; below `rises` by the hysteresis
    bool before = false;  // with its last levels: a signal that rests in between leaves it so

    bool StateAt(Time t) const;

    // When the output leaves `state`, which it has at t.
    Time NextChange(Time t, bool state, Time limit) const {
        if (!signal) return never;
        return signal->NextCrossing(t, state ? falls : rises, state ? Direction::falling : Direction::rising, limit);
    }
};

// Rising edges between two times. Long spans of a periodic signal are counted by its period.
struct EdgeCount {
    std::uint64_t edges = 0;
    Time first = never, last = never;
};
EdgeCount CountEdges(const Comparator& comparator, Time from, Time to);

}  // namespace board
