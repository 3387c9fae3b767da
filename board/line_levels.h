#pragma once

// Rows of levels of signals that are drawn in straight lines.

#include "board/signal_sources.h"

namespace board {

// What is left of a line at some time: its level there, its slope in volts a tick, and the ticks until the next one.
struct LineRest {
    double level, slope;
    Time length;
};

// `next` tells it for one time after the other. True when all levels are alike: mostly the whole row lies on one line,
// and that is flat.
template <class Next>
bool LineLevels(const Instants& times, LevelRow& levels, Next next) {
    for (int k = 0; k < rowLength;) {
        const Time start = times.At(k);
        const LineRest line = next(start);
        const auto level = [&](Time t) {
            return static_cast<float>(line.level + line.slope * static_cast<double>(t - start));
        };
        if (k == 0 && line.length > times.Length()) {
            levels[0] = level(times.first);
            if (levels[0] == level(times.first + times.Length())) return true;
            const auto rise = [&](Time way) { return static_cast<float>(line.slope * static_cast<double>(way)); };
            LineRow(levels[0], rise(times.step), rise(times.unit), times.late, levels.data());
            return false;
        }
        do levels[k] = level(times.At(k));
        while (++k < rowLength && times.At(k) - start < line.length);
    }
    return false;
}

}  // namespace board
