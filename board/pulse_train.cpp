/*
 * Computes a signal of 2.5 V pulses, 100 ns wide, from a list of their start times. PulseTrain
 * adds the starts, and the signals that it hands out share that one list, so a later pulse also
 * appears in signals made or filtered earlier. The binary searches need the starts sorted, and
 * Level looks at one pulse only, which holds because starts are two widths apart.
 */
#include "board/pulse_train.h"

#include <algorithm>
#include <cmath>

namespace board {
namespace {

constexpr double volts = 2.5;
constexpr Time width = 100 * nanosecond;
constexpr double ownEdge = 2e-9;
constexpr std::size_t mostKept = 100'000;  // more than any record or gate looks back

class Pulses : public Signal {
public:
    // Edges longer than the pulse no longer reach its top.
    Pulses(std::shared_ptr<const std::deque<Time>> starts, double edge)
        : mStarts(std::move(starts)),
          mSeconds(edge),
          mEdge(std::clamp(FromSeconds(edge), Time{2}, width)),
          mTop(volts * std::min(1.0, Seconds(width) / edge)) {}

    double Level(Time t) const override {
        // The last pulse whose rise has begun: the rise starts half an edge before the start time.
        const auto next = std::upper_bound(mStarts->begin(), mStarts->end(), t + mEdge / 2);
        return next == mStarts->begin() ? 0 : Shape(t - next[-1]);
    }

    Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const override {
        if (!(threshold > 0 && threshold < mTop)) return never;
        // Distance from the middle of an edge. With a 2 ns edge and a threshold of 0.625 V, a
        // quarter of the top, the rise crosses 0.5 ns before the start and the fall 100.5 ns after
        // it.
        const double late = (threshold / mTop - 0.5) * static_cast<double>(mEdge);
        const Time after =
            static_cast<Time>(std::ceil(direction == Direction::rising ? late : static_cast<double>(width) - late));
        // The first crossing strictly after t, so a search that goes on from a crossing doesn't
        // find it again.
        const auto pulse = std::upper_bound(mStarts->begin(), mStarts->end(), t - after);
        return pulse != mStarts->end() && *pulse + after <= limit ? *pulse + after : never;
    }

    Range Extremes(Time from, Time to) const override {
        const auto [first, last] = std::minmax({Level(from), Level(to)});
        const auto passes = [&](Time place) {  // this part of some pulse
            const auto pulse = std::lower_bound(mStarts->begin(), mStarts->end(), from - place);
            return pulse != mStarts->end() && *pulse + place <= to;
        };
        // The ends decide unless a foot or the middle of a pulse lies between them. The middle
        // reaches the top even when the edge is as long as the pulse.
        return {passes(-mEdge / 2) || passes(width + mEdge / 2) ? 0 : first, passes(width / 2) ? mTop : last};
    }

    double Average(Time from, Time to) const override {
        if (to <= from) return Level(from);
        double area = 0;
        // Pulses that began earlier have ended, and their two areas would cancel.
        auto pulse = std::lower_bound(mStarts->begin(), mStarts->end(), from - 2 * width);
        for (; pulse != mStarts->end() && *pulse < to + width; ++pulse) area += Area(to - *pulse) - Area(from - *pulse);
        return area / static_cast<double>(to - from);
    }

    double Mean() const override { return 0; }
    double Period() const override { return 0; }

    bool Levels(const Instants& times, LevelRow& levels) const override {
        const Range range = Extremes(times.first, times.first + times.Length());
        levels[0] = static_cast<float>(range.min);
        if (range.min == range.max) return true;
        for (int k = 0; k < rowLength; ++k) levels[k] = static_cast<float>(Level(times.At(k)));
        return false;
    }

    SignalPtr Limited(double bandwidth) const override {
        // 0.35 / bandwidth is the rise from 10 to 90 %, and 0.8 stretches it to the whole ramp. At
        // 100 MHz that is 4.4 ns, with the 2 ns edge 4.8 ns.
        return std::make_shared<Pulses>(mStarts, std::hypot(mSeconds, 0.35 / 0.8 / bandwidth));
    }
    // They are so short that they pass.
    SignalPtr Above(double) const override { return std::make_shared<Pulses>(*this); }

private:
    double Shape(Time since) const {  // the start is in the middle of the rise
        const double way = static_cast<double>(std::min(since, width - since)) / static_cast<double>(mEdge);
        return mTop * std::clamp(0.5 + way, 0.0, 1.0);
    }
    double Area(Time since) const {  // below the pulse up to there: rise, top and fall
        const auto rise = [this](Time t) {
            const double way =
                std::clamp(static_cast<double>(t) + static_cast<double>(mEdge) / 2, 0.0, static_cast<double>(mEdge));
            const double behind = std::max(static_cast<double>(t - mEdge / 2), 0.0);
            return way * way / (2 * static_cast<double>(mEdge)) + behind;
        };
        return mTop * (rise(since) - rise(since - width));
    }

    std::shared_ptr<const std::deque<Time>> mStarts;
    // Not clamped as mEdge is, so further filters add to the true length.
    double mSeconds;
    Time mEdge;
    double mTop;
};

}  // namespace

void PulseTrain::Give(Time at) {
    // Drops a pulse less than 200 ns after the last one kept, which also keeps the list sorted.
    if (!mStarts->empty() && at < mStarts->back() + 2 * width) return;
    mStarts->push_back(at);
    if (mStarts->size() > mostKept) mStarts->pop_front();
}

SignalPtr PulseTrain::Output() const {
    return std::make_shared<Pulses>(mStarts, ownEdge);
}

}  // namespace board
