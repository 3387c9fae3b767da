// Cursors: where they can be, what they read, what they follow.
#include "hardware/records/signal_path.h"
#include "hardware/screen/display_controller.h"
#include "hardware/setup/display_settings.h"
#include "runtime/hooks/event_handlers.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/marker/marker_controls.h"
#include "settings/marker/results.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

namespace {

// A square wave of 5 kHz from -1 V to 1 V, which rises at 0.
struct tSquareWave : tInstrument {
    // The inputs are set before Acquire, so the stopped record holds both signals: the square wave
    // on ch1 and the level of 0.5 V on ch2.
    tSquareWave() {
        board.Run("clock speed=1");
        board.Run("input ch1 square freq=5000 vpp=2");
        board.Run("input ch2 dc offset=0.5");
        Set("chan1Scale=0.5 chan2On=on runMode=stop");
        Acquire();
    }
    // What the user-interface thread does when results are there.
    void Publish() {
        // The held record is processed again first, then the handlers run for the markers event,
        // and Resolve comes last, so a check after Publish sees readings that belong to the
        // current cursor places.
        REQUIRE(RequestSigPathReprocess());
        RunEventHandlers(Os::cEventSet{Os::eEvent::markers});
        Resolve();
    }
};

}  // namespace

// Each row starts from a reset, where cursors appear three divisions left and right of the trigger
// (-300 us and 300 us, 1 / 600 us = 1666.7 Hz) and two below and above the middle. A move stops at
// the edge: -1 s becomes -500 us, five divisions. A pair keeps its distance of 600 us, so it stops
// when the right one meets the left edge, at -1100 us and -500 us.
TEST_CASE("Cursors keep to the screen when they are moved, to their place when the screen changes") {
    tInstrument instrument;
    // 100 us a division, the trigger in the middle; 1 V a division.
    const struct {
        // Settings take effect from left to right, so a row can place a cursor and change the
        // scale under it. Where there is nothing to read, as the frequency at deltaX=0, the
        // outcome is 9.9e37.
        const char *settings, *outcome;
        // The whole list is compared, so a row that names no message also demands that none
        // appeared.
        std::vector<eMessage> messages{};
    } cases[] = {
        {"markerMode=manual", "markerMode=off marker1XOn=off"},
        {"measMode=cursor",
         "markerMode=manual marker1Src=ch1 marker1XOn=on marker1YOn=on marker1X=-300e-6 "
         "marker2X=300e-6 marker1Y=-2 marker2Y=2 deltaX=600e-6 deltaY=4 markerFreq=1666.7"},
        {"measMode=cursor marker1X=-1", "marker1X=-500e-6", {limited}},
        {"measMode=cursor marker1X=-1 mainScale=1e-3", "marker1X=-500e-6", {limited}},
        {"measMode=cursor marker2X=400e-6 mainScale=10e-6", "marker2X=400e-6"},
        {"measMode=cursor marker1Y=30", "marker1Y=4", {limited}},
        {"measMode=cursor marker1X=1e-6 marker2X=1e-6", "deltaX=0 markerFreq=9.9e37"},
        // Both move together; one of them stays on the screen.
        {"measMode=cursor markerDualX=-400e-6", "marker1X=-400e-6 marker2X=200e-6 deltaX=600e-6"},
        {"measMode=cursor markerDualX=-2e-3", "marker1X=-1100e-6 marker2X=-500e-6", {limited}},
        {"measMode=cursor markerDualY=0 marker1X=0", "marker1Y=0 marker2Y=4 markerDualX=0"},
        // The same place on another channel's scale.
        {"chan2On=on chan2Scale=0.5 measMode=cursor marker1Src=ch2",
         "marker1Y=-1 marker2Y=1 marker2Src=ch2 marker1X=-300e-6"},
        {"chan2On=on measMode=cursor marker1Src=ch2 chan2On=off", "marker1Src=ch1"},
        {"digitalBitState[3]=on measMode=cursor marker1Src=d3", "marker1X=-300e-6 marker1Y=9.9e37 deltaY=9.9e37"},
        // On a trace whose levels become others.
        {"measMode=cursor chan1ProbeAtten=10", "marker1Y=-20 marker2Y=20"},
        {"measMode=cursor markerYRatioCfg markerYUnits=ratio chan1Units=amp chan1ProbeAtten=10 chan1Invert=on",
         "marker1Y=20 marker2Y=-20 marker1YAlt=0 marker2YAlt=100"},
        {"measMode=cursor timeMode=xy chan1ProbeAtten=10 marker1X=10 marker1Y=1 chan1ProbeAtten=1",
         "marker1X=1 marker1Y=1"},
        {"func1Op=linear func1On=on func1Scale=1 measMode=cursor marker1Src=f1 marker1Y=1 func1LinearGain=3",
         "marker1Y=3 func1Scale=3"},
        {"measMode=cursor measMode=off", "markerMode=off marker1XOn=off deltaX=9.9e37"},
        {"measMode=cursor markerMode=trackWfm", "marker1YOn=on markerSelect=x1"},
        {"measMode=cursor markerMode=trackWfm markerSelect=y1", "markerSelect=x1"},
        {"measMode=cursor timeMode=xy markerMode=trackWfm", "markerMode=manual marker1Src=ch2"},
        {"measMode=quickMeas", "markerMode=meas"},
        {"measMode=quickMeas timeMode=xy", "markerMode=off"},
        // In parts of a span, and as frequency.
        {"measMode=cursor markerXRatioCfg markerXUnits=phase marker2X=0",
         "marker1XAlt=0 marker2XAlt=180 markerDeltaXAlt=180"},
        {"measMode=cursor markerXRatioCfg markerXUnits=ratio marker1X=0 marker2X=450e-6",
         "marker1XAlt=50 marker2XAlt=125"},
        {"measMode=cursor markerXUnits=hz marker1X=100e-6 marker2X=300e-6", "marker1XAlt=10e3 markerDeltaXAlt=5e3"},
        {"trigMode=tv chan1Scale=0.14 gratType=ire measMode=cursor marker1Y=0.14", "marker1YAlt=20"},
        {"measMode=cursor markerYRatioCfg markerYUnits=ratio marker2Y=0", "marker2YAlt=50 markerDeltaYAlt=50"},
    };
    for (const auto& each : cases) {
        CAPTURE(std::string(each.settings));
        instrument.Reset();
        instrument.Set(each.settings);
        instrument.Check(each.outcome);
        CHECK(instrument.TakeMessages() == each.messages);
    }
}

TEST_CASE("Cursors are read in the unit that was chosen") {
    tInstrument instrument;
    const struct {
        const char* settings;
        // A reference to the control, not a copy of its value, because the row's settings change
        // it only later.
        const cF64Ctrl& reading;
        std::string text;
    } cases[] = {
        {"marker2X=100e-6", marker2X, "100.00000us"},
        {"markerXRatioCfg markerXUnits=phase marker2X=0", marker2X, "180.00000\260"},
        {"markerXRatioCfg markerXUnits=ratio marker2X=0", deltaX, "50.000000%"},
        {"markerYRatioCfg markerYUnits=ratio marker2Y=0", marker2Y, "50.00%"},
        {"trigMode=tv chan1Scale=0.14 gratType=ire marker1Y=0.14", marker1Y, "20.00 IRE"},
    };
    for (const auto& each : cases) {
        instrument.Reset();
        // With the cursors on, the span for phase and ratio is taken from -300 us to 300 us.
        // Moving the second one to 0 leaves half of it, 180 of 360 degrees or 50 %.
        instrument.Set("measMode=cursor");
        instrument.Set(each.settings);
        CHECK(InChosenUnit(each.reading).FormatValue() == each.text);
    }
}

TEST_CASE("A setup brings cursors back to where they were, also outside of the screen") {
    tInstrument instrument;
    // The order matters: 400 us is on the screen while a division is 100 us. At 10 us a division
    // the edge is at 50 us, and a recall that limited cursors as a move does would bring back 50
    // us.
    instrument.Set(
        "chan2On=on measMode=cursor marker1Src=ch2 marker1X=400e-6 marker2Y=-3.5 mainScale=10e-6 persistMode=infinite");
    auto& engine = cCtrlEngineOperator::Get();
    const std::string setup = engine.SaveSetupToString();
    instrument.Reset();
    REQUIRE(engine.RecallSetupFromString(setup) == eSetupResult::done);
    instrument.Resolve();
    instrument.Check(
        "markerMode=manual marker1Src=ch2 marker1X=400e-6 marker2X=300e-6 marker1Y=-2 marker2Y=-3.5 deltaX=-100e-6 "
        "persistMode=infinite");
    // Persistence must reach the display settings and the driver too, not just the control that
    // Check reads.
    CHECK(GetDisplaySettings().persistence);
    CHECK(DispDvr().GetDisplayMode());
}

TEST_CASE("Cursors read the waveform, and follow a measurement") {
    tSquareWave instrument;
    // The period is 200 us and the wave rises at 0, so 50 us lies in the middle of the high half,
    // at 1 V. The second cursor reads the 0.5 V of ch2, hence a deltaY of -0.5 V.
    instrument.Set("measMode=cursor markerMode=trackWfm marker2Src=ch2 marker1X=50e-6 marker2X=-50e-6");
    instrument.Publish();
    instrument.Check("marker2Src=ch2");
    CHECK(marker1Y == doctest::Approx(1).epsilon(0.03));
    CHECK(marker2Y == doctest::Approx(0.5).epsilon(0.1));
    CHECK(deltaY == doctest::Approx(-0.5).epsilon(0.1));
    // No Publish follows, so there is no reading for the new source yet.
    instrument.Set("marker1Src=ch2");
    instrument.Check("marker1Y=9.9e37 deltaY=9.9e37");  // not the level on the other one
    instrument.Set("marker1Src=ch1 marker1X=-50e-6");
    instrument.Publish();
    CHECK(marker1Y == doctest::Approx(-1).epsilon(0.03));

    instrument.Set("markerMode=patBin");
    instrument.Publish();
    // The first cursor is still at -50 us, in the low half: ch1 is present there but not high,
    // which is different from a channel without a trace, such as ch3.
    CHECK(!MarkerAnalyzerResults().Of(0).high.IsMember(eChanId::ch1));
    CHECK(MarkerAnalyzerResults().Of(0).present.IsMember(eChanId::ch1));
    CHECK(!MarkerAnalyzerResults().Of(0).present.IsMember(eChanId::ch3));

    instrument.Set("nextMeasSrc1=ch1 nextMeasAlg=period newMeas");
    instrument.Publish();
    CHECK(deltaX == doctest::Approx(200e-6).epsilon(0.001));
    CHECK(marker1XOn);
    // The measurement had taken the cursors over; back in cursor mode they return to patBin, the
    // mode chosen before it.
    instrument.Set("clearMeas measMode=cursor");
    instrument.Check("markerMode=patBin");

    instrument.Set("nextMeasSrc1=ch2 nextMeasAlg=period newMeas");  // which it hasn't
    instrument.Publish();
    // A constant level has no period to mark, so the cursor goes more than a second to the left,
    // far off this screen.
    CHECK(marker1X < -1);
    instrument.Reset();
    CHECK(marker1X == 0);

    instrument.Set("chan2On=on chan1Scale=0.5 runMode=stop");
    instrument.Acquire();
    instrument.Set("nextMeasSrc1=ch1 nextMeasAlg=period newMeas");
    instrument.Publish();
    instrument.Set("nextMeasSrc1=ch2 nextMeasAlg=max newMeas");  // one level on another scale, and no times
    instrument.Publish();
    instrument.Set("measMode=cursor");  // those of a hand had no place yet
    // Cursors set by hand get their first places here, not those the measurements left: three
    // divisions of 100 us to each side, and two divisions of 0.5 V down and up.
    instrument.Check("marker1Src=ch1 marker1X=-300e-6 marker2X=300e-6 marker1Y=-1 marker2Y=1");
}
