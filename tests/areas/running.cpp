// An instrument that runs, with a square wave of 5 kHz and 2 V on channel 1.
#include <thread>

#include "hardware/acquisition/abort_service.h"
#include "hardware/acquisition/acquisition_driver.h"
#include "settings/areas/acquisition/apply_and_wait.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/trigger/trigger_controls.h"
#include "settings/areas/trigger/trigger_timer.h"
#include "tests/areas/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;
using namespace std::chrono_literals;

namespace {

// The wave swings between -1 and 1 V and changes sides every 100 us. The clock has to run by
// itself here, since the tests wait for acquisitions without moving it.
struct tRunning : tInstrument {
    tRunning() {
        board.Run("clock speed=1");
        board.Run("input ch1 square freq=5000 vpp=2");
        Set("chan1Scale=0.5");
    }
};

}  // namespace

TEST_CASE("Trigger slope and level place the signal on the screen, in both sweeps") {
    tRunning instrument;
    for (const char* sweep : {"trigSweepMode=auto", "trigSweepMode=normal"}) {
        CAPTURE(std::string(sweep));
        for (const bool rising : {true, false}) {
            instrument.Set(std::string(sweep) + (rising ? " edgeSlope=positive" : " edgeSlope=negative"));
            REQUIRE(ResolveApplyAndRun());
            // The trigger is at time 0. At 20 us to either side the wave is well within its half
            // period, so the slope alone decides the sign.
            const double after = rising ? 1 : -1;
            CHECK(instrument.VoltsAt(eChanId::ch1, 20e-6) == doctest::Approx(after).epsilon(0.05));
            CHECK(instrument.VoltsAt(eChanId::ch1, -20e-6) == doctest::Approx(-after).epsilon(0.05));
            instrument.Resolve();
            CHECK(pollTrigFound());
        }
    }
    AcqDriver().TakeTriggerCount(eAcqCounter::status);
    // The second wait needs a further acquisition, so it shows that Normal sweep goes on as long
    // as triggers come.
    CHECK(WaitForSigPathUpdate(2s));
    CHECK(WaitForSigPathUpdate(2s));
}

TEST_CASE("Without a trigger, Auto sweep goes on by itself and Normal sweep waits") {
    tRunning instrument;
    // The wave ends at 1 V, so a level of 1.5 V is never crossed.
    instrument.Set("chan1TrigLevel=1.5");
    CHECK(WaitForSigPathUpdate(2s));
    CHECK(WaitForSigPathUpdate(2s));
    CHECK(!pollTrigFound());

    instrument.Set("trigSweepMode=normal");
    // Some 1500 periods pass in 300 ms without a trigger. Only the forced one below brings an
    // update.
    CHECK(!WaitForSigPathUpdate(300ms));
    instrument.Set("trigForceTrigger");
    CHECK(WaitForSigPathUpdate(2s));
    instrument.Set("runMode=stop trigForceTrigger");
    // Just one refusal: forcing a trigger was accepted while running and is refused when stopped.
    CHECK(instrument.messages == std::vector{refused});
}

TEST_CASE("A command that waits for its acquisition can be stopped, and waits no longer than it wants") {
    tRunning instrument;
    instrument.Set("trigSweepMode=normal chan1TrigLevel=1.5");
    // The wait gives up after 50 ms and reports false. The instrument is then stopped, not left
    // waiting for a trigger.
    CHECK(!SetRunMode(eRunMode::digitize, 50ms));
    instrument.Resolve();
    instrument.Check("runMode=stop");
    CHECK(!doMeas());

    instrument.Set("runMode=run");
    // ResolveApplyAndRun() blocks this thread, so the abort has to come from another one. The 50
    // ms let the wait begin first.
    std::thread client([] {
        std::this_thread::sleep_for(50ms);
        doAbort();
    });
    CHECK(!ResolveApplyAndRun());
    client.join();
    instrument.Resolve();
    // An abort ends the wait but not the run mode, unlike the digitize above.
    instrument.Check("runMode=run");

    instrument.Set("chan1TrigLevel=0");
    CHECK(TurnOnCaptureSources({eChanId::ch1, eChanId::ch3}) == eCapture::done);
    instrument.Resolve();
    // Sources that weren't asked for are switched off, and the instrument stops with the captured
    // record.
    instrument.Check("runMode=stop chan1On=on chan2On=off chan3On=on");
    instrument.Set("timeMode=roll");
    CHECK(TurnOnCaptureSources({}) == eCapture::notPossible);
}

TEST_CASE("A stopped record is looked at through other windows") {
    tRunning instrument;
    REQUIRE(SetRunMode(eRunMode::digitize, 5s));
    // With the input open, a new acquisition couldn't show the wave: what is read below comes from
    // the record.
    instrument.board.Run("input ch1 open");
    // The window now reaches from 50 to 150 us. The wave rose at 0 and falls at 100 us, so 1 V is
    // expected before that and -1 V after.
    instrument.Set("mainScale=10e-6 mainDelay=100e-6");
    REQUIRE(ResolveApplyAndRun());
    CHECK(instrument.VoltsAt(eChanId::ch1, 90e-6) == doctest::Approx(1).epsilon(0.05));
    CHECK(instrument.VoltsAt(eChanId::ch1, 110e-6) == doctest::Approx(-1).epsilon(0.05));
    instrument.Resolve();
}
