/*
 * Feeds simulated signals into the board, acquires them through the whole instrument and compares
 * the volts that come out with those that went in. A case sets the input with a board command,
 * applies settings as text, calls Acquire() and then reads volts at a time relative to the
 * trigger. Reset() between the rows of a table keeps the settings of one row from reaching the
 * next.
 */
#include "hardware/acquisition/acquisition_driver.h"
#include "settings/channel/channel_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;

namespace {

// The spread of a flat signal, in volts.
double Noise(const tWaveBuffer& buffer) {
    double sum = 0, squares = 0;
    const int count = buffer.time.count;
    for (int i = 0; i < count; ++i) {
        // Records come in two forms: pairs of values, of which the first is used, or plain 16-bit
        // codes.
        const bool points = buffer.format == eSampleFormat::points;
        const double volts = buffer.scale.Volts(points ? buffer.Points()[i].first : buffer.Codes16()[i]);
        sum += volts;
        squares += volts * volts;
    }
    // The root of the mean square less the squared mean. For 1 V and 3 V that is 10 / 2 - 4 / 2 *
    // 4 / 2 = 1. The buffer needs at least one sample, or this is not a number.
    return std::sqrt(squares / count - sum / count * sum / count);
}

}  // namespace

TEST_CASE("Samples are the volts at the probe's tip, whatever the channel's settings") {
    tInstrument instrument;
    // The signal swings between 0.1 and 0.5 V. Its half period is 100 us, so 50 us before and
    // after the trigger lie in the middle of a low and a high half.
    instrument.board.Run("input ch1 square freq=5000 vpp=0.4 offset=0.3");
    const struct {
        const char* set;
        double high, low;
    } cases[] = {
        {"chan1Scale=0.1 chan1Offset=0.3 chan1TrigLevel=0.3", 0.5, 0.1},
        {"chan1Scale=0.13 chan1Offset=0.25 chan1TrigLevel=0.3 chan1BwLimit=on", 0.5, 0.1},
        {"chan1Scale=0.1 chan1Coupling=ac", 0.2, -0.2},
        {"chan1Scale=0.2 chan1TrigLevel=0.3 chan1Impedance=50", 0.5, 0.1},
        {"chan1Scale=0.2 chan1TrigLevel=0.3 chan1ProbeAtten=10", 5, 1},
        // Inverted, it still triggers at the same point of the signal.
        {"chan1Scale=0.2 chan1TrigLevel=0.3 chan1Invert=on", -0.5, -0.1},
        {"chan1Scale=0.2 chan1TrigLevel=0.3 acqMode=highRes", 0.5, 0.1},
        {"chan1Scale=0.2 chan1TrigLevel=0.3 acqMode=avg avgCount=4", 0.5, 0.1},
    };
    for (const auto& each : cases) {
        instrument.Reset();
        CAPTURE(std::string(each.set));
        instrument.Set(std::string("mainScale=50e-6 ") + each.set);
        instrument.Acquire();
        // Two percent of the 8 divisions, at the scale the channel ended with: 0.016 V at 0.1 V
        // per division. A probe of 10 turns 0.2 into 2 and so allows 0.32 V.
        const double tolerance = 0.02 * 8 * ctrl::chanScale[0];
        CHECK(std::abs(instrument.VoltsAt(eChanId::ch1, 50e-6) - each.high) < tolerance);
        CHECK(std::abs(instrument.VoltsAt(eChanId::ch1, -50e-6) - each.low) < tolerance);
    }
}

TEST_CASE("A stopped record keeps its volts, but for what the user corrects") {
    tInstrument instrument;
    instrument.board.Run("input ch1 square freq=5000 vpp=0.4 offset=0.3");
    instrument.Set("mainScale=50e-6 chan1Scale=0.2 chan1TrigLevel=0.3");
    instrument.Acquire();
    // From here a new acquisition would find no square wave, so the volts below can come only from
    // the stored record.
    instrument.board.Run("input ch1 open");
    instrument.Check("dataSampleRate=5e9");
    instrument.Set("mainScale=1e-3");
    // The rate of the data stays, while the rate for the next acquisition follows the new time
    // scale.
    instrument.Check("dataSampleRate=5e9 acqSampleRate=250e6");
    instrument.Set("mainScale=50e-6");

    const auto high = [&] {
        REQUIRE(RequestSigPathReprocess());
        return instrument.VoltsAt(eChanId::ch1, 50e-6);
    };
    // Scale, offset and coupling belong to the next acquisition. Had the coupling been applied to
    // the record, its high level would be 0.2 V.
    instrument.Set("chan1Scale=1 chan1Offset=0.5 chan1Coupling=ac");
    CHECK(high() == doctest::Approx(0.5).epsilon(0.05));
    instrument.Set("chan1Invert=on");
    CHECK(high() == doctest::Approx(-0.5).epsilon(0.05));
    // Settings add up in this case: the record is still inverted, so the probe's factor makes -0.5
    // V into -5 V.
    instrument.Set("chan1ProbeAtten=10");
    CHECK(high() == doctest::Approx(-5).epsilon(0.05));
}

TEST_CASE("Averages and high resolution are quieter, peak detect finds what lies between the samples") {
    tInstrument instrument;
    instrument.board.Run("input ch1 open");
    const auto noiseOf = [&](const std::string& mode) {
        instrument.Reset();
        // An open input has no edge to trigger on, so the sweep has to be automatic.
        instrument.Set("chan1Scale=0.001 mainScale=10e-6 trigSweepMode=auto acqMode=" + mode);
        instrument.Acquire();
        return Noise(instrument.Screen(eChanId::ch1));
    };
    const double normal = noiseOf("normal");
    CHECK(normal > 0);
    // Averaging 16 records of independent noise leaves a quarter of it in theory; 0.4 allows for
    // chance.
    CHECK(noiseOf("avg avgCount=16") < 0.4 * normal);
    CHECK(noiseOf("highRes") < 0.5 * normal);

    // 1 ns every 100 ms, in samples of 250 ns, and a trigger that looks elsewhere.
    instrument.board.Run("input ch1 pulse width=1e-9 freq=10 vpp=2 offset=1");
    const auto highestOf = [&](const std::string& mode) {
        instrument.Reset();
        instrument.Set("chan1Scale=0.5 edgeSrc=ch2 mainScale=0.1 trigSweepMode=auto acqMode=" + mode);
        instrument.Acquire();
        int highest = 0;
        for (const tWavePoint& point : instrument.Screen(eChanId::ch1).Points())
            highest = std::max<int>(highest, point.maximum);
        // The pulses reach from 0 to 2 V, so 1 V separates records that caught one from those that
        // didn't. The code is turned into volts with the scale of the same record.
        return instrument.Screen(eChanId::ch1).scale.Volts(highest);
    };
    // One record in a hundred has a sample within a pulse.
    CHECK((highestOf("normal") < 1 || highestOf("normal") < 1));
    // Peak detect has to find a pulse in a single try, where a normal record gets a second one if
    // it happens to catch a pulse.
    CHECK(highestOf("peak") > 1);
}

TEST_CASE("Skew takes back the time that a cable adds to its channel") {
    tInstrument instrument;
    instrument.board.Run("input ch1 square freq=1e6 vpp=2");
    instrument.board.Run("input ch2 square freq=1e6 vpp=2");
    // The screen spans 250 ns to each side and the half period is 500 ns, so the edge at the
    // trigger is the only one in view. The skew moves it to -50 ns on channel 2.
    instrument.Set("chan1Scale=0.5 chan2Scale=0.5 chan2On=on mainScale=50e-9 chan2Skew=50e-9");
    instrument.Acquire();
    // At -70 ns both channels are low, at -40 and -20 ns just channel 2 is high, and from 30 ns on
    // both are.
    for (const double time : {-70e-9, -40e-9, -20e-9, 30e-9, 60e-9}) {
        CAPTURE(time);
        CHECK((instrument.VoltsAt(eChanId::ch1, time) > 0) == (time > 0));
        CHECK((instrument.VoltsAt(eChanId::ch2, time) > 0) == (time > -50e-9));
    }
}
