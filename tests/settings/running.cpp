// An instrument that runs, with a square wave of 5 kHz and 2 V on channel 1.
#include <thread>

#include "hardware/acquisition/acquisition_driver.h"
#include "runtime/abort_service.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/channel_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_timer.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;
using namespace std::chrono_literals;

namespace {

struct tRunning : tInstrument {
    tRunning() {
        board.Run("clock speed=1");
        board.Run("input ch1 square freq=5000 vpp=2");
        Set("chan1Scale=0.5");
    }
};

// On a busy machine, Auto sweep may be faster than the signal now and then.
bool IsTriggered() {
    // One poll that finds a trigger is enough. Each miss waits for another update, and 20 misses
    // count as a failure.
    for (int pass = 0; pass < 20; ++pass) {
        if (PollTrigFound()) return true;
        WaitForSigPathUpdate();
    }
    return false;
}

}  // namespace

TEST_CASE("Trigger slope and level place the signal on the screen, in both sweeps") {
    tRunning instrument;
    for (const char* sweep : {"trigSweepMode=auto", "trigSweepMode=normal"}) {
        CAPTURE(std::string(sweep));
        for (const bool rising : {true, false}) {
            instrument.Set(std::string(sweep) + (rising ? " edgeSlope=positive" : " edgeSlope=negative"));
            REQUIRE(HoldPresentRecord());
            // The trigger is at time 0 and the signal stays on a level for 100 us, so 20 us to
            // either side lies well inside the two levels: after a rising edge 1 V follows and -1
            // V comes before, after a falling edge the reverse.
            const double after = rising ? 1 : -1;
            CHECK(instrument.VoltsAt(eChanId::ch1, 20e-6) == doctest::Approx(after).epsilon(0.05));
            CHECK(instrument.VoltsAt(eChanId::ch1, -20e-6) == doctest::Approx(-after).epsilon(0.05));
            // The samples are read while the record is held, so the resolve has to come after
            // them.
            instrument.Resolve();
            CHECK(IsTriggered());
        }
    }
    // The loop ends in Normal sweep. Taking the trigger count there must not hold up the updates
    // that follow.
    AcqDriver().TakeTriggerCount(eAcqCounter::status);
    CHECK(WaitForSigPathUpdate());
    CHECK(WaitForSigPathUpdate());
}

TEST_CASE("Without a trigger, Auto sweep goes on by itself and Normal sweep waits") {
    tRunning instrument;
    // The signal ends at 1 V, so a level of 1.5 V is never crossed. The two updates give records
    // from before the change time to pass.
    instrument.Set("chan1TrigLevel=1.5");
    CHECK(WaitForSigPathUpdate());
    CHECK(WaitForSigPathUpdate());
    // None of these changes may pass for a trigger, neither at once nor before the resolve has
    // taken effect, and Auto sweep has to go on after each.
    for (const char* change : {"chan1Offset=0.1", "mainScale=10e-6", "mainScale=1e-6"}) {
        CHECK(!PollTrigFound());
        instrument.Set(change);
        CHECK(!PollTrigFound());
        for (int i = 0; i < 3; ++i) CHECK(WaitForSigPathUpdate());
    }

    instrument.Set("trigSweepMode=normal");
    CHECK(!WaitForSigPathUpdate(300ms));
    // Takes away what was counted so far, so that the count below is that of the forced trigger
    // alone.
    AcqDriver().TakeTriggerCount(eAcqCounter::status);
    instrument.Set("trigForceTrigger");
    std::uint32_t forced = 0;  // it may come before somebody could wait for it
    // Polls for 5 s at most, 1000 times 5 ms, and ends with the first count that isn't zero.
    for (int i = 0; i < 1000 && forced == 0; ++i) {
        std::this_thread::sleep_for(5ms);
        forced = AcqDriver().TakeTriggerCount(eAcqCounter::status);
    }
    CHECK(forced == 1);
    // Settings in one string are carried out in order, so the instrument has already stopped when
    // the trigger is forced, and refuses.
    instrument.Set("runMode=stop trigForceTrigger");
    CHECK(instrument.messages == std::vector{refused});
}

TEST_CASE("Each trigger finds what its settings describe, and nothing else") {
    tRunning instrument;
    // In each row, missed is set on top of settings and found, so the two attempts differ in that
    // one point. A 5 us pulse is shorter than 10 us but not than 2 us. With an idle time of 100
    // us, the 195 us between pulses start the count of edges anew, so a second edge never comes. A
    // runt must pass the low level of -0.5 V and miss the high one, which holds for 2 V but not
    // for 0.5 V.
    const struct {
        const char *settings, *found, *missed;
    } cases[] = {
        // Pulses of 5 us, 200 us apart, on channel 1; channel 2 rests at 4 V.
        {"trigMode=edge", "edgeSrc=ch1", "edgeSrc=ch2"},
        {"trigMode=pulse glitchMode=lt", "glitchMaxWidth=10e-6", "glitchMaxWidth=2e-6"},
        {"trigMode=pulse glitchMode=lt glitchMaxWidth=10e-6", "glitchPolarity=positive", "glitchPolarity=negative"},
        {"trigMode=pulse glitchMode=gt", "glitchMinWidth=2e-6", "glitchMinWidth=10e-6"},
        {"trigMode=pulse glitchMode=inRng glitchRangeMaxWidth=10e-6", "glitchRangeMinWidth=2e-6",
         "glitchRangeMinWidth=7e-6"},
        {"trigMode=pattern patnPattern=1", "patnQual=entered", "patnQual=gt glitchMinWidth=10e-6"},
        {"trigMode=pattern", "patnPattern=1X", "patnPattern=10"},
        {"trigMode=nthEdge nthEdgeIdleTime=100e-6", "nthEdgeEdgeNum=1", "nthEdgeEdgeNum=2"},
        {"trigMode=edgeTrans edgeTransQualTime=1e-6", "edgeTransQual=lt", "edgeTransQual=gt"},
        {"trigMode=runt", "chan1TrigLevelHigh=2", "chan1TrigLevelHigh=0.5"},
        {"trigMode=sah setupHoldClkSrc=ch1 setupHoldSetupTime=6e-6", "setupHoldDataSrc=d0", "setupHoldDataSrc=ch2"},
        {"trigMode=sequence seqPattern1=1 seqPattern2=0", "seqTrigger=p2Enter", "seqTrigger=e2 seqE2Src=ch2"},
        {"trigMode=edgeThenEdge delayArmSrc=ch1", "delayTrigSrc=d0", "delayTrigSrc=ch2"},
        {"trigMode=or", "orData=R", "orData=XR"},
        {"chan3Scale=0.14 trigMode=tv", "tvSrc=ch3", "tvSrc=ch2"},
    };
    instrument.board.Run("input ch1 pulse width=5e-6 freq=5000 vpp=2");
    instrument.board.Run("input ch2 dc offset=4");
    instrument.board.Run("input ch3 video ntsc vpp=1");
    instrument.board.Run("input d0 pulse width=5e-6 freq=5000 vpp=4");
    for (const auto& each : cases) {
        CAPTURE(std::string(each.settings));
        instrument.Reset();
        // Normal sweep is needed here: Auto sweep would also deliver records without a trigger,
        // and the misses would look like finds.
        instrument.Set("trigSweepMode=normal chan1Scale=0.5 chan1TrigLevelHigh=0.5 chan1TrigLevelLow=-0.5");
        instrument.Set(each.settings + std::string(" ") + each.found);
        CHECK(AcquireOnce(5s));
        instrument.Set(each.missed);
        // In 30 ms a signal of 5 kHz repeats 150 times, enough for a trigger that would wrongly
        // fire.
        CHECK(!AcquireOnce(30ms));
    }
}

TEST_CASE("A press on the level knob finds the middle of the signal, also on a channel that is off") {
    tRunning instrument;
    // The signal runs from -0.3 to 1.7 V, so its middle is 0.7 V. At 1 us per division the screen
    // shows a sliver of its 20 ms period, so the level can't be found from the displayed part.
    instrument.board.Run("input ch2 square freq=50 vpp=2 offset=0.7");
    instrument.Set("chan2Scale=0.5 edgeSrc=ch2 mainScale=1e-6 trigLevelAutoset");
    CHECK(chanTrigLevel[1] == doctest::Approx(0.7).epsilon(0.05));
    instrument.Check("chan2On=off");
    // AC coupling takes the offset of 0.7 V away, which leaves the middle at 0.
    instrument.Set("trigCoup=ac trigLevelAutoset");
    instrument.Check("chan2TrigLevel=0");
    CHECK(instrument.messages.empty());
    // Neither a digital source nor a channel that is off and unused gives a level to look for, so
    // the press ends in a message.
    instrument.Set("edgeSrc=d0 chan1On=off trigLevelAutoset");
    CHECK(instrument.messages == std::vector{eMessage::nothingToLevel});
}

TEST_CASE("A command that waits for its acquisition can be stopped, and waits no longer than it wants") {
    tRunning instrument;
    instrument.Set("trigSweepMode=normal chan1TrigLevel=1.5");
    CHECK(!AcquireOnce(50ms));
    instrument.Resolve();
    // A single acquisition that runs out of time leaves the instrument stopped, whereas the
    // aborted hold below leaves it running.
    instrument.Check("runMode=stop");

    instrument.Set("runMode=run");
    // The abort has to come from a second thread, as this one is blocked in HoldPresentRecord,
    // which would find no trigger at 1.5 V.
    std::thread client([] {
        std::this_thread::sleep_for(50ms);
        DoAbort();
    });
    CHECK(!HoldPresentRecord());
    client.join();
    instrument.Resolve();
    instrument.Check("runMode=run");

    instrument.Set("chan1TrigLevel=0");
    CHECK(TurnOnCaptureSources({eChanId::ch1, eChanId::ch3}) == eCapture::done);
    instrument.Resolve();
    // The capture switches on the sources it was given, leaves channel 2 off and stops after its
    // record.
    instrument.Check("runMode=stop chan1On=on chan2On=off chan3On=on");
    instrument.Set("digitalBitState[3]=on digitalState=off");
    CHECK(TurnOnCaptureSources({}) == eCapture::done);
    instrument.Resolve();
    instrument.Check("digitalBitState[3]=on");  // it rests, no more
    instrument.Set("timeMode=roll");
    CHECK(TurnOnCaptureSources({}) == eCapture::notPossible);
}

TEST_CASE("A stopped record is looked at through other windows") {
    tRunning instrument;
    REQUIRE(AcquireOnce(5s));
    // With the input open, the volts below can come from the stopped record alone.
    instrument.board.Run("input ch1 open");
    instrument.Set("mainScale=10e-6 mainDelay=100e-6");
    REQUIRE(HoldPresentRecord());
    // The window now lies around 100 us, where the square wave that rose at the trigger falls
    // again: 1 V at 90 us and -1 V at 110 us.
    CHECK(instrument.VoltsAt(eChanId::ch1, 90e-6) == doctest::Approx(1).epsilon(0.05));
    CHECK(instrument.VoltsAt(eChanId::ch1, 110e-6) == doctest::Approx(-1).epsilon(0.05));
    instrument.Resolve();
}
