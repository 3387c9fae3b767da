/*
 * Measures how well the vertical calibration removes a board's errors. One test drives the
 * measuring class directly and compares gains, thresholds and hysteresis with known values; the
 * others run the calibration steps in table order and look at the factors or at the error left on
 * screen. The factors are shared by all tests, so those that change them put the defaults back,
 * before the steps or at the end.
 */
#include "calibration/calibration_steps.h"
#include "calibration/levels/channel_steps.h"
#include "calibration/levels/dc_search.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/setup/vertical_scale.h"
#include "settings/channel/channel_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;

namespace {

// Runs the first steps of a channel, up to this one.
eCalResult RunSteps(int channel, std::string_view last) {
    for (const tCalStep& step : CalSteps()) {
        if (!step.run || step.repeat == tCalStep::once) continue;
        INFO(std::string(step.name));
        const eCalResult result = step.run(channel);
        CHECK_MESSAGE((result == eCalResult::passed || step.name == last), std::string(step.name));
        if (result != eCalResult::passed || step.name == last) return result;
    }
    return eCalResult::notRun;
}

// How many divisions a level is shown from where it belongs, at worst.
double WorstError(const tInstrument& instrument, eChanId channel) {
    // Scale and offset are read back from the settings rather than passed in, so the error is
    // reckoned in the divisions actually in force.
    const double scale = ctrl::chanScale[Number(channel)], offset = ctrl::chanOffset[Number(channel)];
    double worst = 0;
    for (const double division : {-3.5, 0.0, 3.5}) {
        const double volts = offset + division * scale;
        // Goes from volts to a converter code and back. At 0.1 V a division, 3.5 divisions are
        // 0.35 V; if 0.352 V is shown, the error is 0.02 divisions.
        const double shown = WorkingScale(channel).Volts(instrument.Code(channel, volts));
        worst = std::max(worst, std::abs(shown - volts) / scale);
    }
    return worst;
}

}  // namespace

TEST_CASE("the front end's levels are measured as its factors have them") {
    tInstrument instrument;
    instrument.board.Run("input ch2 dc offset=0");
    // Channels count from 0 here, so 1 is the input that the board calls ch2.
    cPellinDcCal cal(1);
    REQUIRE(cal.SetupChannel());
    for (const int gain : {0, 8, 15}) {
        CAPTURE(gain);
        cal.SetGain(gain);
        // Comes after the gain is set, because the width of the window depends on it.
        cal.SetupOffsetWindow(0, cPellinDcCal::HalfWindow(gain));
        const auto path = cal.MeasureGainAndOffset();
        REQUIRE(path);
        // The measured gain differs between the three settings, but its product with the factor
        // for that setting must be the same for all of them.
        CHECK(path->gain * cal.Factors().maxRange[0][0][0][gain] == doctest::Approx(0.390625).epsilon(1e-3));
        CHECK(std::abs(path->offset) < 2e-4);
    }
    cal.SetGain(8);
    cal.SetupOffsetWindow(0, 0.625);
    for (const int comparator : {0, 1}) {
        CAPTURE(comparator);
        cal.SelectTrigPath(comparator);
        cal.CancelOffsetError(false);
        // Threshold and DAC step are measured at hysteresis code 0; the code is raised to 39 only
        // for the hysteresis search.
        cal.FrontEnd().SetHystCode(0);
        // A search that finds nothing counts as 0, which is 0.019 away from the expected level and
        // so fails the check.
        CHECK(std::abs(cal.FindTrigThreshold().value_or(0) - 0.019) < 5e-4);
        CHECK(cal.MeasureTrigDacStep().value_or(0) == doctest::Approx(0.37094 + 0.32277).epsilon(1e-3));
        cal.FrontEnd().SetHystCode(39);
        CHECK(std::abs(cal.HystSearch().value_or(0) - 0.4 * 0.42 / 8) < 5e-4);
    }
    cal.SetupOffsetWindow(-1, 0.1);
    CHECK_FALSE(cal.FindLevel(128));  // it lies elsewhere
    CHECK(cal.WhyNot() == eCalResult::failed);
}

TEST_CASE("the steps take a board's errors out of every range") {
    constexpr std::pair<const char*, const char*> boards[] = {{"model brask bandwidth=1000", "errors seed=1"},
                                                              {"model brask bandwidth=1000", "errors none"},
                                                              {"model brask channels=2", "errors seed=2"},
                                                              {"model entry", "errors seed=3"},
                                                              {"model tarnik", "errors seed=4"}};
    for (const auto& [model, errors] : boards) {
        INFO((std::string(model) + ", " + errors));
        tInstrument instrument(model);
        for (const char* line : {errors, "input ch1 calibrator", "input ch2 calibrator"}) instrument.board.Run(line);
        // Factors outlive the instrument, so without this a board would start from the corrections
        // found for the one before it.
        SetDefaultFactors(FrameCal());
        REQUIRE(RunSteps(0, "50 Ohm Offset") == eCalResult::passed);
        for (const char* setup :
             {"chan1Impedance=1meg chan2On=off", "chan1Impedance=1meg chan2On=on", "chan1Impedance=50 chan2On=off",
              "chan1Impedance=50 chan2On=on", "chan1Impedance=1meg chan2On=off chan3On=on chan4On=on"}) {
            INFO(std::string(setup));
            instrument.Reset();
            instrument.Set(std::string("runMode=stop chan1On=on ") + setup);
            // The limit is relative to the scale: 0.05 divisions are 50 microvolts at 1 mV a
            // division and 0.25 V at 5 V.
            for (const char* scale : {"0.001", "0.0035", "0.01", "0.03", "0.1", "0.2", "0.25", "1", "5"}) {
                instrument.Set(std::string("chan1Scale=") + scale);
                INFO(std::string(scale));
                CHECK(WorstError(instrument, eChanId::ch1) < 0.05);
            }
        }
    }
}

TEST_CASE("a step's end comes at once with the flatness that was found") {
    tInstrument instrument("model brask bandwidth=1000");
    instrument.board.Run("errors ch1 peaking=7");
    instrument.board.Run("input ch1 calibrator");
    REQUIRE(DcLoopFlatnessCal(0) == eCalResult::passed);
    const auto& found = FrameCal().channels[0].flatness;
    // Both lists go through the first index and then the second, and each code may be one off its
    // best value.
    const int codes[] = {found[0][0], found[0][1], found[1][0], found[1][1]}, best[] = {128, 109, 126, 129};
    for (int i = 0; i < 4; ++i) CHECK(std::abs(codes[i] - best[i]) <= 1);
    SetDefaultFactors(FrameCal());
}

TEST_CASE("a defect fails the step that meets it") {
    tInstrument instrument;
    instrument.board.Run("errors ch1 divider=25");
    instrument.board.Run("input ch1 calibrator");
    SetDefaultFactors(FrameCal());
    // RunSteps also checks that the steps before this one pass, so the defect has to show up here
    // and no earlier.
    CHECK(RunSteps(0, "Atten Gain and Offset") == eCalResult::failed);
    SetDefaultFactors(FrameCal());
}
