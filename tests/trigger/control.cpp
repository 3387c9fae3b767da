/*
 * Checks when the trigger driver lets a trigger through, with the time of the simulated board
 * moved by hand. tStandingClock stops the board's clock, so time goes on only as far as Pass takes
 * it. The tests arm, let a chosen time pass and then ask LastTrigger when the newest acquisition
 * was triggered.
 */
#include <doctest/doctest.h>

#include "tests/trigger/triggering_instrument.h"

using namespace orvista;

namespace {

void Arm() {
    Hoskar().WriteSlReg(allAsics, 2, reg::fm_strobe, 1);
    TrigDriver().Rearm();
}

void Pass(double seconds) {
    const auto lock = board::Lock();
    board::Powered()->Advance(board::FromSeconds(seconds));
}

double LastTrigger() {
    const auto lock = board::Lock();
    // Without an acquisition the answer is -1, which is earlier than any trigger after the start.
    const auto last = board::Powered()->Get<board::Acquisition>().Last();
    return last ? board::Seconds(last->analog.trigger) : -1;
}

struct tStandingClock : tTriggeringInstrument {
    tStandingClock() {
        // The default setup is applied while the clock still runs; the lock is taken only for
        // stopping it.
        TrigDriver().Apply({});
        const auto lock = board::Lock();
        board::Powered()->SetClockSpeed(0);
    }
};

}  // namespace

TEST_CASE("without a signal the trigger waits until it is forced or triggers by itself") {
    tStandingClock instrument;
    REQUIRE(instrument.Run("input ch1 open") == "ok");
    Arm();
    Pass(1);
    tTrigStatus status = TrigDriver().ReadTrigStatus(true);
    // The second pair of parentheses makes one value of the condition, as doctest cannot take an
    // && apart.
    CHECK((status.waiting && status.armed && !status.triggered));
    TrigDriver().ForceTrigger();
    Pass(1e-3);
    CHECK(TrigDriver().ReadTrigStatus(true).triggered);
    const double forced = LastTrigger();
    CHECK(forced > 0);

    Arm();
    Pass(1);
    // An unchanged time means that the second just passed brought no new trigger.
    CHECK(LastTrigger() == forced);
    TrigDriver().SetAutoTrigger(true);
    Pass(1e-3);
    CHECK(LastTrigger() > forced);
    // A calibration's wish outlasts those of others.
    TrigDriver().Control().ForceAutoTrigger(true);
    TrigDriver().SetAutoTrigger(false);
    CHECK(Hoskar().ReadRef(masterAsic, reg::auto_trigger) == 1);
    TrigDriver().Control().ForceAutoTrigger(false);
    CHECK(Hoskar().ReadRef(masterAsic, reg::auto_trigger) == 0);
}

TEST_CASE("the next trigger comes when the holdoff is over") {
    tStandingClock instrument;
    REQUIRE(instrument.Run("input ch1 sine freq=10e6 vpp=2") == "ok");
    for (const double holdoff : {50e-6, 2e-3, 200e-6}) {  // longer and shorter than the one before
        CAPTURE(holdoff);
        TrigDriver().SetHoldoff(holdoff);
        // 0.1 s is 50 times the longest holdoff, so nothing of the round before is left.
        Pass(0.1);
        Arm();
        // 100 periods of the signal, enough for a trigger, yet less than the shortest holdoff.
        Pass(10e-6);
        const double first = LastTrigger();
        Arm();
        Pass(1.1 * holdoff);
        const double wait = LastTrigger() - first;
        CHECK(wait > 0.997 * holdoff);
        // After the holdoff the next rising edge can be a whole period of 100 ns away. For 50 us
        // the wait may thus be 49.85 to 50.25 us; without a second trigger it would be 0.
        CHECK(wait < 1.003 * holdoff + 100e-9);
    }
}
