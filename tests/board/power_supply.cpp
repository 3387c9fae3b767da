/*
 * Runs supply lines on a powered board and measures the signals that come out: harmonics of the
 * mains, losses of the switch, the course of switching off and on, and the rejection of a
 * disturbance. Supply stops the board's clock, so time moves only where a test calls Advance, and
 * signals can be asked about times still to come. Its helpers read the outputs of the patch panel
 * directly. What a line sets stays for the lines after it in the same test.
 */
#include "board/power_supply.h"

#include <cmath>
#include <complex>
#include <numbers>
#include <vector>

#include "powered_board.h"

using namespace board;

namespace {

struct Supply : PoweredBoard {
    Supply() {
        // Locked because the powered board has a thread of its own.
        const auto lock = board::Lock();
        board::Powered()->SetClockSpeed(0);
    }
    void Advance(Time time) const {
        const auto lock = board::Lock();  // the board's own thread looks after what is due, too
        board::Powered()->Advance(time);
    }
    const SignalPtr& At(Output output) const { return board::Powered()->Get<PatchPanel>().At(output); }

    // The nth harmonic's amplitude, with its phase against the mains.
    std::complex<double> Harmonic(Output output, int n, double frequency, Time start) const {
        // One period is cut into 20,000 points, which leaves 500 for a turn of the 40th harmonic.
        constexpr int count = 20'000;
        std::complex<double> sum;
        for (int i = 0; i < count; ++i) {
            const double turns = static_cast<double>(i) / count;
            const Time t = start + FromSeconds(turns / frequency);
            sum += At(output)->Level(t) * std::polar(1.0, -2 * std::numbers::pi * n * turns);
        }
        // The mean of a sine times the turning pointer is half its amplitude at a quarter turn
        // back. The 2 restores the amplitude and the factor i the quarter turn, so a sine that
        // begins at start comes out real and positive.
        return sum * 2.0 / double(count) * std::complex<double>(0, 1);
    }
    // The first time from now on at which the output has passed a level.
    Time Pass(Output output, double level, Direction direction) const {
        // Searches from the board's present, not from time 0, and gives never when nothing crosses
        // within two seconds.
        const Time now = board::Powered()->Now();
        return At(output)->NextCrossing(now, level, direction, now + 2 * second);
    }
};

}  // namespace

TEST_CASE("the mains have the harmonics and the lag that were asked for, hours later as well") {
    const Supply supply;
    REQUIRE(supply.Run("supply mains=120 freq=60 current=2 lag=30 h3=20 h40=1.5") == "ok");
    const Time period = FromSeconds(1 / 60.0);
    // Two million periods of 1/60 s are more than nine hours. A phase that gathers rounding errors
    // would show there. The start has to be a whole number of periods, or the phases would be
    // turned.
    for (const Time start : {Time{0}, period * 2'000'000}) {
        const auto voltage = supply.Harmonic(Output::mainsVoltage, 1, 60, start);
        const auto current = supply.Harmonic(Output::mainsCurrent, 1, 60, start);
        CHECK(std::abs(voltage) == doctest::Approx(120 * std::numbers::sqrt2).epsilon(0.001));
        CHECK(std::abs(current) == doctest::Approx(2 * std::numbers::sqrt2).epsilon(0.001));
        // The angle is that of the voltage against the current, so a current that lags gives a
        // positive one.
        CHECK(std::arg(voltage / current) * 180 / std::numbers::pi == doctest::Approx(30).epsilon(0.001));
        // Harmonics are given in percent of the fundamental: h3=20 is 0.2 of it. The fifth wasn't
        // asked for and has to be absent.
        for (const auto& [n, part] : {std::pair{3, 0.2}, {40, 0.015}, {5, 0.0}})
            CHECK(std::abs(supply.Harmonic(Output::mainsCurrent, n, 60, start)) ==
                  doctest::Approx(part * 2 * std::numbers::sqrt2).epsilon(0.002));
    }
}

TEST_CASE("the switch loses what its edges and its resistance take") {
    const Supply supply;
    for (const auto& [line, bus, peak, edge, ohms, on, frequency] :
         {std::tuple{"supply bus=100", 100.0, 2.0, 200e-9, 0.1, 4e-6, 100e3},
          std::tuple{"supply bus=60 peak=5 edge=50e-9 rds=0.02 duty=30 switch=250e3", 60.0, 5.0, 50e-9, 0.02, 1.2e-6,
                     250e3}}) {
        REQUIRE(supply.Run(line) == "ok");
        const Time step = nanosecond / 2;
        double energy = 0;
        for (Time t = 0; t < FromSeconds(1 / frequency); t += step)
            energy +=
                supply.At(Output::switchVoltage)->Level(t) * supply.At(Output::switchCurrent)->Level(t) * Seconds(step);
        // While voltage and current cross in straight lines, one edge takes U * I * t / 6, and a
        // period has two. For the first line that is 100 * 2 * 200 ns / 3 = 13.3 uJ, and the
        // resistance adds 2 * 2 * 0.1 * 4 us = 1.6 uJ.
        const double crossing = bus * peak * edge / 3, conduction = peak * peak * ohms * on;
        CHECK(energy == doctest::Approx(crossing + conduction).epsilon(0.01));
    }
    REQUIRE(supply.Run("supply duty=40 swing=5 swingfreq=1e3 switch=100e3") == "ok");
    double shortest = 1, longest = 0;
    const SignalPtr& current = supply.At(Output::switchCurrent);
    // Steps from pulse to pulse over two turns of the 1 kHz swing. The peak of 5 A from the line
    // before still holds, so 2.5 A is half height. Widths are in parts of the 10 us period: a duty
    // of 40 that swings by 5 runs from 0.35 to 0.45.
    for (Time t = 0; t < 2 * millisecond;) {
        const Time up = current->NextCrossing(t, 2.5, Direction::rising, second);
        t = current->NextCrossing(up, 2.5, Direction::falling, second);
        shortest = std::min(shortest, Seconds(t - up) * 100e3);
        longest = std::max(longest, Seconds(t - up) * 100e3);
    }
    CHECK(shortest == doctest::Approx(0.35).epsilon(0.002));
    CHECK(longest == doctest::Approx(0.45).epsilon(0.002));
}

TEST_CASE("switching off and on and another load happen once, soon, one after the other") {
    const Supply supply;
    const auto& out = Output::supplyVoltage;
    REQUIRE(supply.Run("supply ripple=0 current=2 inrush=12 hold=0.03") == "ok");
    REQUIRE(supply.Run("supply off") == "ok");
    const Time ends = supply.Pass(Output::mainsVoltage, 100, Direction::falling);
    // 1.2 V is a tenth of the 12 V output.
    const Time left = supply.Pass(out, 1.2, Direction::falling);
    CHECK(supply.At(Output::mainsVoltage)->Level(ends - 1) > 0);
    REQUIRE(left != never);

    REQUIRE(supply.Run("supply on") == "ok");  // while it still falls
    const Time up = supply.Pass(out, 10.8, Direction::rising);
    REQUIRE(up != never);
    // The output reaches nine tenths, 10.8 V, 59 ms after the mains return, so the moment of
    // return is found by counting back from there.
    const Time begins = up - FromSeconds(0.059);
    const SignalPtr& mains = supply.At(Output::mainsVoltage);
    // The order to switch on came during the fall, and it has to wait until the fall is over.
    CHECK(begins > left);
    CHECK(mains->Level(begins - microsecond) == 0);
    // The mains come back at the peak of the wave, 230 * 1.414 = 325 V, not at a zero crossing.
    CHECK(mains->Level(begins + microsecond) == doctest::Approx(230 * std::numbers::sqrt2).epsilon(0.001));
    CHECK(supply.At(Output::mainsCurrent)->Extremes(begins, begins + second).max == doctest::Approx(12).epsilon(0.01));
    // After 0.2 s the inrush is gone and the plain 2 A remain, with their peak of 2.83 A.
    CHECK(supply.At(Output::mainsCurrent)->Extremes(begins + second / 5, begins + second).max ==
          doctest::Approx(2 * std::numbers::sqrt2).epsilon(0.001));
    CHECK(supply.At(out)->Level(left + 2 * millisecond) == 0);  // what was before stays
    CHECK(supply.At(out)->Level(0) == 12);

    // Lets what has been set off so far pass, so that the next searches find only what the new
    // load does.
    supply.Advance(second);
    for (const auto& [load, sign] : {std::pair{"supply on load=8", -1}, {"supply load=1", 1}}) {
        REQUIRE(supply.Run(load) == "ok");
        // More load makes the output dip, less makes it jump up, so the two directions change
        // places.
        const Direction away = sign < 0 ? Direction::falling : Direction::rising;
        const Direction back = sign < 0 ? Direction::rising : Direction::falling;
        const Time leaves = supply.Pass(out, 12 + sign * 0.12, away),
                   returns = supply.Pass(out, 12 + sign * 0.12, back);
        // A step of 0.5 V that dies away with 50 us is down to 0.12 V after 50 us * ln(0.5 / 0.12)
        // = 71 us.
        CHECK(Seconds(returns - leaves) == doctest::Approx(50e-6 * std::log(0.5 / 0.12)).epsilon(0.01));
        CHECK(std::abs(supply.At(out)->Above(10)->Level(returns + 10 * millisecond)) < 0.001);  // an AC coupled input
        const auto later = supply.At(out)->Extremes(returns + millisecond, returns + second);
        CHECK(later.max - later.min < 0.06);  // the ripple alone
        CHECK(supply.At(Output::supplyCurrent)->Level(returns) == (sign < 0 ? 8 : 1));
        supply.Advance(second);
        // Seen from a second later the jump must not come again: it happens once and isn't part of
        // a repeating signal.
        CHECK(supply.Pass(out, 12 + sign * 0.12, away) == never);
    }
}

TEST_CASE("what the supply rejects follows its input, and impossible values are refused") {
    const Supply supply;
    auto& panel = board::Powered()->Get<PatchPanel>();
    // The numbers follow 30 dB + 10 * log10(1 + (1 kHz / f)^2): 3.01 more at 1 kHz and 20.04 more
    // at 100 Hz.
    for (const auto& [frequency, decibels] : {std::pair{100.0, 50.04}, {1e3, 33.01}, {1e5, 30.0}}) {
        // The sine has an amplitude of 1 V, so what is left is the ratio itself. Its offset of 1 V
        // must not get through, or it would swamp the rest.
        panel.SetOutput(Output::wavegen, MakeSine({.frequency = frequency, .vpp = 2, .offset = 1}));
        const double left = supply.At(Output::rejected)->Extremes(0, second).max;
        CHECK(-20 * std::log10(left) == doctest::Approx(decibels).epsilon(0.001));
    }
    for (const char* line : {"supply duty=1", "supply swing=45", "supply swing=5 swingfreq=50e3", "supply h41=3",
                             "supply off on", "supply volts=3"})
        CHECK(supply.Run(line).starts_with("error: "));
    // After the refused lines the first values still hold. The switch is off for 60 % of the time
    // at 100 V and on for 40 % at 2 A * 0.1 ohm = 0.2 V: 60 + 0.08 V.
    CHECK(supply.At(Output::switchVoltage)->Mean() == doctest::Approx(60.08).epsilon(0.001));
}
