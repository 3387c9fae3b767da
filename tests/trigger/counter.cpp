/*
 * Measures known signals with the counter driver, first through its ordinary start and result
 * calls and then unit by unit. Measure starts a source and polls until there is a result. The last
 * test stops the board's clock and uses Pass to place the arming, the stop and the signal's edges
 * exactly, so that the states between them can be seen.
 */
#include <doctest/doctest.h>

#include <chrono>

#include "hardware/meters/frequency_counter.h"
#include "runtime/os_threads.h"
#include "tests/trigger/triggering_instrument.h"

using namespace orvista;

namespace {

using eResult = cHoskarCounterDriver::eResult;

eResult Measure(eChanId source, double seconds, double& frequency, double& resolution) {
    CounterDriver().Start(source, seconds);
    eResult result = cHoskarCounterDriver::pending;
    // Gives up after 200 polls and then returns pending, which fails the callers' checks instead
    // of hanging the test.
    for (int i = 0; i < 200 && result == cHoskarCounterDriver::pending; ++i) {
        Os::Sleep(std::chrono::milliseconds(CounterDriver().GetUpdatePeriodMs()));
        result = CounterDriver().GetResult(frequency, resolution);
    }
    return result;
}

void Pass(double seconds) {
    const auto lock = board::Lock();
    board::Powered()->Advance(board::FromSeconds(seconds));
}

}  // namespace

TEST_CASE("the counter measures each source and tells when there is no signal") {
    tTriggeringInstrument instrument;
    REQUIRE(instrument.Run("input ch1 sine freq=1234567.8 vpp=2") == "ok");
    REQUIRE(instrument.Run("input ch4 square freq=4321 vpp=2") == "ok");
    REQUIRE(instrument.Run("input d9 square freq=23456789") == "ok");
    REQUIRE(instrument.Run("input ext sine freq=10e6 vpp=4") == "ok");
    REQUIRE(instrument.Run("input ch2 dc offset=0.3") == "ok");
    // The signal comes in at D9, but its level is set through the front end of D8.
    ChanFrontEnd(eChanId::d8).mTrigLevel = 1.4;
    SetChanTrigLevel(ChanFrontEnd(eChanId::d8));

    const std::pair<eChanId, double> sources[] = {
        {eChanId::ch1, 1234567.8}, {eChanId::ch4, 4321}, {eChanId::d9, 23456789}, {eChanId::ext, 10e6}};
    for (const auto& [source, expected] : sources) {
        CAPTURE(expected);
        double frequency = 0, resolution = 0;
        CHECK(Measure(source, 0.02, frequency, resolution) == cHoskarCounterDriver::measured);
        // The counter has to keep to the resolution it states itself, and that must be finer than
        // 30 ppm, about 37 Hz at 1234567.8 Hz.
        CHECK(std::abs(frequency - expected) < resolution);
        CHECK(resolution < 3e-5 * expected);
    }
    double frequency = 0, resolution = 0;
    CHECK(Measure(eChanId::ch2, 0.02, frequency, resolution) == cHoskarCounterDriver::noSignal);
    // Without a signal the frequency is set to -1 and does not keep its 0.
    CHECK(frequency == -1);

    CHECK(CounterDriver().MeasureSignal(frequency, 8, 1e-3) == eCounterStatus::complete);  // the timers' oscillator
    CHECK(frequency == doctest::Approx(300e6).epsilon(1e-4));
}

TEST_CASE("a gate shorter than a period waits for the period's end") {
    tTriggeringInstrument instrument;
    REQUIRE(instrument.Run("input ch1 square freq=15 vpp=2") == "ok");
    {
        // The inner block gives the lock back before Pass takes it again.
        const auto lock = board::Lock();
        board::Powered()->SetClockSpeed(0);
    }
    const double now = board::Seconds(board::Powered()->Now()), period = 1.0 / 15;
    // Rising edges lie at multiples of the period, 66.7 ms. At 100 ms, for example, 33.3 ms of a
    // period are over, so 90 ms pass and the clock stands at 190 ms, with the next edge at 200 ms.
    // Starting from two periods keeps the step positive.
    Pass(2 * period - std::fmod(now, period) - 0.01);  // 10 ms before a rising edge

    constexpr eCounterUnit unit = eCounterUnit::meter;
    CounterDriver().ConfigureSource(unit, eChanId::ch1);
    CounterDriver().ArmUnit(unit);
    Pass(0.005);
    // It is 5 ms before the edge, so nothing has been counted yet.
    CHECK(CounterDriver().ReadStatus(unit) == eCounterStatus::noSignal);
    Pass(0.015);
    // The gate closes 10 ms after the first edge, 20 ms after arming and long before the second
    // edge.
    CounterDriver().StopUnit(unit);
    Pass(0.050);
    // At 60 ms after the first edge the second is still to come, but the signal has been noticed.
    CHECK(CounterDriver().ReadStatus(unit) > eCounterStatus::noSignal);
    Pass(0.010);
    // At 70 ms the second edge, due at 66.7 ms, is over and the whole period can be computed.
    REQUIRE(CounterDriver().ReadStatus(unit) == eCounterStatus::complete);
    double frequency = 0, resolution = 0;
    CounterDriver().ComputeFrequency(unit, frequency, resolution);
    CHECK(frequency == doctest::Approx(15).epsilon(1e-6));
}
