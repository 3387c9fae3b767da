#pragma once

// What a generator plays from its memory: tables of points, some of them many times, and all of it again and again.

#include <cstdint>
#include <vector>

#include "board/signal_sources.h"

namespace board {

struct PlayedTable {
    struct Run {
        std::vector<float> points;
        std::uint64_t rounds = 1;
    };
    std::vector<Run> runs;     // one after the other, then anew
    double pointTime = 0;      // ticks from point to point; exact, for phases are counted with it
    bool interpolate = false;  // else a point's level stays until the next one
    Time start = 0;            // when the first run begins
};

// Behind a Gaussian low-pass whose step response has this standard deviation in ticks; then gain x level + offset.
SignalPtr MakePlayed(PlayedTable table, double spread, double gain = 1, double offset = 0);

}  // namespace board
