#pragma once

// Between which values a signal stays around each time, for masks made from it.

#include <optional>
#include <vector>

#include "controls/signal_sources.h"

namespace orvista {

struct tEnvelope {
    std::vector<double> times;
    std::vector<double> maxima;  // the largest double where the signal is clipped or unknown
    std::vector<double> minima;
};

// Of an analog channel's record, with the signal path halted: at most `points` times, the extremes within half a window
// before and after each, and a margin in volts. None: no record, or one shorter than the window.
std::optional<tEnvelope> GetEnvelope(eChanId channel, double halfWindow, double margin, int points);

}  // namespace orvista
