// The steps that calibrate what triggers, on a board whose comparators are off.

#include "calibration/calibration_steps.h"
#include "calibration/converters/raw_data_step.h"
#include "calibration/levels/comparator_steps.h"
#include "calibration/levels/overvoltage_step.h"
#include "calibration/levels/threshold_steps.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/external_inputs.h"
#include "runtime/file_system.h"
#include "tests/settings/instrument.h"

using namespace orvista;

namespace {

constexpr eCalResult passed = eCalResult::passed;

// Takes the midpoint of the two switching levels, so the hysteresis drops out: rising at 0.03 V
// and falling at 0.01 V gives 0.02 V.
double Middle(const board::Comparator& input) {
    return (input.rises + input.falls) / 2;
}

// The base is built first because the model must exist before errors can be put on its board.
// REQUIRE ends the test case if the board refuses the error line, so no check runs on a board that
// lacks its errors.
struct tDrifted : tInstrument {
    tDrifted(const std::string& model, const std::string& errors) : tInstrument(model) {
        board.Run("input ch1 open");
        REQUIRE(board.Run(errors) == "ok");
    }
    double PodVolts(int bit) const {
        const auto lock = board::Lock();
        return Middle(board->Get<board::AnalogFrontEnd>().DigitalInput(bit));
    }
    double ExternalVolts() const {
        const auto lock = board::Lock();
        return Middle(board->Get<board::AnalogFrontEnd>().ExternalInput());
    }
};

// How far the two comparators are from the trigger level that the settings want, in divisions.
double WorstLevel(tDrifted& drifted) {
    double worst = 0;
    drifted.Set("trigMode=edge edgeSrc=ch1");
    for (const char* path : {"trigCoup=dc trigHfRej=off", "trigCoup=dc trigHfRej=on", "trigCoup=ac trigHfRej=off"}) {
        drifted.Set(path);
        for (const double scale : {0.01, 0.05, 0.2, 1.0}) {
            drifted.Set("chan1Scale=" + std::to_string(scale));
            for (const double divisions : {-3.0, 0.0, 2.5}) {
                drifted.Set("chan1TrigLevel=" + std::to_string(divisions * scale));
                const double half = 0.2;  // levels are set beside the wanted one by half a hysteresis
                // With 0.2 V a division and a level wanted at 2.5 divisions, 0.5 V, a comparator
                // at 0.46 V counts as exact: 0.46 / 0.2 + 0.2 - 2.5 = 0.
                for (const int comparator : {0, 1})
                    worst = std::max(
                        worst, std::abs(drifted.TriggerVolts(eChanId::ch1, comparator) / scale + half - divisions));
            }
        }
    }
    return worst;
}

}  // namespace

TEST_CASE("trigger levels are right after a channel's steps, whatever was off") {
    struct {
        const char *model, *errors;
        bool isOff = true;
    } const cases[] = {{"model brask", "errors none", false},
                       {"model brask bandwidth=1000", "errors ch1 level=10 levelstep=1"},
                       {"model tarnik", "errors seed=3"},
                       {"model entry", "errors seed=4"}};
    for (const auto& c : cases) {
        CAPTURE(c.model);
        tDrifted drifted(c.model, c.errors);
        // Works in both directions: boards with errors must start more than 0.15 divisions off, or
        // the later check would prove nothing, and the one without errors must already be within
        // that.
        CHECK((WorstLevel(drifted) > 0.15) == c.isOff);
        for (const char* cable : {"input ch1 calibrator", "input ch2 calibrator"}) drifted.board.Run(cable);
        // Steps run in the table's order, for the first channel only. Those done once are passed
        // over, and the loop ends after the hysteresis step has run, not before it.
        for (const tCalStep& step : CalSteps()) {
            if (step.repeat == tCalStep::once) continue;
            CAPTURE(step.name);
            REQUIRE(step.run(0) == passed);
            if (step.run == TriggerHysteresisCal) break;
        }
        drifted.Reset();
        CHECK(WorstLevel(drifted) < 0.1);
        // Approx multiplies its epsilon by one plus the larger value, so 0.002 allows about 0.004
        // to either side of 1.011.
        CHECK(FrameCal().channels[0].trigGain[0][2] == doctest::Approx(1.011).epsilon(0.002));
        CHECK(std::abs(FrameCal().channels[0].hysteresis[0] - 39) <= 1);
        CHECK(std::abs(FrameCal().channels[0].hysteresis[1] - 62) <= 1);
    }
}

TEST_CASE("the other inputs switch at 0 V after their steps") {
    for (const char* model : {"model tarnik", "model entry"}) {
        CAPTURE(model);
        tDrifted drifted(model, "errors external=20");
        const bool hasPods = PlatformProfile().HasDigitalChannels();
        const int lastPod = PlatformProfile().LastPod();
        // Pods count from 0 here but from 1 in the board's commands. The first is shifted up and
        // later ones down, so a single correction shared by several pods can't pass the last loop.
        for (int pod = 0; pod <= lastPod; ++pod)
            drifted.board.Run("errors pod" + std::to_string(pod + 1) + " level=" + (pod == 0 ? "50" : "-50"));
        ApplyExternalInputs();
        // Copied before the steps run, so the levels before and after them are compared with the
        // same wanted values.
        const double external = ChanFrontEnd(eChanId::ext).mTrigLevel, logic = ChanFrontEnd(eChanId::d0).mTrigLevel;
        CHECK(drifted.ExternalVolts() - external == doctest::Approx(0.02).epsilon(0.05));
        REQUIRE(ExtTrigCal(0) == passed);
        CHECK(std::abs(drifted.ExternalVolts() - external) < 0.001);
        CHECK(FrameCal().extTrigZero[0][1][1][0] == 0.0f);  // never used
        if (!hasPods) continue;
        CHECK(drifted.PodVolts(0) - logic == doctest::Approx(0.05).epsilon(0.05));
        REQUIRE(DigThreshCal(0) == passed);
        // A pod has eight bits and its first one stands for it: pod 1 is read at bit 8.
        for (int pod = 0; pod <= lastPod; ++pod) CHECK(std::abs(drifted.PodVolts(8 * pod) - logic) < 0.001);
    }
}

TEST_CASE("an input that never moves fails its step, and the old factor stays") {
    tDrifted drifted("model brask", "errors none");
    drifted.board.Run("input ext dc offset=9");
    CHECK(ExtTrigCal(0) == eCalResult::failed);
    // All eight bits of the first pod are held at a constant voltage, so moving the threshold
    // finds no level at which they switch.
    for (int bit = 0; bit < 8; ++bit) drifted.board.Run("input d" + std::to_string(bit) + " dc offset=15");
    CHECK(DigThreshCal(0) == eCalResult::failed);
    // 0x20000 and 131072 are the same number, so both checks expect the same starting factor to
    // survive a failed step.
    CHECK(FrameCal().podZero[0] == 0x20000u);
    CHECK(FrameCal().extTrigZero[0][0][0][0] == 131072.0f);
}

TEST_CASE("raw samples come into a file, as many as another one says") {
    tDrifted drifted("model brask", "errors none");
    struct {
        const char* wanted;
        // Blanks and line ends around the number are accepted. Zero, a negative number and 4000001
        // are refused, and each of them gives 100,000 lines instead.
        int lines;
    } const cases[] = {{"1000", 1000}, {" 17\r\n", 17}, {"0", 100'000}, {"4000001", 100'000}, {"-5", 100'000}};
    for (const auto& c : cases) {
        CAPTURE(c.wanted);
        REQUIRE(WriteWholeFile("\\temp\\pts.txt", c.wanted));
        REQUIRE(DataAcqCal(0) == passed);
        // A missing file reads as empty text. That gives a count of 0 lines, and stoi then throws,
        // so the absence can't go unnoticed.
        const std::string text = ReadWholeFile("\\temp\\rawData.txt").value_or("");
        CHECK(std::ranges::count(text, '\n') == c.lines);
        CHECK(std::abs(std::stoi(text) - 128) < 30);  // the first input is at rest
    }
}

TEST_CASE("the over-voltage monitors of channels that exist are taken over") {
    tDrifted drifted("model brask channels=2", "errors ch1 overvoltage=4");
    REQUIRE(OvervoltageCal(0) == passed);
    // The error of 4 on the first channel turns 0x78 into 0x7C, and the other entries stay at
    // 0x78. The register holds the same four bytes with the first channel in the lowest one, hence
    // 0x7878787C.
    const std::uint8_t expected[] = {0x7C, 0x78, 0x78, 0x78};
    CHECK(std::ranges::equal(FrameCal().overVoltage, expected));
    const auto lock = board::Lock();
    CHECK(drifted.board->Value(reg::fpga::overvoltage_null) == 0x7878787Cu);
}
