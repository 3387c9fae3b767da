#include <cstdlib>

#include "calibration/calibration_steps.h"
#include "calibration/levels/dc_search.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/setup/vertical_scale.h"
#include "tests/settings/instrument.h"

using namespace orvista;

namespace {

// Runs the first steps of a channel, up to this one.
eCalResult RunSteps(int channel, std::string_view last) {
    for (const tCalStep& step : CalSteps()) {
        if (!step.run || step.repeat == tCalStep::once) continue;
        CAPTURE(step.name);
        const eCalResult result = step.run(channel);
        CHECK_MESSAGE((result == eCalResult::passed || step.name == last), step.name);
        if (result != eCalResult::passed || step.name == last) return result;
    }
    return eCalResult::notRun;
}

// How many divisions a level is shown from where it belongs, at worst, within the screen.
double WorstError(const tInstrument& instrument, eChanId channel, double scale, double offset) {
    double worst = 0;
    for (const double division : {-3.5, 0.0, 3.5}) {
        const double volts = offset + division * scale;
        const double shown = WorkingScale(channel).Volts(instrument.Code(channel, volts));
        worst = std::max(worst, std::abs(shown - volts) / scale);
    }
    return worst;
}

}  // namespace

TEST_CASE("the front end's levels are measured as its factors have them") {
    tInstrument instrument;
    instrument.board.Run("input ch2 dc offset=0");
    cPellinDcCal cal(1);
    REQUIRE(cal.SetupChannel());
    for (const int gain : {0, 8, 15}) {
        CAPTURE(gain);
        cal.SetGain(gain);
        cal.SetupOffsetWindow(0, cPellinDcCal::HalfWindow(gain));
        const auto path = cal.MeasureGainAndOffset();
        REQUIRE(path);
        CHECK(path->gain * cal.Factors().maxRange[0][0][0][gain] == doctest::Approx(0.390625).epsilon(1e-3));
        CHECK(std::abs(path->offset) < 1e-4);
    }
    cal.SetGain(8);
    cal.SetupOffsetWindow(0, 0.625);
    for (const int comparator : {0, 1}) {
        CAPTURE(comparator);
        cal.SelectTrigPath(comparator);
        cal.CancelOffsetError(false);
        cal.FrontEnd().setHystCode(0);
        CHECK(std::abs(cal.FindTrigThreshold().value_or(0) - 0.019) < 5e-4);
        CHECK(cal.MeasureTrigDacStep().value_or(0) == doctest::Approx(0.37094 + 0.32277).epsilon(1e-3));
        cal.FrontEnd().setHystCode(39);
        CHECK(std::abs(cal.hystSearch().value_or(0) - 0.4 * 0.42 / 8) < 5e-4);
    }
    cal.SetupOffsetWindow(-1, 0.1);
    CHECK_FALSE(cal.FindLevel(128));  // it lies elsewhere
    CHECK(cal.WhyNot() == eCalResult::failed);
}

TEST_CASE("the steps take a board's errors out of every range") {
    for (const char* model : {"model brask bandwidth=1000", "model brask channels=2", "model entry", "model tarnik"}) {
        CAPTURE(model);
        tInstrument instrument(model);
        for (const char* line : {"errors seed=7", "input ch1 calibrator", "input ch2 calibrator"})
            instrument.board.Run(line);
        FrameCal().channels[0] = {};  // nothing is taken over
        SetDefaultFactors(FrameCal());
        REQUIRE(RunSteps(0, "50 Ohm Offset") == eCalResult::passed);

        for (const char* path : {"chan1Impedance=1meg", "chan1Impedance=50"}) {
            for (const char* partner : {"chan2On=off", "chan2On=on"}) {
                instrument.Reset();
                instrument.Set(std::string("chan1On=on ") + path + " " + partner);
                for (const double scale : {0.001, 0.0035, 0.01, 0.03, 0.1, 0.2, 0.25, 1.0, 5.0}) {
                    const double offset = 0;
                    CAPTURE(path);
                    CAPTURE(partner);
                    CAPTURE(scale);
                    instrument.Set("chan1Scale=" + std::to_string(scale));
                    CHECK(WorstError(instrument, eChanId::ch1, scale, offset) < 0.1);
                }
            }
        }
    }
}
