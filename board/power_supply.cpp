/*
 * Plays a supply as six signals against time and gives them to the patch panel, with a seventh
 * derived from the wave generator. A command goes through Set, which tries the values on a copy,
 * has Add note a switching or a change of load, and calls Connect. Connect keeps nothing: it
 * builds all signals anew from the present values, the state before the first event and the events
 * in order. A changed value therefore alters earlier events of the drawing too. Course strings the
 * pieces together, and Mains and MakeSwitched draw the repeating ones.
 */
#include "board/power_supply.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

#include "board/composed_signal.h"
#include "board/input_signals.h"

namespace board {

namespace {

const Attach<PowerSupply> attach;

const InputSignals signals{{.word = "mainsvoltage", .output = Output::mainsVoltage},
                           {.word = "mainscurrent", .output = Output::mainsCurrent},
                           {.word = "switchvoltage", .output = Output::switchVoltage},
                           {.word = "switchcurrent", .output = Output::switchCurrent},
                           {.word = "outputvoltage", .output = Output::supplyVoltage},
                           {.word = "outputcurrent", .output = Output::supplyCurrent},
                           {.word = "rejected", .output = Output::rejected}};

// Set and Help both walk the rows through the member pointer, so a new value needs just its field
// and a row. The limits include their ends.
struct Row {
    const char* name;
    double SupplyValues::*value;
    double lowest, highest;
};
constexpr Row rows[] = {
    {"mains", &SupplyValues::mains, 0, 700},
    {"freq", &SupplyValues::frequency, 1, 1000},
    {"current", &SupplyValues::current, 0, 500},
    {"lag", &SupplyValues::lag, -180, 180},
    {"switch", &SupplyValues::switching, 100, 100e6},
    {"duty", &SupplyValues::duty, 0.1, 99.9},
    {"swing", &SupplyValues::swing, 0, 50},
    {"swingfreq", &SupplyValues::swingFrequency, 1, 10e6},
    {"bus", &SupplyValues::bus, 0, 1000},
    {"peak", &SupplyValues::peak, 0, 500},
    {"edge", &SupplyValues::edge, 1e-10, 1e-3},
    {"rds", &SupplyValues::rds, 0, 100},
    {"output", &SupplyValues::output, -500, 500},
    {"ripple", &SupplyValues::ripple, 0, 50},
    {"load", &SupplyValues::load, 0, 500},
    {"rejection", &SupplyValues::rejection, 0, 140},
    {"corner", &SupplyValues::corner, 0.1, 100e6},
    {"inrush", &SupplyValues::inrush, 0, 1000},
    {"start", &SupplyValues::start, 0, 10},
    {"rise", &SupplyValues::rise, 1e-6, 10},
    {"hold", &SupplyValues::hold, 0, 10},
    {"fall", &SupplyValues::fall, 1e-6, 10},
    {"dip", &SupplyValues::dip, 0, 100},
    {"recover", &SupplyValues::recover, 1e-8, 0.1},
};

// How far ahead of the command an event is at least.
constexpr Time shortly = 50 * millisecond;
constexpr double inrushLasts = 0.01;
constexpr int mostCycles = 10'000, cyclePoints = 2000;
// With more events than this, Add folds the oldest one into the starting state.
constexpr std::size_t mostEvents = 8;

// One signal after the other. What was to come after a new one's start doesn't.
class Course {
public:
    // The first part starts at 0 and is never dropped, so Whole has something to begin with.
    explicit Course(SignalPtr first) { mParts.push_back({0, std::move(first)}); }
    // Drops the parts that start at or after the new one, which also keeps the times rising. With
    // a ramp at 100 ms and a steady level at 110 ms, a part at 105 ms removes the steady level and
    // cuts the ramp short.
    void Go(Time at, SignalPtr signal) {
        while (mParts.size() > 1 && mParts.back().at >= at) mParts.pop_back();
        mParts.push_back({at, std::move(signal)});
    }
    SignalPtr Whole() const {
        SignalPtr whole = mParts.front().signal;
        for (std::size_t i = 1; i < mParts.size(); ++i) whole = MakeThen(whole, mParts[i].at, mParts[i].signal);
        return whole;
    }

private:
    struct Part {
        Time at;
        SignalPtr signal;
    };
    std::vector<Part> mParts;
};

// A straight line from one level to another one. It must be left at its end.
SignalPtr MakeRamp(double from, double to, double seconds, Time start) {
    // The drawing is a thousandth longer than the line, 10.01 ms for 10 ms, so that the end level
    // is reached before it begins anew. Connect lets the next part take over at that end.
    return MakeDrawn({{0, from}, {seconds, to}}, seconds * 1.001, start);
}

// The mains' place is always that of the board's clock, so that voltage and current never drift apart.
class Mains {
public:
    // Holds a reference, so the values must outlive it. The seconds are taken from the period in
    // whole ticks, and a drawn cycle thus lasts as long as the ticks say.
    explicit Mains(const SupplyValues& values)
        : mValues(values), mPeriod(FromSeconds(1 / values.frequency)), mSeconds(Seconds(mPeriod)) {}

    // The value is rms, the drawing needs the peak: 230 V give 325 V.
    SignalPtr Voltage() const {
        return Draw([this](double turns) {
            return mValues.mains * std::numbers::sqrt2 * std::sin(2 * std::numbers::pi * turns);
        });
    }
    SignalPtr Current() const {
        return Draw([this](double turns) { return CurrentAt(turns); });
    }
    // From `at` on, for Settling() seconds: its amplitude nears the normal one.
    SignalPtr Inrush(Time at) const {
        const double normal = mValues.current * std::numbers::sqrt2;
        // The drawing starts at `at`, but the mains run with the board's clock. The part of a
        // period that has passed by then is added, so that the later change to the normal current
        // makes no jump.
        const double turnsBefore = static_cast<double>(at % mPeriod) / static_cast<double>(mPeriod);
        // Rounded up to whole periods, so that the drawing doesn't begin anew within the settling
        // time: 0.1 s at 45 Hz is 4.5 periods, which makes 5.
        const int periods = static_cast<int>(std::ceil(Settling() / mSeconds));
        // At most 20000 points. Above ten periods they share them, so at 1000 Hz a period gets
        // about 200 instead of 2000.
        const int count = std::min(periods * cyclePoints, 10 * cyclePoints);
        std::vector<Point> points;
        for (int i = 0; i < count; ++i) {
            const double turns = static_cast<double>(i) * periods / count, seconds = turns * mSeconds;
            // The amplitude starts at the inrush value, which is a peak and not rms, and nears the
            // normal one. After ten time constants e^-10, less than a ten-thousandth of the
            // difference, is left.
            const double more = (mValues.inrush - normal) * std::exp(-seconds / inrushLasts);
            const double shape = ShapeAt(turnsBefore + turns);
            points.push_back({seconds, shape * (normal + more)});
        }
        return MakeDrawn(std::move(points), periods * mSeconds, at);
    }
    static double Settling() { return 10 * inrushLasts; }
    // The positive peak of the voltage in the next period, not the nearest one: with 20 ms to a
    // period, 3 ms gives 25 ms.
    Time PeakAfter(Time t) const { return (t / mPeriod + 1) * mPeriod + mPeriod / 4; }

private:
    template <class F>
    SignalPtr Draw(F at) const {
        // One period without its end point, since that is the first point of the next round.
        std::vector<Point> points;
        for (int i = 0; i < cyclePoints; ++i) {
            const double turns = static_cast<double>(i) / cyclePoints;
            points.push_back({turns * mSeconds, at(turns)});
        }
        return MakeDrawn(std::move(points), mSeconds);
    }
    // With an amplitude of 1.
    double ShapeAt(double turns) const {
        // A positive lag makes the current later: 90 degrees are a quarter of a turn. Harmonics
        // multiply the shifted angle, so the shape moves as a whole. Entries 0 and 1 of the array
        // are not used.
        const double angle = 2 * std::numbers::pi * (turns - mValues.lag / 360);
        double level = std::sin(angle);
        for (std::size_t n = 2; n < mValues.harmonics.size(); ++n)
            if (mValues.harmonics[n] != 0)
                level += mValues.harmonics[n] / 100 * std::sin(static_cast<double>(n) * angle);
        return level;
    }
    double CurrentAt(double turns) const { return mValues.current * std::numbers::sqrt2 * ShapeAt(turns); }

    const SupplyValues& mValues;
    Time mPeriod;
    double mSeconds;
};

// The number of cycles in a drawing. 100 kHz with a swing of 1 kHz takes 100; at 3 kHz it would be
// 33.3 and becomes 33, so the swing is then a little faster than asked for. Without a swing one
// cycle is enough.
int SwitchCycles(const SupplyValues& values) {
    return values.swing == 0 ? 1 : static_cast<int>(std::lround(values.switching / values.swingFrequency));
}

// Between two levels, with straight edges of the same time for both signals. A swing repeats after whole cycles.
SignalPtr MakeSwitched(const SupplyValues& values, double off, double on) {
    const int cycles = SwitchCycles(values);
    const double period = 1 / values.switching;
    std::vector<Point> points;
    for (int i = 0; i < cycles; ++i) {
        const double part = values.duty + values.swing * std::sin(2 * std::numbers::pi * i / cycles);
        const double start = i * period, end = start + part / 100 * period;
        // Both edges begin at the switching moment. With 100 kHz, 40 % and 200 ns the level is on
        // from 0.2 to 4 us and off again from 4.2 us. Check has made sure that these times rise.
        points.insert(points.end(), {{start, off}, {start + values.edge, on}, {end, on}, {end + values.edge, off}});
    }
    return MakeDrawn(std::move(points), cycles * period);
}

void Check(const SupplyValues& values) {
    // The shortest on or off time of the whole swing: 40 % at 100 kHz gives 4 us, far more than an
    // edge of 200 ns. A swing as large as the duty cycle brings it to 0 or less and fails here as
    // well.
    const double least = std::min(values.duty - values.swing, 100 - values.duty - values.swing) / 100;
    if (least / values.switching <= values.edge)
        throw CommandError("the switch must be on and off for longer than an edge takes, 1/switch x duty");
    // Four points to a cycle, so the upper limit keeps a drawing at 40000 points.
    if (values.swing != 0 && (SwitchCycles(values) < 4 || SwitchCycles(values) > mostCycles))
        throw CommandError("swingfreq must be from switch/10000 to switch/4");
}

std::string Help() {
    std::string text = "supply off | on |";
    const SupplyValues normal;
    for (const Row& row : rows) {
        std::string number = std::to_string(normal.*row.value);
        // Six decimals would show 200e-9 as zero, hence the short form, 2e-07. Other numbers lose
        // their trailing zeros and then a bare point: 12.000000 becomes 12, 0.050000 becomes 0.05.
        if (normal.*row.value != 0 && normal.*row.value < 1e-3) {
            char small[32];
            std::snprintf(small, sizeof small, "%g", normal.*row.value);
            number = small;
        } else {
            number.erase(number.find_last_not_of('0') + 1);
            if (number.back() == '.') number.pop_back();
        }
        text += std::string(" ") + row.name + "=" + number;
    }
    return text + " h2=0 to h40=0 (%)";
}

}  // namespace

PowerSupply::PowerSupply(Board& board) : mBoard(board), mPanel(board.Get<PatchPanel>()) {
    board.OnCommand("supply", Help(), [this](Command& command) { return Set(command); });
    // Gives the panel its signals before any command has come.
    Connect();
}

std::string PowerSupply::Set(Command& command) {
    const bool off = command.Takes("off"), on = !off && command.Takes("on");
    // All is read into a copy and checked before mValues changes, so an error in the command
    // leaves the supply as it was.
    SupplyValues values = mValues;
    for (const Row& row : rows)
        values.*row.value = command.Number(row.name, values.*row.value, row.lowest, row.highest);
    for (std::size_t n = 2; n < values.harmonics.size(); ++n)
        values.harmonics[n] = command.Number("h" + std::to_string(n), values.harmonics[n], 0, 1000);
    command.Done();
    Check(values);
    const bool newLoad = values.load != mValues.load;
    // Must come before Add, which reckons the length of an event from mValues.
    mValues = values;
    // At rest the new state holds from the beginning and the earlier events are forgotten. With
    // neither word the supply stays on or off as it was.
    if (command.AtRest()) {
        mIsOn = mWasOn = !off && (on || mIsOn);
        mFirstLoad = values.load;
        // Switching to the present state is no event, though a new load given with it still is.
        // When both change, the switching event carries the load.
        mEvents.clear();
    } else if ((off || on) && on != mIsOn) {
        Add(on ? Happening::on : Happening::off, values.load);
        mIsOn = on;
    } else if (newLoad) {
        Add(Happening::load, values.load);
    }
    Connect();
    return "";
}

void PowerSupply::Add(Happening what, double load) {
    if (mEvents.size() == mostEvents) {
        // What the oldest event led to becomes the state before all others. A change of load says
        // nothing about on or off, so that part stays.
        mWasOn = mEvents[0].what == Happening::load ? mWasOn : mEvents[0].what == Happening::on;
        mFirstLoad = mEvents[0].load;
        mEvents.erase(mEvents.begin());
    }
    Time at = mBoard.Now() + shortly, lasts = 0;
    if (!mEvents.empty()) at = std::max(at, mEvents.back().end);  // one after the other
    if (what == Happening::load) {
        // Twenty time constants, 1 ms for 50 us; the dip is practically gone by then.
        lasts = FromSeconds(20 * mValues.recover);
    } else {
        at = Mains(mValues).PeakAfter(at);
        // Switching on is over when both the inrush has settled and the output is up: by default
        // the longer of 100 and 60 ms.
        lasts = FromSeconds(what == Happening::on ? std::max(Mains::Settling(), mValues.start + mValues.rise)
                                                  : mValues.hold + mValues.fall);
    }
    mEvents.push_back({what, at, at + lasts, load});
}

void PowerSupply::Connect() {
    const SupplyValues& v = mValues;
    const Mains mains(v);
    const SignalPtr nothing = MakeConstant(0);
    const SignalPtr voltage = mains.Voltage(), current = mains.Current();
    // Both come from the same duty cycle and edges, so voltage and current change together. While
    // on, the switch shows what its resistance drops: 2 A x 0.1 ohm = 0.2 V.
    const SignalPtr switchVoltage = MakeSwitched(v, v.bus, v.peak * v.rds), switchCurrent = MakeSwitched(v, 0, v.peak);
    // The ripple has twice the switching frequency and lies evenly around the output: 11.975 to
    // 12.025 V at 200 kHz by default.
    const SignalPtr output = v.ripple == 0 ? MakeConstant(v.output)
                                           : MakeTrapezoid({.frequency = 2 * v.switching,
                                                            .low = v.output - v.ripple / 2,
                                                            .high = v.output + v.ripple / 2,
                                                            .edge = 1});
    const auto first = [&](const SignalPtr& signal) { return Course(mWasOn ? signal : nothing); };
    Course mainsVoltage = first(voltage), mainsCurrent = first(current), switchedVoltage = first(switchVoltage),
           switchedCurrent = first(switchCurrent), outputVoltage = first(output),
           outputCurrent = first(MakeConstant(mFirstLoad));

    // Followed through the events, since what an event draws hangs on the state it finds.
    bool isOn = mWasOn;
    double load = mFirstLoad;
    for (const Event& event : mEvents) {
        const Time at = event.at;
        if (event.what == Happening::on) {
            // The mains voltage and the inrush begin at once; the switch and the output wait for
            // the start time.
            const Time starts = at + FromSeconds(v.start), up = starts + FromSeconds(v.rise);
            mainsVoltage.Go(at, voltage);
            mainsCurrent.Go(at, mains.Inrush(at));
            mainsCurrent.Go(at + FromSeconds(Mains::Settling()), current);
            switchedVoltage.Go(starts, switchVoltage);
            switchedCurrent.Go(starts, switchCurrent);
            outputVoltage.Go(starts, MakeRamp(0, v.output, v.rise, starts));
            outputVoltage.Go(up, output);
            outputCurrent.Go(starts, MakeRamp(0, event.load, v.rise, starts));
            outputCurrent.Go(up, MakeConstant(event.load));
            isOn = true;
        } else if (event.what == Happening::off) {
            // The input is dead at once, but switch and output go on for the hold time, 20 ms by
            // default, and then the output falls.
            const Time falls = at + FromSeconds(v.hold), down = falls + FromSeconds(v.fall);
            mainsVoltage.Go(at, nothing);
            mainsCurrent.Go(at, nothing);
            switchedVoltage.Go(falls, nothing);
            switchedCurrent.Go(falls, nothing);
            outputVoltage.Go(falls, MakeRamp(v.output, 0, v.fall, falls));
            outputVoltage.Go(down, nothing);
            // From the load before this event, which is what flowed until now.
            outputCurrent.Go(falls, MakeRamp(load, 0, v.fall, falls));
            outputCurrent.Go(down, nothing);
            isOn = false;
        } else if (isOn) {
            // Long after it has come back, so that the mean stays where it was.
            const double whole = 2000 * v.recover, dip = event.load > load ? -v.dip : v.dip;
            std::vector<Point> points;
            // 400 points, 20 to a time constant, bring the line to e^-20; from there it is drawn
            // at exactly 0.
            for (int i = 0; i < 400; ++i) points.push_back({i * v.recover / 20, dip * std::exp(-i / 20.0)});
            points.insert(points.end(), {{20 * v.recover, 0}, {whole * 0.9999, 0}});
            outputVoltage.Go(at, MakeSum(output, MakeDrawn(std::move(points), whole, at)));
            outputVoltage.Go(at + FromSeconds(whole * 0.9998), output);  // before the drawing begins anew
            outputCurrent.Go(at, MakeConstant(event.load));
        }
        // Also when the supply is off and nothing was drawn.
        load = event.load;
    }

    mPanel.SetOutput(Output::mainsVoltage, mainsVoltage.Whole());
    mPanel.SetOutput(Output::mainsCurrent, mainsCurrent.Whole());
    mPanel.SetOutput(Output::switchVoltage, switchedVoltage.Whole());
    mPanel.SetOutput(Output::switchCurrent, switchedCurrent.Whole());
    mPanel.SetOutput(Output::supplyVoltage, outputVoltage.Whole());
    mPanel.SetOutput(Output::supplyCurrent, outputCurrent.Whole());
    mPanel.DeriveOutput(Output::rejected, Output::wavegen,
                        [corner = v.corner, left = std::pow(10, -v.rejection / 20)](const SignalPtr& generator) {
                            return MakeScaled(generator->Above(corner), {.gain = left});
                        });
}

}  // namespace board
