/*
 * Checks the power measurements against closed formulas. Each case puts computed voltage, current
 * or product records into the buffers, calls the measurement dispatch directly without the
 * analyzer, and compares value and status. The power parameters travel with each definition, so a
 * case varies them without touching shared settings. The records must stay in scope while they are
 * measured.
 */
#include <doctest/doctest.h>

#include <numbers>

#include "analysis/core/measurement_dispatch.h"
#include "tests/analysis/record.h"

using namespace orvista;
using doctest::Approx;

namespace {

using enum eMeasType;
constexpr double kTurn = 2 * std::numbers::pi;

// The first math function is the product of the input voltage and current, as the f1 records below
// hold it. Measurements of power look at this definition as well as at the samples.
tPowerParameters Supply() {
    tPowerParameters power;
    power.inputVoltage = eChanId::ch1;
    power.inputCurrent = eChanId::ch2;
    power.functions[0] = {eFiltType::multiply, eChanId::ch1, eChanId::ch2};
    return power;
}

// The first source is dereferenced and so must have a buffer, while the second is handed on as a
// pointer and may be none. The context works on the local result, which is then returned by value.
tMeasResult Measure(eMeasType type, eChanId source1, eChanId source2 = eChanId::none,
                    const tPowerParameters& power = Supply()) {
    const tMeasDefinition definition{.type = type, .source1 = source1, .source2 = source2, .power = power};
    tMeasResult result;
    tMeasContext context{definition, result, *MeasSourceOf(source1, eWindow::main),
                         MeasSourceOf(source2, eWindow::main)};
    result.status = PrepareAndMeasure(context);
    return result;
}

// A 50 Hz current that lags by degrees of its fundamental, with a third harmonic given as a
// fraction of the amplitude. Tripling the whole angle keeps the wave's shape the same for any lag.
struct tCurrent {
    double amplitude, lag, third;
    double At(double time) const {
        const double angle = kTurn * (50 * time - lag / 360);
        return amplitude * (std::sin(angle) + third * std::sin(3 * angle));
    }
};

}  // namespace

TEST_CASE("power, factor and angle are those of the formulas") {
    for (const auto& [volts, current] : {std::pair{325.0, tCurrent{1.4, 30, 0.2}}, {170.0, {8.0, 60, 0}}}) {
        const auto voltage = [volts](double time) { return volts * std::sin(kTurn * 50 * time); };
        const auto power = [&](double time) { return voltage(time) * current.At(time); };
        // 10,000 samples of 10 us are 100 ms, five whole periods of the mains.
        const cRecord record1({.interval = 1e-5, .range = 800}, voltage);
        const cRecord record2({.source = eChanId::ch2, .interval = 1e-5, .range = 20},
                              [&](double time) { return current.At(time); });
        const cRecord record3({.source = eChanId::f1,
                               .format = eSampleFormat::computed,
                               .interval = 1e-5,
                               .range = 2.2 * volts * current.amplitude},
                              power);
        // The squares of fundamental and harmonic add up: 1.4 * sqrt(1.04 / 2) is 1.01 A in the
        // first case.
        const double rms = current.amplitude * std::sqrt((1 + current.third * current.third) / 2);
        const double apparent = volts / std::numbers::sqrt2 * rms;
        // Against a purely sinusoidal voltage the third harmonic has no mean power, so the
        // fundamental's lag alone counts: 325 * 1.4 / 2 * cos(30 degrees) is 197 W.
        const double real = volts * current.amplitude / 2 * std::cos(kTurn * current.lag / 360);
        double peak = 0;
        // One period in steps of 10 us. It is searched because the harmonic moves the peak away
        // from the fundamental's.
        for (int i = 0; i < 2000; ++i) peak = std::max(peak, current.At(i * 1e-5));

        const auto value = [](eMeasType type, eChanId source1 = eChanId::ch1, eChanId source2 = eChanId::ch2) {
            const tMeasResult result = Measure(type, source1, source2);
            CHECK(result.status == eMeasStatus::ok);
            return result.value;
        };
        CHECK(value(realPower, eChanId::f1) == Approx(real).epsilon(0.002));
        CHECK(value(realPower) == Approx(real).epsilon(0.002));  // of the channels' product
        CHECK(value(inputPower) == Approx(real).epsilon(0.002));
        CHECK(value(apparentPower) == Approx(apparent).epsilon(0.002));
        CHECK(value(reactivePower) == Approx(std::sqrt(apparent * apparent - real * real)).epsilon(0.004));
        CHECK(value(powerFactor) == Approx(real / apparent).epsilon(0.002));
        // The angle follows from the power factor and so includes the harmonic: the first case
        // gives about 31.9 degrees, not the lag of 30.
        CHECK(value(phaseAngle) == Approx(std::acos(real / apparent) * 360 / kTurn).epsilon(0.005));
        CHECK(value(crestFactor, eChanId::ch2) == Approx(peak / rms).epsilon(0.005));

        // From here the settings change while the records stay as they are. With the other kind of
        // product, real power on f1 is refused but input power still works; once the second factor
        // isn't the input current, input power and power factor are refused too.
        tPowerParameters other = Supply();
        other.functions[0].op = eFiltType::powerMultiply;
        CHECK(Measure(realPower, eChanId::f1, eChanId::none, other).status == eMeasStatus::incomplete);
        CHECK(Measure(inputPower, eChanId::ch1, eChanId::ch2, other).status == eMeasStatus::ok);
        other.functions[0].source2 = eChanId::ch3;
        CHECK(Measure(powerFactor, eChanId::ch1, eChanId::ch2, other).status == eMeasStatus::incomplete);
        CHECK(Measure(inputPower, eChanId::ch1, eChanId::ch2, other).status == eMeasStatus::incomplete);

        // With 51,200 codes for the amplitude and the centre at 32,768, codes end at 0.64 of the
        // amplitude or sooner, so the peaks are cut. This record covers record2 in the same buffer
        // and, being destroyed first, gives it back.
        const cRecord clipped({.source = eChanId::ch2, .interval = 1e-5, .range = current.amplitude},
                              [&](double time) { return current.At(time); });
        for (const auto& [type, status] : {std::pair{apparentPower, eMeasStatus::aboveScreen},
                                           {powerFactor, eMeasStatus::clipped},
                                           {reactivePower, eMeasStatus::clipped}})
            CHECK(Measure(type, eChanId::ch1, eChanId::ch2).status == status);
    }
}

TEST_CASE("a switch's loss over a cycle is the energy that is shown as often as it is counted") {
    const cRecord voltage({.range = 20}, [](double) { return 1; });
    const cRecord record({.source = eChanId::f1, .format = eSampleFormat::computed, .range = 100},
                         [](double time) { return time < 0 ? 30 : 10; });
    tPowerParameters power = Supply();
    const auto loss = [&](eMeasType type) { return Measure(type, eChanId::f1, eChanId::ch1, power); };
    // Half the record is at 30 W and half at 10 W, a mean of 20 W. Over its 10 ms that is 0.2 J,
    // and at 50 cycles a second 10 W.
    CHECK(loss(switchingPower).value == Approx(20).epsilon(0.001));
    CHECK(loss(switchingEnergy).value == Approx(20 * 0.01).epsilon(0.001));
    CHECK(loss(switchingCyclePower).status == eMeasStatus::incomplete);
    // The lambda holds the parameters by reference, so the next call sees this; without a
    // frequency the cycle power is incomplete.
    power.switchingFrequency = 50;
    CHECK(loss(switchingCyclePower).value == Approx(20 * 0.01 * 50).epsilon(0.001));
}

TEST_CASE("switching on and off is timed from the input's swing to the output's level, whatever its sign") {
    for (const double volts : {12.0, -5.0}) {
        for (const bool on : {true, false}) {
            const auto mains = [on](double time) {  // from its peak, or up to it
                // Switching on, the input is zero until -0.02 s and starts at its peak there;
                // switching off, it ends at its peak at the same moment.
                return (time < -0.02) == on ? 0 : 300 * std::cos(kTurn * 50 * (time + 0.02));
            };
            const auto output = [&](double time) {  // moves from 0.01 to 0.02 s
                const double part = std::clamp((time - 0.01) / 0.01, 0.0, 1.0);
                return volts * (on ? part : 1 - part);
            };
            const cRecord input({.interval = 1e-5, .range = 800}, mains);
            const cRecord record({.source = eChanId::ch2, .interval = 1e-5, .range = 40}, output);
            const tMeasResult time = Measure(on ? turnOnTime : turnOffTime, eChanId::ch1, eChanId::ch2);
            CHECK(time.status == eMeasStatus::ok);
            // The output has done nine tenths of its ramp at 0.019 s, which is 0.039 s after the
            // input's change at -0.02 s. It ends at 90 % of the level when switching on and at 10
            // % when off, so 12 V gives 10.8 V or 1.2 V.
            CHECK(time.value == Approx(0.039).epsilon(0.002));
            CHECK(*time.y2 == Approx(volts * (on ? 0.9 : 0.1)).epsilon(0.001));
        }
    }
}

TEST_CASE("a load's change settles when the output stays in its band") {
    tPowerParameters power;
    // A fraction of the steady level: 0.01 of 12 V is a band of 0.12 V to either side, and the
    // same for -12 V. The record holds the deviation from that level.
    power.tolerance = 0.01;
    for (const double steady : {12.0, -12.0}) {
        power.steadyLevel = steady;
        for (const auto& [dip, decay, status, value] :
             {std::tuple{0.5, 5e-4, eMeasStatus::ok, 5e-4 * std::log(0.5 / 0.12)},
              {-0.8, 3e-4, eMeasStatus::ok, 3e-4 * std::log(0.8 / 0.12)},
              {0.1, 5e-4, eMeasStatus::ok, 0.0},
              {0.5, 1.0, eMeasStatus::incomplete, 0.0}}) {
            const cRecord record({.range = 2},
                                 [&](double time) { return time < 0 ? 0 : -dip * std::exp(-time / decay); });
            const tMeasResult time = Measure(settlingTime, eChanId::ch1, eChanId::none, power);
            CHECK(time.status == status);
            if (status == eMeasStatus::ok) CHECK(time.value == Approx(value).epsilon(0.01));
        }
    }
}

TEST_CASE("the peak current has the sign of the larger swing") {
    for (const auto& [low, high, peak] : {std::tuple{-3.0, 2.0, -3.0}, {-1.0, 2.0, 2.0}}) {
        const cRecord record({}, [&](double time) { return time < -1e-3 ? 0 : time < 1e-3 ? low : high; });
        const tMeasResult result = Measure(peakCurrent, eChanId::ch1);
        CHECK(result.value == Approx(peak).epsilon(0.002));
        // The result also marks where the peak is: the sample at x1 must have the peak's voltage.
        CHECK(record.buffer.scale.Volts(
                  record.buffer.Codes16()[static_cast<std::size_t>(record.buffer.time.IndexAt(*result.x1))]) ==
              Approx(peak).epsilon(0.002));
    }
}
