/*
 * Checks how math functions derive their limits, units, sources and places on the screen, and when
 * the analyzer may choose a scale. Settings go in as text through the instrument, and the controls
 * are read back. Where the dialogue with the analyzer matters, the signal path is halted and a
 * recorder takes the analyzer's place: it keeps the setups it is sent, while the tests hand in
 * reports as if results had arrived.
 */
#include <doctest/doctest.h>

#include "analysis/core/analysis_results.h"
#include "hardware/records/analyzer.h"
#include "hardware/setup/horizontal_axis.h"
#include "settings/math/math_controls.h"
#include "settings/math/results.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;
using doctest::Approx;

namespace {

// In place of the analyzer: keeps what it is told.
class cRecorder : public cUserAnalyzer {
public:
    // Installed for as long as the object lives. A test declares it after the instrument, so it is
    // destroyed first and the earlier analyzer is back before the instrument goes.
    cRecorder() { Install<cUserAnalyzer>(this); }
    ~cRecorder() override { Install<cUserAnalyzer>(mBefore); }
    void SetupMathFunction(eChanId function, const tMathSetup& setup) override {
        setups[std::size_t(IndexInKind(function))] = setup;
        ++count;
    }
    // Holds the last setup for each function, f1 at 0 and f2 at 1. Tests keep references into it
    // and so see each later setup without asking again.
    std::array<tMathSetup, 2> setups;
    int count = 0;

private:
    // Read by the member initializer, before the constructor's body installs the recorder. Read
    // any later, it would point to the recorder itself.
    cUserAnalyzer* mBefore = &Analyzer();
};

// Delivers a report and publishes it in one go. The test of a late report does these steps apart,
// to change a setting between them.
void Report(const tMathReport& report) {
    AnalysisResults().ReportMathResults(report);
    AnalysisResults().ReportMathResultsComplete();
    PublishMathResults();
}

}  // namespace

TEST_CASE("Scale, offset and unit of a function follow from its operator and its sources") {
    tInstrument instrument;
    struct tCase {
        std::string settings;
        double smallest, largest;  // scale
        // For a sum the range lies around the sum of the channel offsets: 1 + 3 = 4 V, and 16 V a
        // channel to each side gives -28 V to 36 V. Subtracting moves the middle to 1 - 3 = -2 V,
        // so -34 V to 30 V.
        double lowest, highest;    // offset
        // A null pointer leaves the unit unchecked for that row.
        const char *unit, *perDivision;
    };
    const tCase cases[] = {
        // The converter shows 1.27 times the screen, so 40.64 V: 20.32 V a channel.
        {"chan1Scale=2 chan2Scale=2 chan1Offset=1 chan2Offset=3", 1e-4, 10, -28, 36, "V", "V/"},
        {"func1Op=subtract chan1Scale=2 chan2Scale=2 chan1Offset=1 chan2Offset=3", 1e-4, 10, -34, 30, "V", "V/"},
        {"func1Op=multiply chan2Units=amp", 1e-6, 10, -77.4192, 77.4192, "W", "W/"},
        {"func1Op=divide chan2Units=amp", 1e-5, 1e5, -1.2e6, 1.2e6, "Ohm", nullptr},
        // From -2 V to 3 V on the screen.
        {"func1Op=square chan1Scale=0.625 chan1Offset=0.5", 0.01, 10, -13.5056, 27.0112, nullptr, nullptr},
        {"func1Op=fft", 1, 50, -400, 400, "dBV", "dB/"},
        {"func1Op=fft chan1Impedance=50", 1, 50, -400, 400, "dBm", "dB/"},
        {"func1Op=fft chan1Units=amp", 1, 50, -400, 400, "dB", "dB/"},
        {"func1Op=fft func1FftVertType=vRms", 1e-4, 1, -15.24, 15.24, "V", "V/"},
        {"func1Op=measTrend func1MeasTrend=period", 1e-9, 1000, -24000, 24000, "s", "s/"},
        // A product of two channels: 5.08 V by 5.08 V.
        {"func2Op=multiply func1Op=abs func1Src1=f2", 1e-4, 10, -25.8064, 51.6128, nullptr, nullptr},
    };
    for (const tCase& each : cases) {
        CAPTURE(each.settings);
        instrument.Reset();
        instrument.Set(each.settings);
        // The limits are those of f1 in each row, also where f2 is set, since f2 is then its
        // source.
        const Limits &scale = funcScale[0].GetLimits(), &offset = funcOffset[0].GetLimits();
        CHECK(scale.min == Approx(each.smallest));
        CHECK(scale.max == Approx(each.largest));
        CHECK(offset.min == Approx(each.lowest).epsilon(1e-3));
        CHECK(offset.max == Approx(each.highest).epsilon(1e-3));
        if (each.unit) CHECK(FormatUnitsText(funcOffset[0].Format(), eUnitSpelling::plainSymbol) == each.unit);
        if (each.perDivision)
            CHECK(FormatUnitsText(funcScale[0].Format(), eUnitSpelling::plainSymbol) == each.perDivision);
    }
}

TEST_CASE("What can't be chosen for a function") {
    tInstrument instrument;
    const struct {
        // A refused choice leaves what was there before. f2 is a valid source for the fft but not
        // for add, so going back to add brings ch1 and ch2 back.
        const char *settings, *outcome;
    } cases[] = {
        {"func2Op=fft", "func2Op=add"},
        {"pwrSweepIsRunning=off func1Op=measLog", "func1Op=add"},
        {"func1Src1=f2", "func1Src1=ch1"},
        {"func1Op=fft func1Src1=f2", "func1Src1=f2 func1Src2=-1"},
        {"func1Op=fft func1Src1=f2 func1Op=add", "func1Src1=ch1 func1Src2=ch2"},
        {"func1On=on timeMode=xy", "func1On=off"},
        {"func2On=on", "func2On=off"},
    };
    for (const auto& each : cases) {
        CAPTURE(std::string(each.settings));
        instrument.Reset();
        instrument.Set(each.settings);
        instrument.Check(each.outcome);
    }
}

TEST_CASE("The position knob moves a function as far as a channel, a twentieth of a division") {
    tInstrument instrument;
    instrument.Set("func1On=on func1Scale=0.5 func1Offset=0");
    // Three steps of 0.5 V / 20 make 0.075 V.
    funcOffset[0].Step(3);
    instrument.Resolve();
    instrument.Check("func1Offset=0.075");
}

// The picture stays while the numbers change by what the operator makes of the factor 10. A square
// grows by 100. With a linear offset of 2, the 0.1 comes from -1.9 at the source, which becomes
// -19, so -17. A spectrum moves up by 20 dB and keeps its 10 dB a division. A function of ch2
// alone stays as it is.
TEST_CASE("A function keeps its place on the screen when a source has another probe factor") {
    tInstrument instrument;
    HaltSigPath();
    cRecorder analyzer;
    const struct {
        const char *settings, *outcome;
    } cases[] = {
        {"func1Op=lpFilter", "func1Scale=5 func1Offset=1"},
        {"func1Op=square", "func1Scale=50 func1Offset=10"},
        {"func1Op=linear func1LinearOffset=2", "func1Scale=5 func1Offset=-17"},
        {"func1Op=fft", "func1Scale=10 func1Offset=-20"},
        {"func2Op=multiply func1Op=abs func1Src1=f2", "func1Scale=5 func1Offset=1"},
        {"func1Op=lpFilter func1Src1=ch2", "func1Scale=0.5 func1Offset=0.1"},
    };
    for (const auto& each : cases) {
        CAPTURE(std::string(each.settings));
        instrument.Reset();
        instrument.Set(each.settings);
        // Asked only after the row has set the operator, because a spectrum needs a scale and
        // offset in decibels.
        const bool isSpectrum = funcOp[0] == eFiltType::fft;
        const std::string own = isSpectrum ? "func1Scale=10 func1Offset=-40" : "func1Scale=0.5 func1Offset=0.1";
        instrument.Set("func1On=on " + own + " chan1ProbeAtten=10");
        instrument.Check(each.outcome);
        instrument.Set("chan1ProbeAtten=1");
        instrument.Check(own);
    }
    instrument.Reset();
    instrument.Set("func1On=on func1Op=add func1Scale=0.5");
    // The scale was set by hand, so the analyzer has no choice. A sum in which one source alone
    // grows by 10 has no common factor to follow, and the choice goes back to the analyzer.
    CHECK(!analyzer.setups[0].chooseScale);
    instrument.Set("chan1ProbeAtten=10");
    CHECK(analyzer.setups[0].chooseScale);
}

TEST_CASE("The analyzer chooses a scale until somebody sets one") {
    tInstrument instrument;
    HaltSigPath();
    cRecorder analyzer;
    const tMathSetup& setup = analyzer.setups[0];
    instrument.Set("func1Op=subtract func1On=on");
    CHECK(setup.op == eFiltType::subtract);
    CHECK(setup.chooseScale);
    instrument.Set("func1Src2=ch1");
    CHECK(setup.chooseScale);

    // Its picture has that scale already: nothing is computed anew.
    const int before = analyzer.count;
    // A range of 4 over eight divisions makes a scale of 0.5, and the reference becomes the
    // offset.
    Report({.op = eFiltType::subtract, .chosen = tMathChoice{.scale = true, .range = 4, .reference = -0.25}});
    instrument.Check("func1Scale=0.5 func1Range=4 func1Offset=-0.25");
    CHECK(analyzer.count == before);
    instrument.Set("chan1Scale=2");
    CHECK(!setup.chooseScale);

    // A report that comes late doesn't undo what was set meanwhile.
    instrument.Set("func1Op=lpFilter");
    CHECK((setup.chooseScale && setup.chooseCutoff));
    // This report waits unpublished while the cutoff is set by hand. Its range of 8 would make the
    // scale 1, yet the scale stays 0.5 and the cutoff 5000: the whole report is dropped, not just
    // the cutoff.
    AnalysisResults().ReportMathResults(
        {.op = eFiltType::lowPass, .chosen = tMathChoice{.scale = true, .range = 8, .reference = 1, .cutoff = 1e3}});
    instrument.Set("func1LowPassBw=5000");
    PublishMathResults();
    instrument.Check("func1LowPassBw=5000 func1Scale=0.5");
    CHECK((setup.chooseScale && !setup.chooseCutoff));
    instrument.Set("func1Scale=0.2");
    CHECK(!setup.chooseScale);

    Report({.op = eFiltType::lowPass, .error = eMathErrorMsg::bandwidth});
    instrument.Check("func1ErrorMsg=bw");
    instrument.Set("func1On=off");
    instrument.Check("func1ErrorMsg=none");
    // Switching a function off tells the analyzer to stop computing it, and clears its error.
    CHECK(setup.op == eFiltType::none);
    instrument.Set("func1On=on");
    Report({.op = eFiltType::lowPass, .error = eMathErrorMsg::bandwidth});
    instrument.Check("func1ErrorMsg=bw");
}

TEST_CASE("The chosen scale of a slope follows the time base until somebody sets one") {
    tInstrument instrument;
    HaltSigPath();
    cRecorder analyzer;
    const bool& chooses = analyzer.setups[0].chooseScale;
    const auto choose = [] { Report({.chosen = tMathChoice{.scale = true, .range = 8e6}}); };
    // Slopes and integrals change in size with the time base, so a scale chosen at 100 us a
    // division says little at 1 us. A difference of two channels doesn't depend on it.
    for (const auto& [op, follows] : {std::pair{"differentiate", true}, {"integrate", true}, {"subtract", false}}) {
        CAPTURE(op);
        instrument.Set("runMode=run mainScale=1e-4 func1On=on func1Op=" + std::string(op));
        choose();
        instrument.Set("mainScale=1e-6");
        CHECK(chooses == follows);
        choose();
        instrument.Set("func1Scale=2e6");
        instrument.Set("mainScale=1e-5");
        CHECK(!chooses);
    }
}

TEST_CASE("A spectrum shows all of its record until somebody chooses a part") {
    tInstrument instrument;
    instrument.Set("func1Op=fft func1On=on mainScale=1e-3");
    const double span = funcFftSpan[0];
    // The span starts at 0 Hz, so its center is half of it. A time base ten times slower leaves a
    // tenth of the span.
    CHECK(funcFftCenter[0] == span / 2);
    instrument.Set("mainScale=1e-2");
    CHECK(funcFftSpan[0] == Approx(span / 10));
    const cDvrXAxis& axis = TimeDriver().GetSourceDriver(eChanId::f1, eWindow::main);
    CHECK(axis.LeftEdge() == Approx(0));
    CHECK(axis.RightEdge() == Approx(funcFftSpan[0]));

    instrument.Set("func1FftSpan=2000 func1FftCenter=5000 mainScale=1e-3");
    instrument.Check("func1FftSpan=2000 func1FftCenter=5000 func1LockFreq=off");
    // The center of 5000 less half the span of 2000; the change of mainScale no longer matters.
    CHECK(axis.LeftEdge() == Approx(4000));
    instrument.Set("func1Preset");
    instrument.Check("func1LockFreq=on");
    // The time base is at 1 ms a division again, so the preset must give the very span seen at
    // first.
    CHECK(funcFftSpan[0] == Approx(span));
    CHECK(funcFftCenter[0] == Approx(span / 2));
}
