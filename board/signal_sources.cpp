/*
 * Computes signals from time alone: a constant, a sine, a trapezoid with or without exponential
 * creep, and noise, each able to give levels, crossings, extremes and averages. The Make functions
 * turn degenerate shapes into constants before a class with divisions sees them. Periodic answers
 * by converting a time to a phase and asking its shape through At, CrossingAt and Ripple, while
 * Scaled passes questions on to the signal it wraps and applies gain, shift and limits. No object
 * changes after its constructor; filtering returns a new signal.
 */
#include "board/signal_sources.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "board/code_vectors.h"

namespace board {

namespace {

constexpr double turn = 0x1p64;  // a period, as phases count it

class Constant : public Signal {
public:
    explicit Constant(double volts) : mVolts(volts) {}
    double Level(Time) const override { return mVolts; }
    Time NextCrossing(Time, double, Direction, Time) const override { return never; }
    Range Extremes(Time, Time) const override { return {mVolts, mVolts}; }
    double Average(Time, Time) const override { return mVolts; }
    double Mean() const override { return mVolts; }
    double Period() const override { return 1; }
    // True means that the whole row has one level and that only levels[0] was written; false means
    // that all of the row is filled. Scaled relies on this and leaves the rest of the row alone
    // after true.
    bool Levels(const Instants&, LevelRow& levels) const override {
        levels[0] = static_cast<float>(mVolts);
        return true;
    }
    SignalPtr Limited(double) const override { return std::make_shared<Constant>(mVolts); }
    SignalPtr Above(double) const override { return std::make_shared<Constant>(0); }

private:
    double mVolts;
};

// A shape that repeats, rises from its trough to its peak and falls back. The phase is an unsigned 64-bit part of the
// period: it wraps by itself, and it is as exact after a month as in the first second.
class Periodic : public Signal {
public:
    // The step is the phase gained per tick, rounded to nearest. It is at least 1, because
    // NextCrossing and Period divide by it.
    Periodic(double frequency, double phase)
        : mFrequency(frequency),
          mStep(std::max<std::uint64_t>(
              1, static_cast<std::uint64_t>(frequency / static_cast<double>(second) * turn + 0.5))),
          mStart(ToPhase(phase / 360)) {}

    double Level(Time t) const override { return At(PhaseOf(t)); }

    Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const override {
        double position;
        if (!CrossingAt(threshold, direction, position)) return never;
        // Unsigned subtraction gives the way forward to the crossing, also across the end of the
        // period: from 0.9 turn to 0.25 turn it is 0.35 turn.
        std::uint64_t way = ToPhase(position) - PhaseOf(t);
        // A crossing at t itself doesn't count, since the result must lie after t. The way becomes
        // a whole period, less the one unit that 64 bits can't hold.
        if (way == 0) way = ~std::uint64_t{0};
        // Rounded up, so that the crossing has been reached at the returned tick: with a step of
        // 100, a way of 250 takes 3 ticks. The next search then starts behind the crossing and
        // doesn't find it again.
        const std::uint64_t ticks = way / mStep + (way % mStep != 0);
        return limit > t && ticks <= static_cast<std::uint64_t>(limit - t) ? t + static_cast<Time>(ticks) : never;
    }

    Range Extremes(Time from, Time to) const override {
        const std::uint64_t start = PhaseOf(from);
        const double length = static_cast<double>(to - from) * static_cast<double>(mStep);
        // The product would wrap from one period on, so the span is held at its largest value
        // there. Every phase then lies within it, and both the peak and the trough are found.
        const std::uint64_t span = length < turn ? static_cast<std::uint64_t>(to - from) * mStep : ~std::uint64_t{0};
        const double first = At(start), last = At(start + span);
        // The shape is monotonic between trough and peak, so an extreme lies at one of them, if
        // the span passes it, or else at an end. The unsigned distance from start tells whether it
        // is passed.
        return {mTrough - start <= span ? At(mTrough) : std::min(first, last),
                mPeak - start <= span ? At(mPeak) : std::max(first, last)};
    }

    double Average(Time from, Time to) const override {
        const double turns = static_cast<double>(to - from) * static_cast<double>(mStep) / turn;
        // For so short a time the two ripples are almost equal, and their difference divided by a
        // tiny number would be mostly rounding error. This also keeps from == to away from the
        // division by 0.
        if (turns < 1e-9) return Level(from + (to - from) / 2);
        // Ripple is the integral around the mean, so whole periods add nothing to it and the
        // wrapped phases of the two ends are enough, however many periods lie between them.
        return Mean() + (Ripple(Turns(PhaseOf(to))) - Ripple(Turns(PhaseOf(from)))) / turns;
    }

    // In ticks, from the rounded step and not from mFrequency, so it agrees with the phases.
    double Period() const override { return turn / static_cast<double>(mStep); }

protected:
    static std::uint64_t ToPhase(double turns) {
        const double part = turns - std::floor(turns);
        // A tiny negative number, such as -1e-20, gives a part that rounds to exactly 1. Times
        // 2^64 that would no longer fit the integer, so it becomes phase 0.
        return part < 1 ? static_cast<std::uint64_t>(part * turn) : 0;
    }
    // The lowest 11 bits are dropped because a double holds 53: the result is exact for what is
    // left and stays below 1, where rounding could have reached it.
    static double Turns(std::uint64_t phase) { return static_cast<double>(phase >> 11) * 0x1p-53; }
    // The multiplication may overflow: modulo 2^64 only whole periods are lost. This holds for
    // negative times too.
    std::uint64_t PhaseOf(Time t) const { return mStart + static_cast<std::uint64_t>(t) * mStep; }

    // From a phase that lies `peak` after the shape's start.
    Phases Places(const Instants& times, std::uint64_t peak) const {
        const auto stride = [this](Time step) {
            // Whole periods in a step drop out in the 64-bit product. Adding half of the lower
            // word before the shift rounds to nearest, so a stride is off by at most 2^-33 turn.
            return static_cast<std::uint32_t>((static_cast<std::uint64_t>(step) * mStep + 0x80000000u) >> 32);
        };
        return {static_cast<std::uint32_t>((PhaseOf(times.first) - peak) >> 32), stride(times.step),
                times.late ? stride(times.unit) : 0, times.late};
    }

    virtual double At(std::uint64_t phase) const = 0;
    virtual bool CrossingAt(double threshold, Direction direction, double& turns) const = 0;
    // The integral of (level - mean) from phase 0 on, in volts x turns.
    virtual double Ripple(double turns) const = 0;

    double mFrequency;
    std::uint64_t mStep, mStart;
    // Set by the derived constructors; Extremes needs both to be the true places of the highest
    // and lowest level.
    std::uint64_t mPeak = 0, mTrough = 0;
};

// By its series, exact to 1e-13: for peak detect, which asks for four levels a sample, the library's sine is too slow.
double SineAt(std::uint64_t phase) {
    // The signed distance from the peak at a quarter turn is folded to x, from -0.25 to 0.25 turn,
    // where the series for sin(2 pi x) converges fast. Phase 0 lies 0.25 before the peak and gives
    // x = 0; phase 0.75 lies half a turn away and gives x = -0.25, the trough.
    const double fromPeak = static_cast<double>(static_cast<std::int64_t>(phase - (std::uint64_t{1} << 62))) * 0x1p-64;
    const double x = 0.25 - std::abs(fromPeak), x2 = x * x, x4 = x2 * x2, x8 = x4 * x4;
    return x *
           (6.283185307179586 - x2 * 41.341702240399755 + x4 * (81.60524927607504 - x2 * 76.70585975306136) +
            x8 * (42.05869394489765 - x2 * 15.094642576822984 + x4 * (3.8199525848482821 - x2 * 0.7181223017785002)) +
            x8 * x8 * 0.10422916220813978);
}

class Sine : public Periodic {
public:
    explicit Sine(const SineShape& shape)
        : Periodic(shape.frequency, shape.phase), mShape(shape), mAmplitude(shape.vpp / 2), mOffset(shape.offset) {
        mPeak = ToPhase(0.25);
        mTrough = ToPhase(0.75);
    }

    double Mean() const override { return mOffset; }

    bool Levels(const Instants& times, LevelRow& levels) const override {
        CosineRow(Places(times, mPeak), static_cast<float>(mOffset), static_cast<float>(mAmplitude), levels.data());
        return false;
    }

    SignalPtr Limited(double bandwidth) const override {
        SineShape shape = mShape;
        const double ratio = mFrequency / bandwidth;
        // At half the bandwidth 97 % of the amplitude is left, at the bandwidth itself 71 %.
        // Offset and phase stay as they are.
        shape.vpp /= std::sqrt(1 + std::pow(ratio, 4));  // flat until shortly before its corner
        return std::make_shared<Sine>(shape);
    }
    SignalPtr Above(double corner) const override {
        SineShape shape = mShape;
        shape.offset = 0;
        // A first-order high-pass: 71 % is left at the corner and 99.5 % at ten times the corner.
        shape.vpp /= std::hypot(1, corner / mFrequency);
        return std::make_shared<Sine>(shape);
    }

protected:
    double At(std::uint64_t phase) const override { return mOffset + mAmplitude * SineAt(phase); }
    bool CrossingAt(double threshold, Direction direction, double& turns) const override {
        const double sine = (threshold - mOffset) / mAmplitude;
        // A level that is only touched at the peak or trough isn't crossed. Written as a negation,
        // the test also refuses a NaN.
        if (!(std::abs(sine) < 1)) return false;
        const double rising = std::asin(sine) / (2 * std::numbers::pi);
        // The falling crossing mirrors the rising one around the peak: for half the amplitude they
        // are 1/12 and 5/12 turn. A negative result is wrapped by ToPhase.
        turns = direction == Direction::rising ? rising : 0.5 - rising;
        return true;
    }
    double Ripple(double turns) const override {
        // This isn't 0 at phase 0, which does no harm because Average takes only differences.
        return -mAmplitude * std::cos(2 * std::numbers::pi * turns) / (2 * std::numbers::pi);
    }

private:
    SineShape mShape;
    double mAmplitude, mOffset;
};

class Trapezoid : public Periodic {
public:
    // Phase 0 is the middle of the rising edge, and mWidth the middle of the falling one. With a
    // duty of 0.3 and an edge of 0.1 turn, the level rises from -0.05 to 0.05, stays up until 0.25
    // and is down at 0.35.
    explicit Trapezoid(const TrapezoidShape& shape)
        : Periodic(shape.frequency, shape.phase), mShape(shape), mLow(shape.low), mSwing(shape.high - shape.low) {
        mWidth = std::clamp(shape.duty, 1e-12, 1 - 1e-12);
        // An edge may fill the narrower of the two halves but not more, or else the two edges
        // would overlap. The lower bound keeps the divisions by mEdge finite.
        mEdge = std::clamp(shape.edge * shape.frequency, 1e-15, std::min(mWidth, 1 - mWidth));
        // The limited edge goes back into the shape, so that signals derived from it start from
        // the edge that is really there.
        mShape.edge = mEdge / shape.frequency;
        mPeak = ToPhase(mWidth / 2);
        mTrough = ToPhase((mWidth + 1) / 2);
        mTop = static_cast<std::uint64_t>(std::max(mWidth - mEdge, 0.0) * turn);
        mBottom = static_cast<std::uint64_t>(std::max(1 - mWidth - mEdge, 0.0) * turn);
        mSlow = static_cast<Time>(std::min(Period() / rowLength, 9e18));
    }

    double Mean() const override { return mLow + mSwing * mWidth; }

    bool Levels(const Instants& times, LevelRow& levels) const override {
        // Below this step the span is a plain phase difference that hasn't wrapped, which Flat
        // needs. A row within the top or bottom then costs just one level.
        if (times.step < mSlow) {
            const std::uint64_t phase = PhaseOf(times.first), span = static_cast<std::uint64_t>(times.Length()) * mStep;
            if (Flat(phase, span, mPeak, mTop)) return levels[0] = static_cast<float>(mLow + mSwing), true;
            if (Flat(phase, span, mTrough, mBottom)) return levels[0] = static_cast<float>(mLow), true;
        }
        // In 32 bits of phase such an edge still has more than 4096 steps. The arguments are the
        // formula of At, with the distance counted in 2^-32 turn.
        if (mEdge > 0x1p-20)
            TrapezoidRow(Places(times, mPeak), static_cast<float>(0.5 + mWidth / 2 / mEdge),
                         static_cast<float>(0x1p-32 / mEdge), static_cast<float>(mLow), static_cast<float>(mSwing),
                         levels.data());
        else  // edges too short for 32 bits of phase; they are rare
            for (int k = 0; k < rowLength; ++k) levels[k] = static_cast<float>(Level(times.At(k)));
        return false;
    }

    // Slower edges; what no longer reaches its top and bottom gets smaller around the same mean.
    SignalPtr Limited(double bandwidth) const override {
        TrapezoidShape shape = mShape;
        // 0.35 / bandwidth is the rise time from 10 to 90 %, and dividing by 0.8 extends it to the
        // whole edge. At 100 MHz that is 4.375 ns, which makes 5.3 ns out of an edge of 3 ns.
        shape.edge = std::hypot(shape.edge, 0.35 / 0.8 / bandwidth);
        const double room = std::min(mWidth, 1 - mWidth) / mFrequency;
        if (shape.edge > room) {
            // An edge four times too long leaves a quarter of the swing. The constructor then cuts
            // the edge to the room, so its slope stays the one of the full swing over the long
            // edge.
            const double part = room / shape.edge, mean = Mean();
            shape.low = mean + (shape.low - mean) * part;
            shape.high = mean + (shape.high - mean) * part;
        }
        return std::make_shared<Trapezoid>(shape);
    }
    // An edge passes like half a period of a sine that is as long.
    SignalPtr Above(double corner) const override {
        // Half a period as long as the edge means a frequency of 1 / (2 * edge). An edge of 1 us
        // counts as 500 kHz, so with a corner of 500 kHz 71 % of the swing is left, now around 0.
        const double part = 1 / std::hypot(1, 2 * corner * mShape.edge), mean = Mean();
        TrapezoidShape shape = mShape;
        shape.low = (shape.low - mean) * part;
        shape.high = (shape.high - mean) * part;
        return std::make_shared<Trapezoid>(shape);
    }
    SignalPtr Creeping(double part, double seconds) const override;

protected:
    double Width() const { return mWidth; }
    double EdgeSeconds() const { return mShape.edge; }

    double At(std::uint64_t phase) const override {
        // Read as signed, the difference is the shorter way round to the middle of the top, at
        // most half a turn. Both edges thus share one formula.
        const double distance = std::abs(static_cast<double>(static_cast<std::int64_t>(phase - mPeak))) / turn;
        return mLow + mSwing * std::clamp(0.5 + (mWidth / 2 - distance) / mEdge, 0.0, 1.0);
    }
    bool CrossingAt(double threshold, Direction direction, double& turns) const override {
        const double part = (threshold - mLow) / mSwing;
        if (!(part > 0 && part < 1)) return false;
        // How far after the middle of the rising edge the level is reached; on the falling edge it
        // is as much before the middle. At 90 %, with a width of 0.3 and an edge of 0.1, the
        // crossings are at 0.04 and 0.26.
        const double late = (part - 0.5) * mEdge;
        turns = direction == Direction::rising ? late : mWidth - late;
        return true;
    }
    double Ripple(double turns) const override {
        // From the middle of the top, where the shape is even: top, edge and bottom one after the other.
        const double centre = mWidth / 2;
        return Half(turns - centre) - Half(-centre);
    }

private:
    static bool Flat(std::uint64_t phase, std::uint64_t span, std::uint64_t middle, std::uint64_t length) {
        // The offset from the start of the flat part must leave room for the span. For a part from
        // 0.05 to 0.25 and a span of 0.05, a start at 0.18 has an offset of 0.13 and fits in 0.15,
        // while 0.22 doesn't. A start before the part wraps to a huge offset and fails. The first
        // test keeps length - span from wrapping.
        return span < length && phase - (middle - length / 2) <= length - span;
    }

    // The integral of (level - mean) from the middle of the top to a distance of -1 to 1 turn.
    double Half(double way) const {
        const double sign = way < 0 ? -1 : 1;
        double x = std::abs(way);
        if (x > 0.5) return -sign * HalfUp(1 - x);  // odd around half a turn, where it is 0
        return sign * HalfUp(x);
    }
    double HalfUp(double x) const {
        const double start = (mWidth - mEdge) / 2, end = (mWidth + mEdge) / 2;
        double area = std::min(x, start);
        if (x > start) {
            // On the edge the level falls linearly from 1 to 0, which takes a triangle off the
            // area. With a width of 0.3 and an edge of 0.1, x = 0.15 gives 0.1 + 0.05 - 0.0125 =
            // 0.1375.
            const double on = std::min(x, end) - start;
            area += on - on * on / (2 * mEdge);
        }
        // The mean's share goes off last. At half a turn the area is mWidth / 2, so the result is
        // 0 there, as Half needs.
        return mSwing * (area - mWidth * x);
    }

    TrapezoidShape mShape;
    double mLow, mSwing;
    double mWidth, mEdge;         // in turns
    std::uint64_t mTop, mBottom;  // lengths of the flat parts
    Time mSlow;                   // with a smaller step a row is less than a period
};

// With exponentials behind its edges, which are much shorter.
class CreepingTrapezoid : public Trapezoid {
public:
    CreepingTrapezoid(const Trapezoid& shape, double swing, double part, double seconds)
        : Trapezoid(shape), mTurns(seconds * mFrequency) {
        // In between two edges the rest of the way shrinks; the next edge adds a whole swing.
        const double top = std::exp(-Width() / mTurns), bottom = std::exp((Width() - 1) / mTurns);
        // These are the steady values: what is left of one remainder at the next edge, plus that
        // edge's own part * swing, gives the next remainder. For 1 V, a part of 0.1, a duty of 0.5
        // and a time constant of half a period, both shrink to 0.368 between edges, and the
        // remainders are -0.073 V and 0.073 V. Their areas cancel, so Mean stays that of the
        // trapezoid.
        mAfterRise = -part * swing * (1 - bottom) / (1 - top * bottom);
        mAfterFall = part * swing * (1 - top) / (1 - top * bottom);
    }

    bool Levels(const Instants& times, LevelRow& levels) const override {
        // Top and bottom aren't flat here, so the base's shortcut for a row with one level can't
        // be used.
        for (int k = 0; k < rowLength; ++k) levels[k] = static_cast<float>(At(PhaseOf(times.At(k))));
        return false;
    }

    // Each part between two edges is highest and lowest at its ends.
    Range Extremes(Time from, Time to) const override {
        const double first = Level(from), last = Level(to);
        Range range{std::min(first, last), std::max(first, last)};
        const std::uint64_t start = PhaseOf(from);
        const double length = static_cast<double>(to - from) * static_cast<double>(mStep);
        const std::uint64_t span = length < turn ? static_cast<std::uint64_t>(to - from) * mStep : ~std::uint64_t{0};
        // Half an edge, in turns: the four corners below are the ends of the two edges. The middle
        // of the top, on which the base's Extremes relies, is no extreme once the level creeps.
        const double edge = EdgeSeconds() * mFrequency / 2;
        for (const double corner : {-edge, edge, Width() - edge, Width() + edge}) {
            const std::uint64_t phase = ToPhase(corner);
            if (phase - start > span) continue;
            const double level = At(phase);
            range = {std::min(range.min, level), std::max(range.max, level)};
        }
        return range;
    }

    SignalPtr Creeping(double, double) const override { return nullptr; }

protected:
    double At(std::uint64_t phase) const override {
        const double turns = Turns(phase);
        // The exponentials change over at the middle of each edge, so the first half of the rising
        // edge still has the remainder from the fall before it.
        return Trapezoid::At(phase) + (turns < Width() ? mAfterRise * std::exp(-turns / mTurns)
                                                       : mAfterFall * std::exp((Width() - turns) / mTurns));
    }
    double Ripple(double turns) const override {
        const double whole = std::floor(turns), part = turns - whole;
        const auto area = [this](double start, double way) { return start * mTurns * (1 - std::exp(-way / mTurns)); };
        // The integral of each exponential up to this phase; the one after the fall joins only
        // once the phase has passed the falling edge.
        double sum = area(mAfterRise, std::min(part, Width()));
        if (part > Width()) sum += area(mAfterFall, part - Width());
        return Trapezoid::Ripple(turns) + sum;  // whole periods add nothing
    }

private:
    double mTurns, mAfterRise, mAfterFall;
};

SignalPtr Trapezoid::Creeping(double part, double seconds) const {
    // The exponentials start abruptly in the middle of an edge, which is close enough only if the
    // edge takes at most a twentieth of their time constant. For longer edges the caller gets
    // null.
    if (mShape.edge > seconds / 20) return nullptr;
    return std::make_shared<CreepingTrapezoid>(*this, mSwing, part, seconds);
}

// Straight lines between values that stand 2.56 ns apart.
class Noise : public Signal {
public:
    Noise(double vpp, double offset, std::uint64_t seed) : mAmplitude(vpp / 2), mOffset(offset), mSeed(seed) {}

    double Level(Time t) const override {
        const std::int64_t knot = t >> knotBits;
        return Between(t, Value(knot), Value(knot + 1));
    }

    Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const override {
        const double sign = direction == Direction::rising ? 1 : -1;
        // Falling is searched as rising with all values mirrored. The random values are taken to
        // lie within -1 and 1, so a threshold at or beyond those bounds is never reached.
        const double wanted = sign * (threshold - mOffset) / mAmplitude;
        if (!(std::abs(wanted) < 1)) return never;
        // The level must first be below the threshold: a signal that already stands above it has
        // to go back before it can cross.
        bool before = sign * (Level(t) - mOffset) / mAmplitude < wanted;
        for (std::int64_t knot = (t >> knotBits) + 1; ((knot - 1) << knotBits) < limit; ++knot) {
            // Rows whose highest value stays below the threshold are passed over whole, since
            // straight lines don't go beyond their knots. `before` remains true across them, and
            // the loop's own increment leads to the next row.
            if (knot % rowLength == 0 && Beyond(knot / rowLength, sign, wanted, before)) {
                knot += rowLength - 1;
                continue;
            }
            const double value = sign * Value(knot);
            if (before && value >= wanted) {
                const double start = sign * Value(knot - 1), part = (wanted - start) / (value - start);
                // From 0.2 to 0.6 with a threshold of 0.3, part is 0.25 and the crossing comes
                // 2048 of 8192 ticks after the knot. Rounding up puts it at or after the
                // threshold.
                const Time at = ((knot - 1) << knotBits) + static_cast<Time>(std::ceil(part * (Time{1} << knotBits)));
                // The line may have begun before t, so t + 1 keeps the result later than t.
                return at <= limit ? std::max(at, t + 1) : never;
            }
            before = value < wanted;
        }
        return never;
    }

    Range Extremes(Time from, Time to) const override {
        double min = std::min(Level(from), Level(to)), max = std::max(Level(from), Level(to));
        const std::int64_t last = to >> knotBits;
        // Between knots the line is straight, so only the knots and the two ends can be extremes.
        // A row that lies wholly inside gives its stored minimum and maximum at once.
        for (std::int64_t knot = (from >> knotBits) + 1; knot <= last; ++knot) {
            double low = Value(knot), high = low;
            if (knot % rowLength == 0 && knot + rowLength <= last) {
                // With more than 4096 rows to go, the full range that the noise can have is
                // returned without looking, which bounds the work.
                if (last - knot > 4096 * rowLength) return {mOffset - mAmplitude, mOffset + mAmplitude};
                const NoiseRow& row = Row(knot / rowLength);
                low = row.min, high = row.max;
                knot += rowLength - 1;
            }
            min = std::min(min, mOffset + mAmplitude * low);
            max = std::max(max, mOffset + mAmplitude * high);
        }
        return {min, max};
    }

    double Average(Time from, Time to) const override {
        constexpr int kPoints = 16;
        // Beyond 1024 knots the average is taken to be the offset. Shorter times are estimated
        // from 16 evenly spaced levels, not integrated.
        if (to - from > (Time{kPoints} << knotBits) * 64) return mOffset;
        double sum = 0;
        for (int i = 0; i < kPoints; ++i) sum += Level(from + (to - from) / kPoints * i);
        return sum / kPoints;
    }

    double Mean() const override { return mOffset; }
    double Period() const override { return 0; }

    bool Levels(const Instants& times, LevelRow& levels) const override {
        const NoiseRow* row = nullptr;
        std::int64_t number = 0;
        for (int k = 0; k < rowLength; ++k) {
            const Time t = times.At(k);
            const std::int64_t knot = t >> knotBits, place = knot & (rowLength - 1);
            // The row is looked up again only when the knot has moved to another one. Shifting by
            // 6 and masking with rowLength - 1 fit together only for a rowLength of 64.
            if (!row || knot >> 6 != number) row = &Row(number = knot >> 6);
            // The last knot of a row needs the first value of the following one. `row` is still
            // read after that lookup, so the reference from NoiseRowAt has to outlast another
            // call.
            const float next = place + 1 < rowLength ? row->values[place + 1] : static_cast<float>(Value(knot + 1));
            levels[k] = static_cast<float>(Between(t, row->values[place], next));
        }
        return false;
    }

    SignalPtr Limited(double bandwidth) const override {
        // The power of noise goes with the bandwidth and its voltage with the square root: 25 MHz
        // leaves half. From 100 MHz on nothing is taken away. The seed stays, so the waveform
        // keeps its course.
        const double part = std::min(1.0, std::sqrt(bandwidth / 100e6));
        return std::make_shared<Noise>(2 * mAmplitude * part, mOffset, mSeed);
    }
    SignalPtr Above(double) const override { return std::make_shared<Noise>(2 * mAmplitude, 0, mSeed); }

private:
    static constexpr int knotBits = 13;

    double Between(Time t, double value, double next) const {
        const double part = static_cast<double>(t & ((Time{1} << knotBits) - 1)) * (1.0 / (Time{1} << knotBits));
        return mOffset + mAmplitude * (value + (next - value) * part);
    }

    const NoiseRow& Row(std::int64_t row) const { return NoiseRowAt(NoiseKind::normal, mSeed, row); }
    double Value(std::int64_t knot) const { return Row(knot >> 6).values[knot & (rowLength - 1)]; }

    // No value of the row can end the search.
    bool Beyond(std::int64_t row, double sign, double wanted, bool before) const {
        const NoiseRow& values = Row(row);
        // Mirrored for a falling search, the highest value is the negated minimum.
        return before && (sign > 0 ? values.max : -values.min) < wanted;
    }

    double mAmplitude, mOffset;
    std::uint64_t mSeed;
};

class Scaled : public Signal {
public:
    Scaled(SignalPtr signal, const Scaling& scaling) : mSignal(std::move(signal)), mScaling(scaling) {
        // Noise has the period 0 and a constant 1, so neither has a usable length, and a
        // millisecond stands in for it.
        const Time length = mSignal->Period() > 1 ? static_cast<Time>(mSignal->Period()) : millisecond;
        mClips = IsClipped(mSignal->Extremes(0, length));
        // Clipping shifts the mean, so it has to be measured on the clipped levels; otherwise gain
        // and shift apply to the mean exactly.
        mMean = mClips ? MeanOf(0, length) : At(mSignal->Mean());
    }

    double Level(Time t) const override { return At(mSignal->Level(t)); }
    Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const override {
        if (!Crosses(mScaling.limits, threshold, direction)) return never;
        // The threshold is taken back to the inner signal: with a gain of 2 and a shift of 1, 3 V
        // becomes 1 V. The direction is passed on unchanged, and Extremes keeps min as min, so the
        // gain must be positive.
        return mSignal->NextCrossing(t, (threshold - mScaling.shift) / mScaling.gain, direction, limit);
    }
    Range Extremes(Time from, Time to) const override {
        const Range range = mSignal->Extremes(from, to);
        return {At(range.min), At(range.max)};
    }
    double Average(Time from, Time to) const override {
        // Only a stretch that really touches the limits is sampled; elsewhere the inner average
        // can be scaled, which is faster and more exact.
        return mClips && IsClipped(mSignal->Extremes(from, to)) ? MeanOf(from, to) : At(mSignal->Average(from, to));
    }
    double Mean() const override { return mMean; }
    double Period() const override { return mSignal->Period(); }
    bool Levels(const Instants& times, LevelRow& levels) const override {
        const bool alike = mSignal->Levels(times, levels);
        const auto gain = static_cast<float>(mScaling.gain), shift = static_cast<float>(mScaling.shift);
        const auto lowest = static_cast<float>(mScaling.limits.min), highest = static_cast<float>(mScaling.limits.max);
        if (alike) {
            levels[0] = std::clamp(levels[0] * gain + shift, lowest, highest);
        } else {
            for (float& level : levels) level = std::clamp(level * gain + shift, lowest, highest);
        }
        return alike;
    }
    SignalPtr Limited(double bandwidth) const override { return MakeScaled(mSignal->Limited(bandwidth), mScaling); }
    SignalPtr Creeping(double part, double seconds) const override {
        const SignalPtr signal = mClips ? nullptr : mSignal->Creeping(part, seconds);
        return signal ? MakeScaled(signal, mScaling) : nullptr;
    }
    // What is clipped keeps its shape.
    SignalPtr Above(double corner) const override {
        // The clipped signal isn't filtered, whatever the corner: a copy of it is wrapped once
        // more and moved by its mean, so that it lies around 0.
        if (mClips) return MakeScaled(std::make_shared<Scaled>(*this), {.shift = -mMean});
        // The shift is left out, since a constant part doesn't pass a high-pass.
        return MakeScaled(mSignal->Above(corner), {.gain = mScaling.gain});
    }

private:
    double At(double volts) const {
        return std::clamp(volts * mScaling.gain + mScaling.shift, mScaling.limits.min, mScaling.limits.max);
    }
    bool IsClipped(const Range& range) const {
        return range.min * mScaling.gain + mScaling.shift < mScaling.limits.min ||
               range.max * mScaling.gain + mScaling.shift > mScaling.limits.max;
    }
    double MeanOf(Time from, Time to) const {
        LevelRow levels;
        const Time step = std::max<Time>((to - from) / rowLength, 1);
        // Samples the middle of each of rowLength equal pieces. The constructor calls this too,
        // which works because Levels needs just mSignal and mScaling, both set by then.
        if (Levels({from + step / 2, step}, levels)) return levels[0];
        double sum = 0;
        for (const float level : levels) sum += level;
        return sum / rowLength;
    }

    SignalPtr mSignal;
    Scaling mScaling;
    bool mClips = false;
    double mMean = 0;
};

}  // namespace

SignalPtr MakeConstant(double volts) {
    return std::make_shared<Constant>(volts);
}

SignalPtr MakeSine(const SineShape& shape) {
    // Without a swing or a frequency there is nothing to repeat, and CrossingAt and Above would
    // divide by 0. The negated test sends NaN here as well.
    if (!(shape.vpp > 0 && shape.frequency > 0)) return MakeConstant(shape.offset);
    return std::make_shared<Sine>(shape);
}

SignalPtr MakeTrapezoid(const TrapezoidShape& shape) {
    // A trapezoid whose high isn't above its low becomes a constant at low, so mSwing is positive
    // wherever it divides.
    if (!(shape.high > shape.low && shape.frequency > 0)) return MakeConstant(shape.low);
    return std::make_shared<Trapezoid>(shape);
}

SignalPtr MakeNoise(double vpp, double offset, std::uint64_t seed) {
    if (!(vpp > 0)) return MakeConstant(offset);
    return std::make_shared<Noise>(vpp, offset, seed);
}

SignalPtr MakeScaled(SignalPtr signal, const Scaling& scaling) {
    return std::make_shared<Scaled>(std::move(signal), scaling);
}

}  // namespace board
