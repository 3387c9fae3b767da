// The delay lines of the pattern detectors, which make channels as late as digital inputs.
#include "calibration/times/pattern_step.h"

#include "calibration/times/time_bench.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/meters/frequency_counter.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/platform_profile.h"
#include "runtime/polynomial_fit.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/timebase/run_control.h"
#include "settings/trigger/known_triggers.h"

namespace orvista {
namespace {

using namespace ctrl;

tPatternCal& Factors() {
    return FrameCal().pattern;
}

// Measures each delay line alone, with the other at code 0, against the time with both at 0. Each
// line is stored as soon as it is fitted, so it stays when a later step fails.
class cPatternCalibration {
public:
    eCalResult Run() {
        CalLog().Line("**Pattern Delay Cal**");
        if (!mBench.SetupVertical()) return mBench.Fail("Could not scale the edge properly");
        SetupTimebase(50e-9, 0, eTimeRef::center);
        // Normal sweep, so that only the edge triggers and no automatic trigger gets into the
        // measurement.
        SetupEdgeTrigger(eChanId::ch1, eSlope::negative, mBench.Level(), {.sweep = eTrigSweepMode::normal});
        ResolveAndApply();
        const auto zero = MeasureCrossing(0, 0);
        if (!zero) return mBench.Fail("Could not find first Tvolt measurment");
        mZero = *zero;
        CalLog().Line("  Zero Time = %fns", mZero * kNs);

        const auto coarse = Sweep({1, 2, 3}, "DeltaT", [this](int code) { return MeasureCrossing(code, 0); });
        if (!coarse) return mBench.Fail("Could not find Tvolt measurment");
        Factors().deltaT = *coarse;
        CalLog().Line("  DeltaT Gain  : %fns/code", coarse->B1 * kNs);
        CalLog().Line("  DelatT Offset: %fns", coarse->B0 * kNs);

        const auto fine =
            Sweep({1, 9, 17, 25, 33, 41, 49, 57}, "TBone", [this](int code) { return MeasureCrossing(0, code); });
        if (!fine) return mBench.Fail("Could not find Tvolt measurment");
        Factors().trombone = *fine;
        CalLog().Line("  TBone Gain  : %fns/code", fine->B1 * kNs);
        CalLog().Line("  TBone Offset: %fns", fine->B0 * kNs);
        return CalXtrigDelay();
    }

private:
    // Writes both codes before it measures, so nothing is left over from the sweep before. More
    // delay makes the trigger later, and the falling edge then stands earlier on the screen.
    std::optional<double> MeasureCrossing(int deltaT, int trombone) {
        cHoskarTrigPatternBlock& patterns = TrigDriver().Patterns();
        patterns.AllowDelay();
        patterns.SetDeltaT(1, deltaT);
        patterns.SetTrombone(1, trombone);
        patterns.Write();
        return mBench.MeasureTVolt(eSlope::negative);
    }

    template <class Measure>
    std::optional<tCalLine> Sweep(std::initializer_list<int> codes, const char* name, const Measure& measure) {
        cPolyFit delays;
        // Code 0 is the reference itself, so it counts as a point without another measurement. The
        // others are differences to it: with mZero at 0.2 ns, an edge at -0.8 ns for code 2 gives
        // the point (2, 1 ns).
        delays.AddPoint(0, 0);
        for (const int code : codes) {
            const auto time = measure(code);
            if (!time) return {};
            CalLog().Line("    %s = %d : Time Delta = %fns", name, code, (mZero - *time) * kNs);
            delays.AddPoint(code, mZero - *time);
        }
        double fit[2];
        delays.Fit(1, fit);
        return tCalLine{fit[0], fit[1]};
    }

    // How late the trigger may be so that the timer that admits it is still in time.
    eCalResult CalXtrigDelay() {
        constexpr int latest = 7, reserve = 2;
        CalLog().Line("**Xtrig Delay Cal**");
        Factors().xtrigDelay = 0;
        if (!PlatformProfile().HasDigitalChannels()) return eCalResult::passed;  // these are what it is for
        SetupPatternGtTrigger({.channel1 = ePattern::high, .d0 = ePattern::low, .level1 = mBench.Level()}, 5e-9);
        ResolveAndApply();
        // Whether the counter gets a complete count of triggers within 1 ms; how many there are
        // doesn't matter.
        const auto triggers = [](int delay) {
            constexpr double gate = 1e-3;
            TrigDriver().Control().SetXtrigDelay(delay);
            TrigDriver().Control().Write();
            double hertz = 0;
            return CounterDriver().MeasureSignal(hertz, reg::triggerSignal, gate) == eCounterStatus::complete;
        };
        if (!triggers(0)) return mBench.Fail("Failed.  Could not get a duration trigger to fire.");
        // Stops at the first delay that no longer triggers, or at 7, which isn't tried.
        int delay = 1;
        while (delay < latest && triggers(delay)) ++delay;
        // Stays two steps below where the search stopped. If 4 still triggers and 5 doesn't, 3 is
        // kept; if 1 already fails, the 0 from above remains.
        if (delay >= reserve) Factors().xtrigDelay = std::uint32_t(delay - reserve);
        CalLog().Line("  Final Qual Delay Setting: %d", int(Factors().xtrigDelay));
        return eCalResult::passed;
    }

    cTimeBench mBench;
    // Where the falling edge stands with both delay lines at code 0, in seconds. It has to be
    // measured before any sweep.
    double mZero = 0;
};

}  // namespace

eCalResult PatternTrigCal(int) {
    return cPatternCalibration().Run();
}

}  // namespace orvista
