/*
 * Checks converter calibration by its result: sines go into the inputs, and the effective bits of
 * the worst active channel must be low before the steps and high after them. The same check runs
 * twice on each model, with the second channel off and on, around a calibration fed by the
 * calibrator's signal. The calibrator itself has to be measured first, because the converter step
 * relies on its levels. A second test leaves the inputs open and expects both steps to fail.
 */
#include <algorithm>

#include "calibration/converters/converter_bench.h"
#include "calibration/converters/converter_steps.h"
#include "calibration/converters/effective_bits.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/converter_chip.h"
#include "tests/settings/instrument.h"

using namespace orvista;

namespace {

void Connect(const tInstrument& instrument, const std::string& signal) {
    for (int i = 1; i <= PlatformProfile().analogChannels; ++i)
        instrument.board.Run("input ch" + std::to_string(i) + " " + signal);
}

// The worst of the channels that are on, with a sine of seven divisions.
double EffectiveBits(const tInstrument& instrument, double frequency) {
    Connect(instrument, "sine vpp=7 freq=" + std::to_string(frequency));
    // Starts above any result a converter could give, so the first channel measured replaces it.
    // The mask then keeps sources that aren't analog out of the measurement.
    double worst = 99;
    for (const eChanId channel : SignalSources().needed.Get() & kAnalogSources)
        worst = std::min(worst, MeasureEffBits({.channel = Number(channel), .frequency = frequency}).bits);
    return worst;
}

}  // namespace

TEST_CASE("a converter's slices become alike, alone and with a partner") {
    for (const char* model :
         {"model brask", "model tarnik channels=2 rate=4", "model entry", "model entry channels=2"}) {
        CAPTURE(model);
        tInstrument instrument(model);
        instrument.board.Run("errors seed=3");
        // Each frequency has two limits with a gap between them. At 10 MHz a result of 5 bits
        // fails both ways: too good for a board with errors, too poor for a calibrated one.
        const auto check = [&](bool isCalibrated) {
            for (const char* partner : {"off", "on"}) {
                CAPTURE(partner);
                instrument.Reset();
                instrument.Set(std::string("chan1Scale=1 chan2Scale=1 chan2On=") + partner);
                // Gains, zeros and weights show at any frequency, instants at high ones.
                for (const auto& [frequency, before, after] : {std::tuple(10e6, 4.6, 6.0), {190e6, 4.6, 5.6}}) {
                    CAPTURE(frequency);
                    const double bits = EffectiveBits(instrument, frequency);
                    if (isCalibrated)
                        CHECK(bits > after);
                    else
                        CHECK(bits < before);
                }
            }
        };
        check(false);
        Connect(instrument, "calibrator");
        REQUIRE(CalibrateCalibrator(0) == eCalResult::passed);
        REQUIRE(CalibrateConverters(0) == eCalResult::passed);
        check(true);
    }
}

TEST_CASE("converters aren't calibrated without the calibrator's signal") {
    tInstrument instrument;
    Connect(instrument, "open");
    CHECK(CalibrateConverters(0) == eCalResult::failed);  // nothing is known of its levels
    CHECK(CalibrateCalibrator(0) == eCalResult::failed);
}
