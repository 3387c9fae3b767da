// Settings in, volts at the front socket out.

#include <cmath>
#include <functional>
#include <numbers>

#include "hardware/chips/asic_access.h"
#include "hardware/generator/output_stage.h"
#include "hardware/generator/square_templates.h"
#include "registers/interrupts.h"
#include "runtime/file_system.h"
#include "runtime/run_settings.h"
#include "tests/hardware/generator/generating_board.h"

using namespace orvista;
using board::Direction;
using board::Output;

namespace {

constexpr double pi = std::numbers::pi;
// Given as late to the fast squares and pulses, whose shape lags the sync edge by this much.
constexpr double edge = 22.5e-9;  // from the start of an edge's points to its middle

struct tCase {
    const char* name;
    tWavegenSettings settings;
    std::function<double(double)> level;  // in parts of the amplitude around the offset, at 0 to 1 of the period
    double tolerance = 0.05;              // of the amplitude
    double late = 0;                      // seconds from the start of the table to that of the shape
};

// The angle runs from -20 pi to 20 pi over a period. In the middle the quotient would be 0 / 0, so
// its limit of 1 is returned there.
double Sinc(double x) {
    const double angle = 40 * pi * (x - 0.5);
    return std::abs(angle) < 1e-9 ? 1 : std::sin(angle) / angle;
}

std::vector<tCase> Cases() {
    using enum eFgenSig;
    const auto Sine = [](double x) { return std::sin(2 * pi * x) / 2; };
    const auto Square = [](double duty) { return [duty](double x) { return x < duty ? 0.5 : -0.5; }; };
    // Goes from -0.5 up to 0.5 at rise, then back down. With a rise of 1 the second branch, which
    // would divide by zero, is not reached, because the test folds x to below 1 first.
    const auto Ramp = [](double rise) {
        return [rise](double x) { return x < rise ? x / rise - 0.5 : 0.5 - (x - rise) / (1 - rise); };
    };
    const auto Rise = [](double x) { return 0.5 - std::exp(-2 * pi * x); };
    const auto Fall = [Rise](double x) { return -Rise(x); };
    // Almost 0 at both ends and 1 in the middle, so the offset is the foot of the bell and not its
    // centre: amplitude 4 at offset -1.2 goes from -1.2 V to 2.8 V.
    const auto Bell = [](double x) { return std::exp(-std::pow((x - 0.5) * pi * std::numbers::e, 2)); };
    // A pulse is high for its width times the frequency: 3 us at 24 kHz is 0.072 of the period.
    // The square with a duty cycle of 70 is expected low for the first 0.3 and high for the rest.
    // A sinc dips to about -0.217, so the factor 0.8208 makes it about one amplitude high from its
    // lowest point to its peak.
    std::vector<tCase> cases{
        {"square, timed", {.shape = square, .frequency = 12'345, .dutyCycle = 30}, Square(0.3)},
        {"square, slow", {.shape = square, .frequency = 0.1, .dutyCycle = 80}, Square(0.8)},
        {"square, edges",
         {.shape = square, .amplitude = 3, .frequency = 400e3, .dutyCycle = 70},
         [Square](double x) { return -Square(0.3)(x); },
         0.05,
         edge},
        {"square, fastest", {.shape = square, .amplitude = 3, .frequency = 10e6}, Square(0.5), 0.05, edge},
        {"pulse, slow", {.shape = pulse, .frequency = 24e3, .pulseWidth = 3e-6}, Square(0.072)},
        {"pulse, fast", {.shape = pulse, .frequency = 1e6, .pulseWidth = 200e-9}, Square(0.2), 0.05, edge},
        {"ramp", {.shape = ramp, .frequency = 777, .symmetry = 100}, Ramp(1)},
        {"ramp, falling", {.shape = ramp, .frequency = 200e3, .symmetry = 20}, Ramp(0.2)},
        {"sinc", {.shape = sinc, .offset = 0.2, .frequency = 100e3}, [](double x) { return Sinc(x) * 0.8208; }},
        {"exponential rise", {.shape = exponentialRise, .frequency = 5e3}, Rise},
        {"exponential fall", {.shape = exponentialFall, .frequency = 150e3}, Fall},
        {"bell", {.shape = gaussianPulse, .amplitude = 4, .offset = -1.2, .frequency = 5e6}, Bell},
    };
    for (const double frequency : {0.1, 50.0, 6000.0, 6000.1, 1e6, 10e6, 20e6})
        cases.push_back({"sine", {.amplitude = 2, .offset = 0.5, .frequency = frequency}, Sine, 0.03});
    for (const double amplitude : {0.02, 0.07, 0.2, 0.3, 0.9, 1.2, 5.0})
        for (const double offset : {-0.01, 2.5})
            cases.push_back({"sine", {.amplitude = amplitude, .offset = offset}, Sine, 0.03});
    return cases;
}

}  // namespace

// Finds the start of a period from the sync output, then compares the generator's output with the
// expected curve at many points of that period, and at last its height from bottom to top.
TEST_CASE("each shape comes out as it was set") {
    for (const char* model : {"model tarnik", "model brask", "model entry"}) {
        CAPTURE(model);
        const tGeneratingBoard board(model);
        for (const tCase& c : Cases()) {
            const tWavegenSettings& settings = c.settings;
            CAPTURE(c.name);
            CAPTURE(settings.frequency);
            CAPTURE(settings.amplitude);
            CAPTURE(settings.offset);
            board.Play(settings);
            const board::SignalPtr signal = board.At(Output::wavegen), sync = board.At(Output::generatorSync);

            // Many periods, to see their length: a timer counts it in steps of 10 ns.
            const double period = 1 / settings.frequency;
            // Three periods, 30 s at 0.1 Hz, bound the search, so a sync output that stands still
            // ends the test at the REQUIRE below.
            const board::Time from = board::second * 1000, slow = board::FromSeconds(3 * period);
            const board::Time start = sync->NextCrossing(from, 0.5, Direction::rising, from + slow);
            REQUIRE(start != board::never);
            constexpr int periods = 100'000;
            const board::Time much = board::FromSeconds(periods * period);
            const board::Time later = sync->NextCrossing(start + much - board::FromSeconds(period / 2), 0.5,
                                                         Direction::rising, start + much + slow);
            const double measured = board::Seconds(later - start) / periods;
            // Rounding to the nearest 10 ns is off by 5 ns at most, hence 5.01 ns. The other
            // signals are judged by frequency: 0.051 Hz up to 51 kHz and one part in a million
            // above, which is 10 Hz at 10 MHz.
            const bool isTimed =
                (settings.shape == eFgenSig::square || settings.shape == eFgenSig::pulse) && settings.frequency < 25e3;
            if (isTimed)
                CHECK(std::abs(measured - period) <= 5.01e-9);
            else
                CHECK(std::abs(1 / measured - settings.frequency) <= std::max(0.051, settings.frequency * 1e-6));

            // Its levels, but not where it jumps.
            constexpr int points = 997;
            double worst = 0, at = 0, low = 1e9, high = -1e9;
            // Folds x into one period, so that neighbours of points close to its ends can be
            // looked up: -0.0005 becomes 0.9995.
            const auto level = [&](double x) {
                return settings.offset + settings.amplitude * c.level(x - std::floor(x));
            };
            // The distance to look for a jump on both sides of a point: 30 ns as a part of the
            // period, but at least a thousandth. For the 10 MHz square it is 0.3, which leaves the
            // points between 0.2 and 0.3 and between 0.7 and 0.8 to be compared.
            const double near = std::max(30e-9 / period, 1e-3);
            for (int i = 0; i < points; ++i) {
                const double x = (i + 0.5) / points, wanted = level(x);
                // Scaled by the measured period, so a small error of the frequency does not count
                // as an error of the shape.
                const double seen = signal->Level(start + board::FromSeconds(x * measured + c.late));
                const bool jumps = std::abs(level(x + near) - level(x - near)) > 0.5 * settings.amplitude;
                // 10 mV are allowed on top of the tolerance, which is a part of the amplitude. A
                // point within them gives a negative error and leaves worst at 0.
                const double error = std::abs(seen - wanted) - 0.01;
                if (!jumps && error > worst) worst = error, at = x;
                // Points at jumps count here too, since this is the expected curve and not the
                // measured one.
                low = std::min(low, wanted);
                high = std::max(high, wanted);
            }
            CAPTURE(at);
            CHECK(worst <= c.tolerance * settings.amplitude);
            const board::Range seen = signal->Extremes(start, start + board::FromSeconds(period));
            CHECK(seen.max - seen.min == doctest::Approx(high - low).epsilon(std::min(c.tolerance, 0.05)));
        }
    }
}

// An amplitude of 2 V around 1 V means levels of 0 V and 2 V. The width is taken at the middle, 1
// V, and the rise from 10 % to 90 %, 0.2 V to 1.8 V.
TEST_CASE("pulses are as wide as they were set, with steep edges and little overshoot") {
    const tGeneratingBoard board;
    for (const double frequency : {1e3, 1e6}) {
        for (const double width : {20e-9, 30e-9, 40e-9, 50e-9, 100e-9}) {
            CAPTURE(frequency);
            CAPTURE(width);
            board.Play(
                {.shape = eFgenSig::pulse, .amplitude = 2, .offset = 1, .frequency = frequency, .pulseWidth = width});
            const board::SignalPtr signal = board.At(Output::wavegen);
            // Long enough for five periods at 1 kHz, the slower of the two frequencies.
            const board::Time all = 5 * board::millisecond;
            const auto cross = [&](board::Time from, double volts, Direction direction) {
                return signal->NextCrossing(from, volts, direction, from + all);
            };
            const board::Time up = cross(board::second, 1, Direction::rising), down = cross(up, 1, Direction::falling);
            CHECK(std::abs(board::Seconds(down - up) - width) < 2e-9);
            if (width < 50e-9) continue;
            // Both are searched from the falling edge on, so they belong to the next pulse: at up
            // the signal has already passed 0.2 V.
            const board::Time foot = cross(down, 0.2, Direction::rising), top = cross(down, 1.8, Direction::rising);
            CHECK(board::Seconds(top - foot) < 25e-9);
            const board::Range range = signal->Extremes(board::second, board::second + all);
            // 2 % of the 2 V plus 10 mV, so the signal must stay between -0.05 V and 2.05 V.
            CHECK(range.max < 2 + 0.02 * 2 + 0.01);
            CHECK(range.min > -0.02 * 2 - 0.01);
        }
    }
}

TEST_CASE("edges of squares come from a file, each whole or not at all") {
    const tGeneratingBoard board;
    // The run settings outlast the test, so they are kept here and put back at its end.
    const tRunSettings before = RunSettings();
    tRunSettings settings = before;
    settings.root = board.root.string();
    SetRunSettings(settings);
    CreateFolder("\\temp");
    // A copy from before the first load, to compare with what later loads leave in place.
    const tSquareTemplates built = SquareTemplates();
    CHECK_FALSE(LoadSquareTemplates());

    const std::string all = WriteSquareTemplates();
    // The rising edge gets ten values, -5 to 4, and is taken. The falling one has just three,
    // among them 9999, and is refused as a whole: the built one stays, while the load still
    // reports success for the other.
    std::string changed = "[EDGE] RISING\n", broken = "\r\n[EDGE] FALLING\r\n1\r\n2\r\n9999\r\n";
    for (int i = 0; i < 10; ++i) changed += std::to_string(i - 5) + "\n";
    WriteWholeFile("\\temp\\SQ_Template.txt", changed + broken);
    CHECK(LoadSquareTemplates());
    CHECK(SquareTemplates().rising == tSquareTemplates::tEdge{-5, -4, -3, -2, -1, 0, 1, 2, 3, 4});
    CHECK(SquareTemplates().falling == built.falling);
    // The text written at the start must undo the change and come out the same when it is written
    // again.
    WriteWholeFile("\\temp\\SQ_Template.txt", all);
    CHECK(LoadSquareTemplates());
    CHECK(WriteSquareTemplates() == all);
    CHECK(SquareTemplates().rising == built.rising);
    SetRunSettings(before);
}

TEST_CASE("the load counts, noise fills its size, and an output that is off gives 0 V") {
    const tGeneratingBoard board;
    const auto range = [&](Output output) {
        return board.At(output)->Extremes(board::second, board::second + 20 * board::millisecond);
    };
    // At a 50 ohm load half of it is left: the set 1 V and 0.25 V.
    board.Play({.load = eFgenImp::fiftyOhm, .amplitude = 1, .offset = 0.25, .noiseLevel = 0.1});
    // The peak is the offset, half the amplitude and half the noise, 0.25 + 0.5 + 0.05 = 0.8 V at
    // the load. The factor 2.006 takes the signal at the socket, about 1.6 V, back to that.
    CHECK(range(Output::wavegen).max / 2.006 == doctest::Approx(0.25 + 0.5 + 0.05).epsilon(0.02));
    board.Play({.load = eFgenImp::highImpedance, .amplitude = 1, .offset = 0.25});
    CHECK(range(Output::wavegen).max == doctest::Approx(0.75).epsilon(0.02));
    board.Play({.shape = eFgenSig::dc, .offset = -1.5});
    CHECK(range(Output::wavegen).max == doctest::Approx(-1.5).epsilon(0.005));

    board.Play({.shape = eFgenSig::noise, .amplitude = 2, .offset = 0.3});
    const board::Range noise = range(Output::wavegen);
    CHECK(noise.max - noise.min == doctest::Approx(2).epsilon(0.05));
    // Gathers the squared distance from the offset of 0.3 V. The root of their mean must be a
    // seventh of the amplitude, about 0.286 V, so the noise has to be spread and not just touch
    // its limits.
    double squares = 0;
    constexpr int count = 20'000;
    const board::SignalPtr signal = board.At(Output::wavegen);
    for (int i = 0; i < count; ++i) squares += std::pow(signal->Level(board::second + i * 32'768) - 0.3, 2);
    CHECK(std::sqrt(squares / count) == doctest::Approx(2.0 / 7).epsilon(0.1));

    WavegenDriver().EnableOutput(false);
    CHECK(range(Output::wavegen).max == 0);
    CHECK(range(Output::compensation).max == doctest::Approx(371 / 150.44).epsilon(0.01));  // goes on
}

TEST_CASE("a voltage from outside is told, and takes no other overload away") {
    const tGeneratingBoard board;
    CHECK_FALSE(WavegenDriver().GetOverload());
    board.Run("overload wavegen");
    {
        const auto lock = board::Lock();
        board::Powered()->Interrupt(reg::firstOverloadBit + 1);
    }
    CHECK(WavegenDriver().GetOverload());
    CHECK(WavegenDriver().GetOverload());  // as long as it is there
    board.Run("overload wavegen off");
    CHECK_FALSE(WavegenDriver().GetOverload());
    constexpr std::uint32_t channel2 = 1u << 13;
    // The upper half of the register may hold channel 2's bit and no other: bit 13 after the
    // shift, bit 29 before it. Asking the generator for its overload must not have cleared it.
    CHECK((Fpga().ReadReg(reg::fpga::interrupt_status) >> 16) == channel2);
}

TEST_CASE("the output stage finds its ranges by itself") {
    const tGeneratingBoard board;
    const tWaveGenCal built = FrameCal().waveGen;
    // Overwrites the factors with ones, so that the values compared below must come from the
    // calibration and cannot be left over from before.
    for (int range = 0; range < 8; ++range) {
        FrameCal().waveGen.amplitude[0][range] = 1;
        FrameCal().waveGen.offset[0][range] = {1, 1};
    }
    std::string log;
    REQUIRE_MESSAGE(WavegenOutputStage().Calibrate([&](const std::string& line) { log += line + "\n"; }), log);
    for (int range = 0; range < 8; ++range) {
        CAPTURE(range);
        const auto near = [](double value) { return doctest::Approx(value).epsilon(0.005); };
        CHECK(FrameCal().waveGen.amplitude[0][range] == near(built.amplitude[0][range]));
        CHECK(FrameCal().waveGen.offset[0][range].B0 == near(built.offset[0][range].B0));
        CHECK(FrameCal().waveGen.offset[0][range].B1 == near(built.offset[0][range].B1));
    }
    CHECK(Hoskar().ReadRef(masterAsic, reg::B_output_control) == 3);  // the demo outputs rest
    // The new factors must also serve a real signal: 0.1 V plus half of 0.05 V is 0.125 V.
    board.Play({.amplitude = 0.05, .offset = 0.1});
    const board::Range range = board.At(Output::wavegen)->Extremes(board::second, board::second + board::millisecond);
    CHECK(range.max == doctest::Approx(0.125).epsilon(0.02));

    board.Run("overload wavegen");  // with a foreign voltage nothing can be measured
    CHECK_FALSE(WavegenOutputStage().Calibrate([](const std::string&) {}));
}
