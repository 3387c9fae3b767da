/*
 * Builds signals out of other signals: sums, products, one that gives way to another, and one
 * played at a changing pace. Each class answers the questions of the Signal interface by asking
 * its parts, which it shares through pointers, and combining their answers. Sums and products have
 * no formula for their crossings, so Pair searches for them using bounds supplied by Around. Paced
 * translates times through Tempo, which holds one Course in each direction. The Make functions at
 * the end are the way in, and simplify constant cases before building anything.
 */
#include "board/composed_signal.h"

#include <algorithm>
#include <cmath>

namespace board {

namespace {

Range operator+(Range a, Range b) {
    return {a.min + b.min, a.max + b.max};
}
// Signs can turn the order round, so all four corners are compared: -1 to 2 times -3 to 1 gives 3,
// -1, -6 and 2, hence -6 to 3.
Range operator*(Range a, Range b) {
    const auto [min, max] = std::minmax({a.min * b.min, a.min * b.max, a.max * b.min, a.max * b.max});
    return {min, max};
}

// A period of 1 is the mark of a constant; a period of 0 stands for a signal that doesn't repeat.
bool IsConstant(const SignalPtr& signal) {
    return signal->Period() == 1;
}

// Two signals at once. What is known of a span are the extremes of both parts: the shorter the span, the closer they
// are to the truth, so crossings and extremes are found by halving it.
class Pair : public Signal {
public:
    Pair(SignalPtr a, SignalPtr b) : mA(std::move(a)), mB(std::move(b)) {}

    Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const override {
        // Shared by all the spans of this call and counted down in Search. Once it is used up, the
        // answer is never.
        int patience = 50'000;  // a level that is nearly reached, time and again
        // From short spans to long ones: the next crossing is mostly near.
        for (Time length = 64 * nanosecond; t < limit && patience > 0; length *= 2) {
            // Compared this way round, t + length is computed only when it stays below the limit,
            // so it can't overflow.
            const Time end = limit - t > length ? t + length : limit;
            const Time at = Search(t, end, threshold, direction, patience);
            if (at != never) return at;
            t = end;
        }
        return never;
    }

    // Bounds from 32 short parts are tighter than one bound over the whole span, yet still at
    // least as wide as the truth. The last part runs to `to` and so takes in what the division
    // left over; a span of fewer than 32 ticks is bounded in one piece.
    Range Extremes(Time from, Time to) const override {
        constexpr int parts = 32;
        const Time step = (to - from) / parts;
        if (step == 0) return Around(from, to);
        Range range = Around(from, from + step);
        for (int i = 1; i < parts; ++i) {
            const Range part = Around(from + i * step, i + 1 == parts ? to : from + (i + 1) * step);
            range = {std::min(range.min, part.min), std::max(range.max, part.max)};
        }
        return range;
    }

    // Of the faster part: who walks back a period must not walk a million of them.
    double Period() const override {
        // A constant has no say, and a period of 0 wins over the others, so a sum with noise
        // counts as not repeating.
        const double a = mA->Period(), b = mB->Period();
        return a == 1 ? b : b == 1 ? a : std::min(a, b);
    }

protected:
    virtual Range Around(Time from, Time to) const = 0;  // at least as wide as the extremes

    SignalPtr mA, mB;

private:
    // Halves the span and looks into the earlier half first, so the first crossing found is the
    // earliest. Spans whose bounds rule out a crossing are dropped at once, which is what keeps
    // the search short.
    Time Search(Time from, Time to, double threshold, Direction direction, int& patience) const {
        constexpr Time close = 64;
        const Range levels = Around(from, to);
        if (--patience <= 0 || !Crosses(levels, threshold, direction)) return never;
        if (to - from > close) {
            const Time middle = from + (to - from) / 2;
            const Time at = Search(from, middle, threshold, direction, patience);
            return at != never ? at : Search(middle, to, threshold, direction, patience);
        }
        const auto isThere = [&](double level) {
            return direction == Direction::rising ? level >= threshold : level <= threshold;
        };
        const double start = Level(from), end = Level(to);
        // In a span of at most 64 ticks the two ends decide: the level must not be there at the
        // start and must be there at the end. This also makes the two levels differ, so the
        // division below is never by zero.
        if (isThere(start) || !isThere(end)) return never;
        // A straight line between the ends gives the first guess: from 0 to 4 with a threshold of
        // 1, it lies a quarter into the span. The guess is then kept at least one tick after
        // `from`, so that a caller going on from the result makes progress.
        const double part = (threshold - start) / (end - start);
        Time at = std::clamp(from + static_cast<Time>(part * static_cast<double>(to - from)), from + 1, to);
        while (at < to && !isThere(Level(at))) ++at;  // else the same one would be found again
        return at;
    }
};

class Sum : public Pair {
public:
    using Pair::Pair;
    double Level(Time t) const override { return mA->Level(t) + mB->Level(t); }
    double Average(Time from, Time to) const override { return mA->Average(from, to) + mB->Average(from, to); }
    double Mean() const override { return mA->Mean() + mB->Mean(); }
    bool Levels(const Instants& times, LevelRow& levels) const override {
        LevelRow other;
        const bool flat = mA->Levels(times, levels), otherFlat = mB->Levels(times, other);
        // A part that returns true is flat and has filled in only levels[0]. When the other part
        // varies, that one level must be spread over the row before adding. The sum is flat only
        // if both parts are.
        if (flat && !otherFlat) std::fill(levels.begin() + 1, levels.end(), levels[0]);
        for (int k = 0; k < (flat && otherFlat ? 1 : rowLength); ++k) levels[k] += other[otherFlat ? 0 : k];
        return flat && otherFlat;
    }
    // Filtering a sum is the same as summing the filtered parts, so each part can do its own.
    SignalPtr Limited(double bandwidth) const override {
        return std::make_shared<Sum>(mA->Limited(bandwidth), mB->Limited(bandwidth));
    }
    SignalPtr Above(double corner) const override {
        return std::make_shared<Sum>(mA->Above(corner), mB->Above(corner));
    }

protected:
    Range Around(Time from, Time to) const override { return mA->Extremes(from, to) + mB->Extremes(from, to); }
};

class Product : public Pair {
public:
    using Pair::Pair;
    double Level(Time t) const override { return mA->Level(t) * mB->Level(t); }
    double Average(Time from, Time to) const override {
        constexpr Time hardlyMoves = 50 * nanosecond;  // one of the two is slow
        // The product of two averages isn't the average of the product unless one factor hardly
        // moves, so the span is cut into pieces of about 50 ns, but no more than 16: 200 ns make 4
        // pieces, 10 µs make 16.
        const int parts = static_cast<int>(std::clamp<Time>((to - from) / hardlyMoves, 1, 16));
        double sum = 0;
        for (int i = 0; i < parts; ++i) {
            // A piece lasts at least one tick, so the parts are never asked for the average of an
            // empty span.
            const Time start = from + (to - from) / parts * i, end = start + std::max<Time>((to - from) / parts, 1);
            sum += mA->Average(start, end) * mB->Average(start, end);
        }
        return sum / parts;
    }
    double Mean() const override { return mA->Mean() * mB->Mean(); }
    bool Levels(const Instants& times, LevelRow& levels) const override {
        LevelRow other;
        const bool flat = mA->Levels(times, levels), otherFlat = mB->Levels(times, other);
        if (flat && !otherFlat) std::fill(levels.begin() + 1, levels.end(), levels[0]);
        for (int k = 0; k < (flat && otherFlat ? 1 : rowLength); ++k) levels[k] *= other[otherFlat ? 0 : k];
        return flat && otherFlat;
    }
    SignalPtr Limited(double bandwidth) const override {
        return std::make_shared<Product>(mA->Limited(bandwidth), mB->Limited(bandwidth));
    }
    // The fast one carries the slow one through.
    SignalPtr Above(double corner) const override {
        // A constant is never the fast one when the other part varies; otherwise the shorter
        // period decides, and 0 counts as the shortest. With a carrier of 1 µs and an envelope of
        // 1 ms, only the carrier is filtered and the envelope keeps its constant part.
        const bool aIsFast = mB->Period() == 1 || (mA->Period() != 1 && mA->Period() <= mB->Period());
        return std::make_shared<Product>(aIsFast ? mA->Above(corner) : mA, aIsFast ? mB : mB->Above(corner));
    }

protected:
    Range Around(Time from, Time to) const override { return mA->Extremes(from, to) * mB->Extremes(from, to); }
};

// The first signal holds up to the tick before mAt, the second from mAt on. Both are asked with
// the same time; the second isn't shifted to begin at its own zero.
class Then : public Signal {
public:
    Then(SignalPtr first, Time at, SignalPtr second) : mFirst(std::move(first)), mAt(at), mSecond(std::move(second)) {}

    double Level(Time t) const override { return On(t).Level(t); }
    Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const override {
        if (t < mAt) {
            const Time at = mFirst->NextCrossing(t, threshold, direction, std::min(limit, mAt - 1));
            if (at != never || limit < mAt) return at;
            // The jump between the last tick of the first signal and the first tick of the second
            // belongs to neither, so a crossing there has to be tested separately.
            const double before = mFirst->Level(mAt - 1), after = mSecond->Level(mAt);
            if (direction == Direction::rising ? before < threshold && after >= threshold
                                               : before > threshold && after <= threshold)
                return mAt;
        }
        return mSecond->NextCrossing(std::max(t, mAt), threshold, direction, limit);
    }
    Range Extremes(Time from, Time to) const override {
        if (to < mAt) return mFirst->Extremes(from, to);
        if (from >= mAt) return mSecond->Extremes(from, to);
        const Range a = mFirst->Extremes(from, mAt - 1), b = mSecond->Extremes(mAt, to);
        return {std::min(a.min, b.min), std::max(a.max, b.max)};
    }
    double Average(Time from, Time to) const override {
        if (to <= mAt) return mFirst->Average(from, to);
        if (from >= mAt) return mSecond->Average(from, to);
        // Each signal counts by its share of the span: from 0 to 100 with the change at 25, the
        // first weighs 0.25 and the second 0.75.
        const double part = static_cast<double>(mAt - from) / static_cast<double>(to - from);
        return part * mFirst->Average(from, mAt) + (1 - part) * mSecond->Average(mAt, to);
    }
    // The long run belongs to the second signal, so mean and period are taken from it, even for
    // times before the change.
    double Mean() const override { return mSecond->Mean(); }
    double Period() const override { return mSecond->Period(); }
    bool Levels(const Instants& times, LevelRow& levels) const override {
        // A row that lies wholly on one side goes to that signal at full speed; one that straddles
        // the change is computed sample by sample.
        if (times.first + times.Length() < mAt || times.first >= mAt) return On(times.first).Levels(times, levels);
        for (int k = 0; k < rowLength; ++k) levels[k] = static_cast<float>(Level(times.At(k)));
        return false;
    }
    // Each signal is filtered alone, so the change at mAt stays as abrupt as before.
    SignalPtr Limited(double bandwidth) const override {
        return std::make_shared<Then>(mFirst->Limited(bandwidth), mAt, mSecond->Limited(bandwidth));
    }
    SignalPtr Above(double corner) const override {
        return std::make_shared<Then>(mFirst->Above(corner), mAt, mSecond->Above(corner));
    }

private:
    const Signal& On(Time t) const { return t < mAt ? *mFirst : *mSecond; }

    SignalPtr mFirst;
    Time mAt;
    SignalPtr mSecond;
};

// A growing function of time that goes the same way again and again, in straight lines. A round's length is kept in
// parts of a tick: months have more of those than a double can tell apart.
class Course {
public:
    // Both lists start at 0 and their last entries are the length of a round and the way covered
    // in it. `from` must rise strictly, because At divides by its differences.
    Course(const std::vector<double>& from, const std::vector<double>& to)
        : mFrom(from), mTo(to), mLength(Parts(from.back())), mWay(Parts(to.back())) {}

    struct Place {
        Time at;
        double rest, slope;  // how long it goes on like this
    };
    Place At(Time t) const {
        // A first guess: the division in doubles can be a round off for large times, and it cuts
        // negative ones towards zero. The remainder is then exact in 128 bits, and the loops
        // correct the guess. With a round of 1000 ticks, t = -300 starts in round 0 and ends in
        // round -1 at place 700.
        auto round = static_cast<std::int64_t>(static_cast<double>(t) / mFrom.back());
        auto parts = static_cast<std::int64_t>((static_cast<Wide>(t) << bits) - static_cast<Wide>(round) * mLength);
        for (; parts < 0; parts += mLength) --round;
        for (; parts >= mLength; parts -= mLength) ++round;
        const double place = std::ldexp(static_cast<double>(parts), -bits);
        const std::size_t last = mFrom.size() - 2;
        // Finds the line that contains the place; a place exactly on a corner belongs to the line
        // that begins there. The limit is for a round's length that was rounded up, where the
        // place could otherwise fall behind the last corner.
        const std::size_t line =
            std::min<std::size_t>(std::upper_bound(mFrom.begin() + 1, mFrom.end(), place) - mFrom.begin() - 1, last);
        const double slope = (mTo[line + 1] - mTo[line]) / (mFrom[line + 1] - mFrom[line]);
        const double way = mTo[line] + slope * (place - mFrom[line]);
        // The way is added up in parts of a tick, and the shift then rounds down, for negative
        // times as well.
        return {static_cast<Time>((static_cast<Wide>(round) * mWay + Parts(way)) >> bits), mFrom[line + 1] - place,
                slope};
    }

private:
    using Wide = __int128;
    // A tick has 65536 parts, so 64 bits hold up to 2^47 ticks.
    static constexpr int bits = 16;
    static std::int64_t Parts(double ticks) { return std::llround(std::ldexp(ticks, bits)); }

    std::vector<double> mFrom, mTo;
    std::int64_t mLength, mWay;
};

// From the board's time to that of the signal which is played, and back.
class Tempo {
public:
    // The same corners serve both directions with the lists swapped, so both must rise strictly.
    // The speed is the average over one round.
    Tempo(const std::vector<double>& outer, const std::vector<double>& inner, Time start)
        : mStart(start), mInner(outer, inner), mOuter(inner, outer), mSpeed(inner.back() / outer.back()) {}

    Course::Place Place(Time t) const { return mInner.At(t - mStart); }
    Time Inner(Time t) const { return Place(t).at; }
    // The first tick at which the played signal has reached its time t.
    Time Outer(Time t) const {
        // Both courses round to whole ticks, so the way back may land a little early; stepping
        // forward makes up for it.
        Time outer = mStart + mOuter.At(t).at;
        while (Inner(outer) < t) ++outer;
        return outer;
    }
    double Speed() const { return mSpeed; }

private:
    Time mStart;
    Course mInner, mOuter;
    double mSpeed;
};

class Paced : public Signal {
public:
    Paced(SignalPtr signal, std::shared_ptr<const Tempo> tempo)
        : mSignal(std::move(signal)), mTempo(std::move(tempo)) {}

    double Level(Time t) const override { return mSignal->Level(mTempo->Inner(t)); }
    Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const override {
        // The limit is rounded down on its way in, so one more tick is searched and the result is
        // checked against the real limit afterwards.
        const Time at = mSignal->NextCrossing(mTempo->Inner(t), threshold, direction, mTempo->Inner(limit) + 1);
        if (at == never) return never;
        // At a slow pace several outer ticks share one inner tick, and the way back could give t
        // itself or earlier. A crossing must lie after t, or a caller's walk would stand still.
        const Time outer = std::max(mTempo->Outer(at), t + 1);
        return outer <= limit ? outer : never;
    }
    Range Extremes(Time from, Time to) const override {
        return mSignal->Extremes(mTempo->Inner(from), mTempo->Inner(to));
    }
    double Average(Time from, Time to) const override {
        // Slow paces can map both ends to the same inner tick, hence a span of at least one.
        return mSignal->Average(mTempo->Inner(from), std::max(mTempo->Inner(to), mTempo->Inner(from) + 1));
    }
    double Mean() const override { return mSignal->Mean(); }
    // With changing paces no single period holds, so this counts as not repeating: CountEdges
    // doesn't skip whole periods of it.
    double Period() const override { return 0; }
    bool Levels(const Instants& times, LevelRow& levels) const override {
        const Course::Place start = mTempo->Place(times.first);
        const Time length = times.step * rowLength;
        // Describes the row in the played signal's time, as if the pace were constant and `way`
        // were covered from its start to its end. At a slope of 1.25 a step of 8 becomes 10. A
        // step never shrinks to 0.
        const auto within = [&](double way) {
            const double slope = way / static_cast<double>(length);
            const auto inner = [slope](Time step) { return std::llround(slope * static_cast<double>(step)); };
            return Instants{start.at, std::max<Time>(inner(times.step), 1), inner(times.unit), times.late};
        };
        if (start.rest >= static_cast<double>(length))
            return mSignal->Levels(within(start.slope * static_cast<double>(length)), levels);
        // From one pace to the next it mostly changes little.
        constexpr Time close = 64;
        const Time end = mTempo->Inner(times.first + length), middle = mTempo->Inner(times.first + length / 2);
        // Compares twice the middle with the sum of the ends, so the bend at the middle is under
        // 32 ticks. With 0, 1000 and a middle of 490 the difference is 20, and one straight line
        // will do for the row.
        if (std::abs(start.at + end - 2 * middle) < close)
            return mSignal->Levels(within(static_cast<double>(end - start.at)), levels);
        for (int k = 0; k < rowLength; ++k) levels[k] = static_cast<float>(Level(times.At(k)));
        return false;
    }
    SignalPtr Limited(double bandwidth) const override {
        // Played at twice the speed, the signal's frequencies come out doubled, so a bandwidth of
        // 100 MHz outside is 50 MHz inside. The average speed is used for all paces.
        return std::make_shared<Paced>(mSignal->Limited(bandwidth / mTempo->Speed()), mTempo);
    }
    SignalPtr Above(double corner) const override {
        return std::make_shared<Paced>(mSignal->Above(corner / mTempo->Speed()), mTempo);
    }

private:
    SignalPtr mSignal;
    std::shared_ptr<const Tempo> mTempo;
};

}  // namespace

SignalPtr MakeSum(SignalPtr a, SignalPtr b) {
    // Adding a constant zero changes nothing, so the other signal is returned itself, without a
    // Sum around it that would have to search for crossings.
    const auto isNothing = [](const SignalPtr& signal) { return IsConstant(signal) && signal->Level(0) == 0; };
    if (isNothing(a)) return b;
    if (isNothing(b)) return a;
    if (IsConstant(a) && IsConstant(b)) return MakeConstant(a->Level(0) + b->Level(0));
    return std::make_shared<Sum>(std::move(a), std::move(b));
}

SignalPtr MakeProduct(SignalPtr a, SignalPtr b) {
    if (IsConstant(a) && IsConstant(b)) return MakeConstant(a->Level(0) * b->Level(0));
    return std::make_shared<Product>(std::move(a), std::move(b));
}

SignalPtr MakeThen(SignalPtr first, Time at, SignalPtr second) {
    return std::make_shared<Then>(std::move(first), at, std::move(second));
}

// Adds the paces up to corners in both times: 100 ticks at speed 2 and 300 at speed 1 give 0, 100,
// 400 outside and 0, 200, 500 inside, an average speed of 1.25. At least one pace is needed, and
// each must have positive ticks and speed, or the lists wouldn't rise as Course needs.
SignalPtr MakePaced(SignalPtr signal, const std::vector<Pace>& paces, Time start) {
    std::vector<double> outer{0}, inner{0};
    for (const Pace& pace : paces) {
        outer.push_back(outer.back() + pace.ticks);
        inner.push_back(inner.back() + pace.ticks * pace.speed);
    }
    return std::make_shared<Paced>(std::move(signal), std::make_shared<Tempo>(outer, inner, start));
}

}  // namespace board
