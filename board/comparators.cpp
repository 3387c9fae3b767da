/*
 * Derives a comparator's output from a signal and two thresholds, and counts its rising edges over
 * a span. CountEdges walks from edge to edge through StateAt and NextChange, and shortens long
 * walks: a periodic signal is extrapolated from one period, one with a period of 0 from its first
 * 20,000 edges.
 */
#include "board/comparators.h"

#include <algorithm>
#include <cmath>

namespace board {

bool Comparator::StateAt(Time t) const {
    if (!signal) return false;
    const double level = signal->Level(t);
    if (level >= rises) return true;
    if (level <= falls) return false;
    // In between the past decides.
    const double period = signal->Period();
    // The walk starts one period back in state `before` and flips at each change up to t. A period
    // of 0 gets a fixed span instead, and the cap keeps the conversion to Time in range.
    const Time past = period == 0 ? 100 * microsecond : static_cast<Time>(std::min(period, 1e18));
    bool state = before;
    for (Time at = t - past; (at = NextChange(at, state, t)) != never;) state = !state;
    return state;
}

EdgeCount CountEdges(const Comparator& comparator, Time from, Time to) {
    EdgeCount count;
    if (!comparator.signal || to <= from) return count;
    const double period = comparator.signal->Period();
    // A high output must fall before it can rise again.
    const auto next = [&](Time t) {  // the next rising edge
        const Time fall = comparator.StateAt(t) ? comparator.NextChange(t, true, to) : t;
        return fall == never ? never : comparator.NextChange(fall, false, to);
    };
    for (Time at = from; (at = next(at)) != never;) {
        if (count.edges++ == 0) count.first = at;
        count.last = at;
        const double rest = static_cast<double>(to - at);
        if (period > 1 && static_cast<double>(at - count.first) > 0.999 * period && rest > 4 * period) {
            // One period is walked; the others have as many edges.
            const double periods = std::floor(rest / period) - 1;
            // The first edge came round again, so edges - 1 belong to one period. With a period of
            // 100, edges at 10 and 110 and the end at 1010, the rest is 900: 8 periods are
            // skipped, making 10 edges, the last at 910.
            count.edges += (count.edges - 1) * static_cast<std::uint64_t>(periods);
            at += static_cast<Time>(std::llround(periods * period));
            count.last = at;
            at += 4;  // rounding must not show the same edge once more
        } else if (period == 0 && count.edges == 20'000) {
            // Noise: so many tell its rate.
            count.edges =
                static_cast<std::uint64_t>(2e4 * static_cast<double>(to - from) / static_cast<double>(at - from));
            // The real last edge isn't searched for; the end of the span stands for it.
            count.last = to;
            break;
        }
    }
    return count;
}

}  // namespace board
