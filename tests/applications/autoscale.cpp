/*
 * Runs autoscale on an instrument with chosen inputs, then checks the resulting settings and where
 * the traces really lie on the screen. A table covers kinds of signals and earlier settings;
 * further cases cover what must leave the setup alone: no signal, an undo, an abort, and autoscale
 * being switched off. The helper type connects inputs, saves the setup as text and measures a
 * trace's span.
 */
#include <map>
#include <thread>

#include "hardware/frontend/channel_configuration.h"
#include "runtime/abort_service.h"
#include "settings/channel/channel_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;

namespace {

struct tAutoscaled : tInstrument {
    // "ch1 sine freq=1000, d0 open": all other inputs are open.
    void Connect(const std::string& inputs) {
        // Opens these inputs first, so nothing remains from the case before. A case that uses
        // another input has to add it here, or it stays connected for the next one.
        for (const char* input : {"ch1", "ch2", "ch3", "ch4", "ext", "d0", "d1", "d2", "d3", "d8", "d9"})
            REQUIRE(board.Run(std::string("input ") + input + " open") == "ok");
        std::istringstream list(inputs);
        for (std::string input; std::getline(list, input, ',');) REQUIRE(board.Run("input " + input) == "ok");
    }
    static std::string Setup() { return ctrl::cCtrlEngineOperator::Get().SaveSetupToString(); }

    // In divisions above the centre of the screen.
    struct tSpan {
        double bottom, top;
    };
    // Converts the extremes of the record to volts and then to divisions from the channel's offset
    // and scale: 1 V at 0.5 V per division and no offset is 2.0.
    static tSpan SpanOnScreen(eChanId channel) {
        const tWaveBuffer& buffer = Screen(channel);
        double least = 1e9, most = -1e9;
        for (int i = 0; i < buffer.time.count; ++i) {
            const bool points = buffer.format == eSampleFormat::points;
            const double volts = buffer.scale.Volts(points ? buffer.Points()[i].first : buffer.Codes16()[i]);
            least = std::min(least, volts);
            most = std::max(most, volts);
        }
        const int unit = Number(channel);
        const auto divisions = [unit](double volts) {
            return (volts - ctrl::chanOffset[unit]) / ctrl::chanScale[unit];
        };
        return {divisions(least), divisions(most)};
    }
};

}  // namespace

TEST_CASE("Autoscale finds what is connected, shows it without overlap, and triggers on it") {
    tAutoscaled instrument;
    // Inputs to connect, settings made before autoscale, and settings expected after it. The flag
    // is false for an input without edges, which can't trigger.
    const struct {
        const char *inputs, *before, *settings;
        bool triggers = true;
    } cases[] = {
        {"ch1 sine freq=1000 vpp=2", "", "chan1Scale=0.5 chan1Offset=0 mainScale=200e-6 edgeSrc=ch1 chan2On=off"},
        {"ch3 sine freq=10 vpp=0.01", "", "chan3Scale=0.01 mainScale=20e-3 edgeSrc=ch3 chan3On=on chan1On=off"},
        {"ch1 sine freq=100e6 vpp=20", "", "chan1Scale=5 mainScale=2e-9"},
        {"ch2 square freq=10 vpp=20 offset=10", "", "chan2Scale=5 mainScale=20e-3 edgeSrc=ch2"},
        {"ch1 pulse width=1e-6 freq=100 vpp=3 offset=1.5", "", "chan1Scale=0.5 chan1TrigLevel=1.5 mainScale=2e-3"},
        {"ch1 noise vpp=0.01", "", "chan1Scale=0.01 chan1On=on"},
        {"ch4 dc offset=5", "", "chan4Scale=2 chan4On=on chan1On=off edgeSrc=ch4 mainScale=10e-6", false},
        {"ch1 sine freq=1000 vpp=2, ch2 square freq=10e3 vpp=5 offset=2.5, ch3 dc offset=3.3,"
         "ch4 sine freq=1e6 vpp=0.05",
         "", "chan1Scale=2 chan2Scale=5 chan3Scale=5 chan4Scale=0.05 edgeSrc=ch1"},
        {"ch1 sine freq=11e6 vpp=3.8, ch2 dc offset=1, ch3 dc offset=1, ch4 dc offset=1", "", "chan1Scale=5"},
        {"ch1 sine freq=2e3 vpp=0.1, ch2 dc offset=1, ch3 sine freq=50 vpp=0.5, ch4 sine freq=80 vpp=17", "",
         "chan1Scale=0.1 chan3Scale=0.5 chan4Scale=5 edgeSrc=ch1"},
        {"ch2 sine freq=50e3 vpp=1, ext square freq=1000 vpp=3.3 offset=1.65", "",
         "chan2Scale=0.2 edgeSrc=ext chanExtTrigLevel=1.65 mainScale=200e-6"},
        {"d0 square freq=1000 vpp=3.3 offset=1.65, d3 square freq=2000 vpp=3.3 offset=1.65", "",
         "digitalState=on digitalBitState[0]=on digitalBitState[1]=off digitalBitState[3]=on digitalTraceSize=large "
         "digitalBitPosition[3]=1 digitalPod0Level=1.4 edgeSrc=d3 mainScale=100e-6 chan1On=off"},
        {"ch1 sine freq=1000 vpp=2, d0 square freq=1e6 vpp=1.2 offset=0.6, d1 dc offset=5,"
         "d9 square freq=10 vpp=0.8 offset=-1.3",
         "", "chan1On=on edgeSrc=ch1 digitalBitState[9]=on digitalPod0Level=0.6 digitalPod1Level=-1.3"},
        // Whatever was set before.
        {"ch1 sine freq=1000 vpp=2", "chan1ProbeAtten=10 chan1Invert=on chan1Offset=30 acqMode=avg runMode=stop",
         "chan1Scale=5 chan1ProbeAtten=10 chan1Invert=off chan1Offset=0 runMode=run acqMode=normal"},
        {"ch1 sine freq=1000 vpp=2", "acqMode=highRes autoscaleAcq=preserve timeMode=roll", "acqMode=highRes"},
        {"ch1 sine freq=1000 vpp=2, ch2 sine freq=5000 vpp=2",
         "chan3On=on chan1On=off chan2On=on autoscaleChan=displayed",
         "chan1On=off chan2On=on chan3On=on edgeSrc=ch2 mainScale=50e-6"},
        {"ch1 square freq=1000 vpp=1 offset=3", "autoscaleFastDebugMode=on chan1Coupling=ac",
         "chan1Coupling=ac chan1Offset=0"},
        {"ch1 square freq=1000 vpp=1 offset=3", "autoscaleFastDebugMode=on", "chan1Scale=1 chan1Offset=0"},
    };
    for (const auto& each : cases) {
        CAPTURE(std::string(each.inputs));
        CAPTURE(std::string(each.before));
        // The order matters: the reset would undo the case's own settings, and autoscale has to
        // find both these and the signals in place.
        instrument.Reset();
        instrument.Connect(each.inputs);
        instrument.Set(each.before);
        instrument.Set("autoscale");
        CHECK(instrument.messages.empty());
        instrument.Check(each.settings);

        // In normal mode an acquisition needs a real trigger, so this shows that the chosen source
        // and level fit the signal.
        if (each.triggers) instrument.Set("trigSweepMode=normal");
        instrument.Acquire();
        // The lowest division still free, starting from the top of the screen. Each trace must lie
        // below the one before, with 0.05 for noise, and the last must end above the bottom at -4.
        // In the first case 2 V peak to peak at 0.5 V per division span from 2 to -2.
        double free = 4;
        for (const eChanId channel : SignalSources().displayed.Get() & kAnalogSources) {
            CAPTURE(Number(channel));
            const auto span = instrument.SpanOnScreen(channel);
            CHECK(span.top < free + 0.05);
            free = span.bottom;
        }
        CHECK(free > -4.05);
    }
}

TEST_CASE("Without a signal, after an abort and after an undo, everything is as before") {
    tAutoscaled instrument;
    instrument.Set(
        "chan1Scale=0.2 chan2On=on chan2Offset=0.3 chan1ProbeAtten=10 trigMode=pulse mainScale=5e-3 func1On=on");
    const std::string before = instrument.Setup();
    // Compares the front ends as well as the saved text, since the settings could be restored
    // without reaching the hardware state. The range of ch1 is 0.2 V * 10 for the probe * 8
    // divisions = 16 V.
    const auto isAsBefore = [&] {
        CHECK(instrument.Setup() == before);
        CHECK(ChanFrontEnd(eChanId::ch1).mRange == doctest::Approx(16));
        CHECK(ChanFrontEnd(eChanId::ch2).mOffset == doctest::Approx(0.3));
        CHECK(ChanFrontEnd(eChanId::d0).mTrigLevel == doctest::Approx(1.4));
    };
    // A signal on the external input alone doesn't count as found, though in the table above it
    // serves as the trigger source beside a channel.
    instrument.Connect("ext square freq=1000 vpp=3");
    instrument.Set("autoscale");
    CHECK(instrument.TakeMessages() == std::vector{eMessage::noSignalFound});
    isAsBefore();

    instrument.Connect("ch1 sine freq=1000 vpp=2");
    instrument.Set("autoscale");
    // Makes sure that autoscale did change the setup, or the undo after it would prove nothing.
    instrument.Check("func1On=off trigMode=edge");
    instrument.Set("undoAutoscale");
    isAsBefore();
    instrument.Set("undoAutoscale undoDefaultSetup");  // nothing is left to undo
    isAsBefore();

    instrument.board.Run("clock speed=1");
    // Autoscale blocks this thread until it ends, so the abort has to come from another one, 100
    // ms after its start. The thread is joined before the checks; leaving the scope with it
    // unjoined would terminate the program.
    std::thread user([] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        DoAbort();
    });
    instrument.Set("autoscale");
    user.join();
    CHECK(instrument.messages.empty());
    isAsBefore();
}

TEST_CASE("Autoscale can be switched off") {
    tAutoscaled instrument;
    instrument.Set("autoscaleEnable=off autoscale");
    // Switched off, autoscale answers with just this message and not with a missing signal.
    CHECK(instrument.messages == std::vector{eMessage::autoscaleOff});
    instrument.Set("autoscaleEnable=on autoscaleMode=custom");
}
