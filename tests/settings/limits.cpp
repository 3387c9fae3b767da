// What a state limits comes back with its end. A new state is a line of the table.
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

namespace {

// limited has to be reachable from the defaults, and leave has to lift every limit that enter
// brought. It needn't be the opposite: a limit on the edge slope from an inverted channel 1 also
// ends when the trigger source moves to channel 2.
struct tLimitingState {
    const char *enter, *leave;  // a word "probe:KIND" plugs one into channel 1
    const char* limited;        // the settings before it, and after it
};
const tLimitingState states[] = {
    {"timeMode=xy", "timeMode=normal",
     "mainScale=1e-5 mainDelay=1e-4 timeRef=left trigMode=pulse trigCoup=ac edgeSlope=negative chan1Scale=5 "
     "chan1Offset=3 "
     "chan3On=on digitalBitState[3]=on digitalState=on"},
    {"timeMode=xy runMode=stop runMode=run", "timeMode=normal", "mainScale=1e-5 mainDelay=1e-4"},
    {"timeMode=roll runMode=stop runMode=single", "timeMode=normal", "mainScale=1e-5 mainDelay=-2e-5"},
    {"segmentedState=on", "segmentedState=off", "mainScale=20 acqMode=avg"},
    {"trigMode=tv", "trigMode=edge", "trigHoldoff=1e-3 trigCoup=ac trigHfRej=on"},
    {"runMode=single", "runMode=run", "trigSweepMode=auto acqMode=avg"},
    {"chan1Impedance=50", "chan1Impedance=1M", "chan1Scale=5 chan1Offset=20 chan1TrigLevel=18"},
    {"probe:active", "probe:none",
     "chan1Scale=5 chan1Offset=-3 chan1TrigLevel=20 chan1TrigLevelHigh=10 chan1TrigLevelLow=-10"},
    {"probe:active", "probe:none", "chan1Scale=0.5 chan1Offset=-3 measDefThresholdAbsoluteTop[0]=1.5"},
    {"chan1Scale=0.01", "chan1Scale=1", "chan1TrigLevel=3 chan1TrigLevelHigh=4 chan1TrigLevelLow=-2 chan1Offset=0.5"},
    {"chan1Scale=5", "chan1Scale=1", "chan1Offset=50"},
    {"chan1Invert=on edgeSrc=ext", "chan1Invert=off edgeSrc=ch1", "edgeSlope=positive"},
    {"chan1Invert=on", "edgeSrc=ch2", "edgeSlope=positive"},
    {"timeMode=xy chan1Invert=on", "timeMode=normal chan1Invert=off", "edgeSlope=positive"},
    {"nextMeasAlg=freq", "nextMeasAlg=phase", "chan2On=on nextMeasAlg=phase nextMeasSrc1=ch2 nextMeasSrc2=ch1"},
    {"pwrSweepMaxFreq=1000", "pwrSweepMaxFreq=1e6", "pwrSweepMinFreq=1000"},
    {"pwrSweepMinFreq=1e6", "pwrSweepMaxFreq=1e7", "pwrSweepMinFreq=10000"},
    {"fgenSignal=gaussianpulse", "fgenSignal=sine", "fgenAmplitude=5 fgenOffset=2"},
};

// What happens in a limited state: values that are converted there and back.
const char* const conversions =
    "chan1ProbeAtten=10 chan1Invert=on chan1ProbeAtten=1 chan1Invert=off fgenImpedance=50Ohm fgenImpedance=highImp";

// A probe must stand alone in its text, because only the beginning is looked at and the rest is
// taken as its kind: "probe:active" becomes the board command "probe 1 active". chan1ProbeChg then
// makes the settings take notice of it.
void Change(tInstrument& instrument, const std::string& changes) {
    const std::string probe = "probe:";
    if (!changes.starts_with(probe)) return instrument.Set(changes);
    instrument.board.Run("probe 1 " + changes.substr(probe.size()));
    instrument.Set("chan1ProbeChg");
}

}  // namespace

TEST_CASE("What a state limits comes back with its end, whatever was converted or saved meanwhile") {
    tInstrument instrument;
    cCtrlEngineOperator& engine = cCtrlEngineOperator::Get();
    for (const auto& [enter, leave, limited] : states) {
        // Each state is passed through three times: with nothing in between, with conversions
        // there and back, and with a setup saved and recalled.
        for (const char* meanwhile : {"", conversions, "setup"}) {
            CAPTURE(enter);
            CAPTURE(meanwhile);
            instrument.Reset();
            instrument.Set(limited);
            // Shows that the values are in place before the state begins, so a failure at the end
            // comes from the state and not from the row.
            instrument.Check(limited);
            Change(instrument, enter);
            // Made a std::string to compare the text; two char pointers would compare addresses.
            if (std::string(meanwhile) == "setup") {
                const std::string setup = engine.SaveSetupToString();
                // Wipes the settings, so what comes back later can only stem from the saved text.
                // The setup is saved while the limits hold, and so has to carry the values behind
                // them too.
                instrument.Reset();
                REQUIRE(engine.RecallSetupFromString(setup) == eSetupResult::done);
                instrument.Resolve();
            } else {
                // An empty text has no words and changes nothing.
                instrument.Set(meanwhile);
            }
            // Goes through Change because a probe may have to be unplugged. Reset doesn't touch
            // the board, so a probe left in would limit the next pass as well.
            Change(instrument, leave);
            instrument.Check(limited);
        }
    }
}
