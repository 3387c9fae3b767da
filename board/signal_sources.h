#pragma once

// Voltages that are known at every instant. A signal is never stored: whoever needs it asks for its level, for its
// next crossing of a threshold or for its extremes between two times, so a 2 ns pulse costs no more than a sine.
// Signals don't change; a new setting makes a new signal.

#include <array>
#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

#include "board/clock.h"
#include "board/code_vectors.h"

namespace board {

constexpr Time never = std::numeric_limits<Time>::max();

struct Range {
    double min, max;
};

enum class Direction { rising, falling };

// Whether levels in this range can reach a threshold from the other side.
constexpr bool Crosses(const Range& levels, double threshold, Direction direction) {
    return direction == Direction::rising ? levels.min < threshold && levels.max >= threshold
                                          : levels.max > threshold && levels.min <= threshold;
}

// One row of levels in volts, as the sampler takes them.
using LevelRow = std::array<float, rowLength>;

// The times of a row: a step apart, and each one may come later by a number of units, which make less than a step.
struct Instants {
    Time first, step, unit = 0;
    const Chances* late = nullptr;

    Time At(int k) const { return first + k * step + (late ? late->Of(k) * unit : 0); }
    Time Length() const { return step * (late ? rowLength : rowLength - 1); }  // until the last one, at most
};

class Signal {
public:
    virtual ~Signal() = default;

    virtual double Level(Time t) const = 0;

    // The first instant after `t`, and not after `limit`, at which the level has reached the threshold from the
    // other side; never when there is none.
    virtual Time NextCrossing(Time t, double threshold, Direction direction, Time limit) const = 0;

    virtual Range Extremes(Time from, Time to) const = 0;
    virtual double Average(Time from, Time to) const = 0;

    // The mean of all times: what an AC coupled input doesn't see.
    virtual double Mean() const = 0;

    // After this time the signal repeats; 0 for signals that never do. A constant level has 1.
    virtual double Period() const = 0;

    // True when all are alike; then only the first one is written.
    virtual bool Levels(const Instants& times, LevelRow& levels) const = 0;

    // The same signal behind a low-pass, -3 dB at `bandwidth` in Hz.
    virtual std::shared_ptr<const Signal> Limited(double bandwidth) const = 0;

    // Behind a high-pass, -3 dB at `corner` in Hz: without its mean, and smaller the slower it moves.
    virtual std::shared_ptr<const Signal> Above(double corner) const = 0;

    // The last `part` of each step's way comes later, with this time constant; a negative part goes too far first.
    // Only signals with steps can tell; null: it looks as before.
    virtual std::shared_ptr<const Signal> Creeping(double /*part*/, double /*seconds*/) const { return nullptr; }
};

using SignalPtr = std::shared_ptr<const Signal>;

// An open input is a constant 0 V as well.
SignalPtr MakeConstant(double volts);

struct SineShape {
    double frequency = 1000;
    double vpp = 1;
    double offset = 0;
    double phase = 0;  // degrees; 0 rises through the offset at time 0
};
SignalPtr MakeSine(const SineShape& shape);

// Square, triangle and pulse are one trapezoid. It rises through its middle at phase 0.
struct TrapezoidShape {
    double frequency = 1000;
    double low = -0.5, high = 0.5;
    double duty = 0.5;   // part of the period above the middle
    double edge = 1e-9;  // seconds from low to high, and back
    double phase = 0;    // degrees
};
SignalPtr MakeTrapezoid(const TrapezoidShape& shape);

// Straight lines between points, again and again. The points' times rise from 0 to less than the period, and count from
// `start`.
struct Point {
    double seconds, volts;
};
SignalPtr MakeDrawn(std::vector<Point> points, double period, Time start = 0);

// Sync pulses and a simple picture. A positive offset lifts all of it; black is at 0 V without one.
constexpr const char* videoStandards[] = {"ntsc",    "pal",     "pal-m",   "secam",   "480p60",
                                          "567p50",  "720p50",  "720p60",  "1080p24", "1080p25",
                                          "1080p30", "1080p50", "1080p60", "1080i50", "1080i60"};
struct VideoShape {
    int standard = 0;
    double vpp = 1;
    double offset = 0;
    bool positiveSync = false;
};
SignalPtr MakeVideo(const VideoShape& shape);

// Bell-shaped noise of about 100 MHz, the same for the same seed.
SignalPtr MakeNoise(double vpp, double offset, std::uint64_t seed);

// The signal behind a divider or an amplifier, which may shift it and clips it at its limits. The gain is positive.
struct Scaling {
    double gain = 1, shift = 0;
    Range limits{-std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()};
};
SignalPtr MakeScaled(SignalPtr signal, const Scaling& scaling);

}  // namespace board
