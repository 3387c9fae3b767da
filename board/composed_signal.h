#pragma once

// Signals made of others.

#include <vector>

#include "board/signal_sources.h"

namespace board {

SignalPtr MakeSum(SignalPtr a, SignalPtr b);
SignalPtr MakeProduct(SignalPtr a, SignalPtr b);

// One signal before an instant, another one from then on. Mean and period are those of the second.
SignalPtr MakeThen(SignalPtr first, Time at, SignalPtr second);

// A signal that is played faster and slower: each pace lasts for a time, then they begin anew. At `start` the signal
// is at its own time 0.
struct Pace {
    double ticks, speed;  // speed 1: as it is; always above 0
};
SignalPtr MakePaced(SignalPtr signal, const std::vector<Pace>& paces, Time start);

}  // namespace board
