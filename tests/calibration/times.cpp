/*
 * Puts known timing errors on a board, runs the timing steps and checks the outcome twice: in the
 * stored factors, and in what the instrument then shows for edges, patterns and pulse widths. Each
 * test sets errors with Drift, runs steps with Calibrate and then calls the checks it needs. The
 * order matters, because Drift also clears the factors that an earlier calibration stored. The
 * instrument's destructor restores the default factors, which are shared with other tests.
 */
#include "calibration/times/delay_steps.h"
#include "calibration/times/pattern_step.h"
#include "calibration/times/timer_steps.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/meters/frequency_counter.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"
#include "settings/measurement/immediate_measurement.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/known_triggers.h"
#include "settings/trigger/patterns.h"
#include "settings/trigger/trigger_controls.h"
#include "tests/settings/instrument.h"

using namespace orvista;
using namespace orvista::ctrl;

namespace {

struct tCalibratedInstrument : tInstrument {
    explicit tCalibratedInstrument(const std::string& model) : tInstrument(model) { board.Run("clock speed=20"); }
    ~tCalibratedInstrument() { SetDefaultFactors(FrameCal()); }

    // Starts from default factors and a board without errors, so errors from successive calls
    // don't pile up. An empty list leaves the board without any.
    void Drift(std::initializer_list<const char*> errors) {
        SetDefaultFactors(FrameCal());
        REQUIRE(board.Run("errors none") == "ok");
        for (const std::string line : errors) REQUIRE(board.Run("errors " + line) == "ok");
    }
    // Must follow Drift, which clears the board's errors first.
    void DriftTriggers(int picoseconds) {
        for (int i = 1; i <= PlatformProfile().analogChannels; ++i)
            REQUIRE(board.Run("errors ch" + std::to_string(i) + " trigger=" + std::to_string(picoseconds)) == "ok");
    }
    // On all inputs
    void Connect(const std::string& signal) {
        for (int i = 0; i < PlatformProfile().analogChannels; ++i)
            REQUIRE(board.Run("input ch" + std::to_string(i + 1) + " " + signal) == "ok");
        REQUIRE(board.Run("input ext " + signal) == "ok");
    }
    // Each step is called once, with the index of the last channel, such as 3 on a board with
    // four. All steps of one call share one expected result, so a step meant to fail needs a call
    // of its own.
    void Calibrate(std::initializer_list<eCalResult (*)(int)> steps, eCalResult expected = eCalResult::passed) {
        Connect("calibrator");
        CalState().running = true;
        // CHECK lets the loop go on after a wrong result, so the running flag is still cleared
        // afterwards.
        for (const auto step : steps) CHECK(step(PlatformProfile().analogChannels - 1) == expected);
        CalState().running = false;
        Reset();
    }
    double Measure(const tMeasDefinition& definition) {
        ResolveAndApply();
        const auto result = InstallMeasurement(definition);
        return result && result->status == eMeasStatus::ok ? result->value : 1;
    }
};

void CheckFactors() {
    const tTrigTimerCal& timers = FrameCal().trigTimer;
    const bool hasSetupHold = PlatformProfile().platform != ePlatform::braskEntry;
    constexpr double twoSteps = 84e-12;  // of a timer: where a time begins, and where it ends
    // The expected values belong to one set of errors, with delaystep=5 and oscillator=-1. A delay
    // of 300 ps becomes 315 ps and a fine one of 70 ps becomes 73.5 ps, both 5 percent more,
    // except on the entry platform, where the clock's two delays keep their plain values. An
    // oscillator of 297 MHz is 1 percent below 300 MHz.
    const struct {
        const char* name;
        double factor, expected, tolerance;
    } factors[] = {
        {"first timer", timers.zeroTime1, 1e-9, twoSteps},
        {"second timer", timers.zeroTime2, 1e-9, twoSteps},
        {"fast way", timers.zeroFastPath, 1.2e-9, twoSteps},
        {"long times", timers.syncZeroTime, 25.2e-9, twoSteps},
        {"first timer's steps", timers.fineGain1, 42e-12, 0.5e-12},
        {"second timer's steps", timers.fineGain2, 42e-12, 0.5e-12},
        {"the fast way's steps", timers.fastPathGain, 42e-12, 0.5e-12},
        {"the long times' steps", 1 / timers.syncFineCode, 52.5e-12, 0.2e-12},
        {"clock", timers.syncClick, 5e-9, 1e-12},
        {"oscillator", timers.oscillator, 297e6, 1e5},
        {"clock's delay", timers.longDelayGain, hasSetupHold ? 315e-12 : 300e-12, 1e-12},
        {"clock's fine delay", timers.tromboneGain, hasSetupHold ? 73.5e-12 : 70e-12, 0.5e-12},
        {"clock's way", timers.clockPathOffset, 4e-9, 150e-12},
        {"data's way", timers.dataPathOffset, 2e-9, 250e-12},
        {"pattern's delay", FrameCal().pattern.deltaT.B1, 2.625e-9, 5e-12},
        {"pattern's fine delay", FrameCal().pattern.trombone.B1, 73.5e-12, 0.5e-12},
    };
    for (const auto& [name, factor, expected, tolerance] : factors) {
        CAPTURE(std::string(name));
        CHECK(std::abs(factor - expected) < tolerance);
    }
}

// One edge on all channels, which triggers on each of them.
void CheckEdges(tCalibratedInstrument& instrument) {
    constexpr double tolerance = 0.1e-9;
    const int channels = PlatformProfile().analogChannels;
    instrument.Connect("square freq=20e6 vpp=2 edge=1e-9");
    for (int i = 0; i < channels; ++i) SetChanScaleOffset(eChanId::ch1 + i, 2.5, 0);
    SetupTimebase(100e-9, 0, eTimeRef::center);
    SetAcqMode(eAcqMode::averaging, true, 8);
    // Each channel triggers in turn on both slopes, and each time the edge is measured on all
    // channels. With four channels that makes 32 measurements.
    for (int i = 0; i < channels; ++i) {
        const eChanId source = eChanId::ch1 + i;
        CAPTURE(i);
        SetSourcesOn(kAnalogSources);
        for (const eSlope slope : {eSlope::positive, eSlope::negative}) {
            SetupEdgeTrigger(source, slope, 0);
            for (int k = 0; k < channels; ++k) {
                CAPTURE(k);
                // The crossing has the direction of the trigger slope, so the edge measured is of
                // the kind that triggered.
                const double time = instrument.Measure({.type = eMeasType::timeAtValue,
                                                        .source1 = eChanId::ch1 + k,
                                                        .crossing = slope == eSlope::positive ? 1 : -1});
                // The signal repeats every 50 ns, so any of its periods may be the one measured.
                // The remainder folds the time to the nearest period: 49.95 ns counts as -0.05 ns.
                CHECK(std::abs(std::remainder(time, 50e-9)) < tolerance);
            }
        }
    }
}

// They are high together. Each of them in turn is the last one to rise, and is so at time zero.
void CheckPattern(tCalibratedInstrument& instrument, std::initializer_list<eChanId> inputs, double tolerance) {
    constexpr double level = 1.5;
    const std::string edge = "square freq=1e6 vpp=3 offset=1.5 edge=1e-9";
    const auto name = [](eChanId source) {
        const bool isDigital = kDigitalBits.IsMember(source);
        return (isDigital ? "d" : "ch") +
               std::to_string(isDigital ? Number(source) - Number(eChanId::d0) : Number(source) + 1);
    };
    std::string pattern = kAnyPattern;
    // A source's number is its position in the pattern, and positions not listed keep matching any
    // level.
    for (const eChanId input : inputs) pattern[std::size_t(Number(input))] = '1';
    SetupTimebase(100e-9, 0, eTimeRef::center);
    for (int i = 0; i < PlatformProfile().analogChannels; ++i) SetChanScaleOffset(eChanId::ch1 + i, 8, level);
    for (const eChanId input : inputs) SetSourceTrigLevel(input, level);
    for (const eChanId last : inputs) {
        CAPTURE(pattern);
        CAPTURE(name(last));
        // Puts the edge on all analog inputs first. The loop below then holds the pattern's other
        // inputs at 3 V, above the 1.5 V level, so the pattern completes exactly when the last one
        // rises through the middle of its 0 to 3 V swing.
        instrument.Connect(edge);
        eChanId shown = eChanId::ch1;
        for (const eChanId input : inputs) {
            // Looks for the first analog channel outside the pattern, which still carries the edge
            // and can stand in for a digital input. With ch1 and d0 it moves on from ch1 to ch2.
            if (input == shown) shown = shown + 1;
            REQUIRE(instrument.board.Run("input " + name(input) + " " + (input == last ? edge : "dc offset=3")) ==
                    "ok");
        }
        if (kAnalogSources.IsMember(last)) shown = last;
        SetSourcesOn({shown});
        trigMode.Set(eTrigMode::pattern);
        patnPattern.Set(pattern);
        // A measurement that fails comes back as 1 second, far outside the tolerance.
        const double time = instrument.Measure({.type = eMeasType::timeAtValue, .source1 = shown, .level = level});
        CHECK(std::abs(time) < tolerance);
    }
    // Connect reaches only the analog and external inputs, so digital ones would otherwise keep
    // their signal into the next check.
    for (const eChanId input : inputs)
        if (kDigitalBits.IsMember(input)) REQUIRE(instrument.board.Run("input " + name(input) + " open") == "ok");
}

void CheckWidths(tCalibratedInstrument& instrument) {
    constexpr double tolerance = 0.2e-9;
    for (const double width : {10e-9, 20e-9, 24e-9, 30e-9, 50e-9, 100e-9}) {
        CAPTURE(width);
        // The same width is tried from both sides: for 10 ns, a pulse of 9.8 ns must not trigger
        // and one of 10.2 ns must.
        for (const double off : {-tolerance, tolerance}) {
            CAPTURE(off);
            char pulse[80];
            // Four significant digits keep the 0.2 ns even at 100 ns, as 1.002e-07. std::to_string
            // has six decimals and would turn such a width into zero.
            std::snprintf(pulse, sizeof pulse, "pulse freq=1e6 vpp=2 width=%.4g", width + off);
            instrument.Connect(pulse);
            SetupGlitchGtTrigger(eChanId::ch1, eSlope::positive, width, 0);
            ResolveAndApply();
            double hertz = 0;
            // Only the counter's status tells whether there were triggers; the frequency is not
            // looked at.
            const bool triggers =
                CounterDriver().MeasureSignal(hertz, reg::triggerSignal, 1e-4) == eCounterStatus::complete;
            CHECK(triggers == (off > 0));
        }
    }
}

}  // namespace

TEST_CASE("a calibration finds the board's times, and edges and pulses are where they belong") {
    for (const char* model : {"model entry", "model brask", "model tarnik"}) {
        CAPTURE(std::string(model));
        tCalibratedInstrument instrument(model);
        instrument.Drift({"timerzero=200 delaystep=5 oscillator=-1", "ch2 skew=1700"});
        // Comes on top of the errors just set, and shifts the triggers of all channels alike.
        instrument.DriftTriggers(-1900);
        instrument.Calibrate({TrigTimeQualCal, SetupAndHoldCal, PatternTrigCal, ChannelDelaysCal, ChannelSkewsCal});
        CheckFactors();
        CheckEdges(instrument);
        CheckPattern(instrument, {eChanId::ch1, eChanId::d0}, 0.15e-9);
        CheckWidths(instrument);
    }
}

TEST_CASE("whichever input completes a pattern triggers at one time, on any board") {
    using enum eChanId;
    constexpr double tolerance = 0.2e-9;  // levels are off, too
    tCalibratedInstrument instrument("model brask");
    for (const char* board : {"seed=2", "seed=3", "seed=10", "seed=14", "seed=19"}) {
        CAPTURE(std::string(board));
        instrument.Drift({board});
        instrument.Calibrate({PatternTrigCal, ChannelDelaysCal, ChannelSkewsCal});
        CheckPattern(instrument, {ch1, d0}, tolerance);
        CheckPattern(instrument, {ch2, ch4, d15}, tolerance);
        CheckPattern(instrument, {ch1, ch2, ch3}, tolerance);
    }
    // Two ways for the skew step to fail while the two before it pass: one channel that is early
    // by itself, then all of them far too early.
    for (const bool together : {false, true}) {
        CAPTURE(together);
        instrument.Drift({"ch3 trigger=-500"});
        if (together) instrument.DriftTriggers(-4000);  // too early for any delay line
        instrument.Calibrate({PatternTrigCal, ChannelDelaysCal});
        instrument.Calibrate({ChannelSkewsCal}, eCalResult::failed);
    }
}

TEST_CASE("a board without errors stays as right as it was") {
    tCalibratedInstrument instrument("model brask");
    instrument.Drift({});
    instrument.Calibrate({InterpolatorCal, TrigTimeQualCal, SetupAndHoldCal, PatternTrigCal, ChannelDelaysCal,
                          ChannelSkewsCal, DigitalDelaysCal});
    // With no error to correct, the digital delay has to come out as exactly zero. CheckFactors
    // isn't used here, because its numbers hold for a drifted board.
    CHECK(FactoryCal().digitalDelay == 0);
    CheckEdges(instrument);
    CheckWidths(instrument);
}
