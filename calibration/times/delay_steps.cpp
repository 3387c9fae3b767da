// How late each way through the trigger is. The edge that triggers belongs at time zero; where it stands instead is
// what the way's factor lacks.
#include "calibration/times/delay_steps.h"

#include <cmath>
#include <functional>
#include <span>
#include <string>

#include "calibration/times/time_bench.h"
#include "controls/engine.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/acquisition_setup.h"
#include "runtime/platform_profile.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/channel/sources.h"
#include "settings/demo/demo_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/known_triggers.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/wavegen/wavegen_controls.h"

namespace orvista {
namespace {

using namespace ctrl;

// The floor for the timeout trigger, and the duration that the mixed timer pattern has to exceed.
constexpr double shortestTimeout = 5e-9;

struct tPolarity {
    eSlope slope;
    const char* name;
    const char* inError;
    const char* inTable;
};
// Negative has to stay first: CorrectSetupHold and CorrectPatterns take the same index, 0 or 1,
// for this array and for the factors that they correct.
constexpr tPolarity polarities[] = {{eSlope::negative, "neg", "Neg", "NEG_SLOPE"},
                                    {eSlope::positive, "pos", "Pos", "POS_SLOPE"}};

// Adds to each factor what is left of the delay while the present factor is in force. With a
// factor of 1000, an edge found 1 ns late is 3200 counts more, so 4200 is kept.
class cDelayCalibration {
public:
    // The signal is fitted once and then serves all kinds of trigger. The first kind that fails
    // ends the run; factors corrected before that keep their new values.
    eCalResult Run() {
        if (!mBench.SetupForDelays()) return mBench.WhyNot();

        tTrigDelayCal& delays = FrameCal().trigDelays;
        const bool isEntry = PlatformProfile().platform == ePlatform::braskEntry;
        // Only the edge trigger has its external row corrected; in the other two tables row 4
        // stays as it is.
        if (!Twice("edge trigger", [&] { return CorrectPaths(delays.edge, true, SetupEdge); }) ||
            !Twice("timeout trigger", [&] { return CorrectPaths(delays.timeout, false, SetupTimeout); }) ||
            !Twice("runt trigger", [&] { return CorrectPaths(delays.runt, false, SetupRunt); }))
            return mBench.WhyNot();
        if (isEntry)
            CalLog().Line("Not performing setup & hold trigger delay cal on a Brask Entry.");
        else if (!Twice("setup & hold trigger", [this] { return CorrectSetupHold(); }))
            return mBench.WhyNot();
        return Twice("multi-channel", [this] { return CorrectPatterns(); }) ? eCalResult::passed : mBench.WhyNot();
    }

private:
    // Where the edge that triggers is expected
    struct tExpected {
        eSlope edge;
        // Seconds from the trigger; negative when the edge comes before it.
        double time = 0;
    };
    using tSetup = tExpected (*)(const cTimeBench&, eChanId source, eSlope polarity);

    static tExpected SetupEdge(const cTimeBench& bench, eChanId source, eSlope polarity) {
        SetupEdgeTrigger(source, polarity, bench.Level());
        return {polarity};
    }
    static tExpected SetupTimeout(const cTimeBench& bench, eChanId source, eSlope polarity) {
        // The signal has to stay on one side of the middle for this long before the trigger comes,
        // so the edge that began it is expected that much earlier: at -5 ns when the platform's
        // shortest pulse is no longer than 5 ns.
        const double seconds = std::max(shortestTimeout, PlatformProfile().pulseWidth.min);
        SetupPatternBitTrigger(source, polarity == eSlope::positive ? ePattern::high : ePattern::low, seconds,
                               bench.Level());
        return {polarity, -seconds};
    }
    // The signal doesn't reach the other level, and ends at the middle.
    static tExpected SetupRunt(const cTimeBench& bench, eChanId source, eSlope polarity) {
        // A tenth of the screen outside the signal. With a base of 0 V, a top of 0.6 V and a scale
        // of 0.8 V, the far level is 0.68 V or -0.08 V, which the signal doesn't reach.
        const double beyond = bench.Scale() / 10;
        if (polarity == eSlope::positive)
            SetupRuntTrigger(source, polarity, bench.Top() + beyond, bench.Level());
        else
            SetupRuntTrigger(source, polarity, bench.Level(), bench.Base() - beyond);
        // A positive runt is over when the signal falls back through the middle, so the edge at
        // the trigger has the opposite slope.
        return {polarity == eSlope::positive ? eSlope::negative : eSlope::positive};
    }

    // The second pass begins with what the first one has corrected.
    bool Twice(const char* name, const std::function<bool()>& pass) {
        CalLog().Line("\n  %s delay factors", name);
        for (int i = 0; i < 2; ++i) {
            CalLog().Line("    %s: %10.9g", "iteration", double(i));
            if (!pass()) return false;
        }
        return true;
    }

    // How much later than expected the edge stands, in seconds. For a timeout of 5 ns, an edge at
    // -4 ns gives 1 ns. Empty when the measurement failed or was cancelled. The caller sets up the
    // trigger; here it is only applied.
    std::optional<double> Measure(eChanId source, const tExpected& expected) {
        trigConfig.Set();  // the driver takes the factors as they are now
        SetSourcesOn({source});
        ResolveAndApply();
        const auto time = mBench.Measure(
            {.type = eMeasType::timeAtEdge, .source1 = source, .edge = expected.edge == eSlope::negative ? -1 : 1});
        if (!time) return {};
        return *time - expected.time;
    }

    // Both ends belong to the range. 80 ns are 256000 counts.
    static bool IsInRange(double delay) { return std::abs(delay) <= kLongestPathDelay; }

    // Rows 0 to 3 are the analog channels and row 4 is the external input; columns are kinds of
    // slope. A missing measurement ends the pass, but a delay out of range only spoils its result:
    // its factor stays, and the remaining paths are still corrected.
    bool CorrectPaths(tI32 (&table)[5][4], bool withExternal, tSetup setup) {
        constexpr int external = 4;
        bool isGood = true;
        for (int i = 0; i <= external; ++i) {
            if (i < external ? i >= PlatformProfile().analogChannels : !withExternal) continue;
            if (i < external)
                CalLog().Line("    %s %d", "analog trigger channel", i + 1);
            else
                CalLog().Line("    %s", "external trigger channel");
            // The external input triggers, but its edge is measured on channel 1.
            const eChanId source = i < external ? eChanId::ch1 + i : eChanId::ext,
                          shown = i < external ? source : eChanId::ch1;
            for (const tPolarity& polarity : polarities) {
                const auto delay = Measure(shown, setup(mBench, source, polarity.slope));
                if (!delay) {
                    CalLog().Line("GetImmMeas() failed for %s polarity path delay", polarity.name);
                    return false;
                }
                CalLog().Line("      %s polarity path delay adjustment (Sec): %10.9g", polarity.name, *delay);
                if (!IsInRange(*delay)) {
                    CalLog().Line("error: pathDelay%s of %e not in range 80.0e-9 to -80.0e-9", polarity.inError,
                                  *delay);
                    isGood = false;
                    continue;
                }
                const bool isNegative = polarity.slope == eSlope::negative;
                // Column 0 is for falling edges. Columns 1 to 3 share what the rising edge gives.
                const int first = isNegative ? 0 : 1, end = isNegative ? 1 : 4;
                // Counted from the first column alone; the others are overwritten with the sum.
                // 1.5 ns add 4800 counts.
                const std::int32_t factor = table[i][first] + ToDelayCounts(*delay);
                for (int k = first; k < end; ++k) table[i][k] = factor;
                CalLog().Line("      %s edge delay factor (312.5e-15 Sec counts): %d",
                              isNegative ? "neg" : "pos edge, bi", factor);
            }
        }
        return isGood;
    }

    // Corrects a single factor by an edge on channel 1 that belongs at time zero. Unlike in
    // CorrectPaths, a delay out of range ends the pass at once. The caller has to set up the
    // trigger first.
    bool Correct(tI32& factor, const std::string& name, const std::string& table, eSlope edge) {
        const auto delay = Measure(eChanId::ch1, {edge});
        if (!delay) {
            CalLog().Line("GetImmMeas() failed for %s", name.c_str());
            return false;
        }
        CalLog().Line("      %s (Sec): %10.9g", name.c_str(), *delay);
        if (!IsInRange(*delay)) {
            CalLog().Line("error: %s, of %e not in range 80.0e-9 to -80.0e-9", name.c_str(), *delay);
            return false;
        }
        factor = factor + ToDelayCounts(*delay);
        CalLog().Line("      %s%s factor (312.5e-15 Sec counts): %d", table.c_str(), name.c_str(), int(factor));
        return true;
    }

    // Channel 1 is the clock, and channel 2, where the same edge comes, its data.
    bool CorrectSetupHold() {
        // Clock and data change together, so the data's edge lies within 10 ns of the clock's, and
        // the trigger belongs at the clock edge.
        constexpr double window = 10e-9;
        for (const int level : {1, 0}) {
            const tPolarity& polarity = polarities[level];
            SetupSetupHoldTrigger(
                {.clockLevel = mBench.Level(), .dataLevel = mBench.Level(), .setup = window, .hold = window},
                polarity.slope);
            if (!Correct(FrameCal().trigDelays.setupHold[level], std::string("S&H Delay, ") + polarity.name + " slope",
                         "", polarity.slope))
                return false;
        }
        return true;
    }

    // Where channel 2 takes part, it is always high.
    bool CorrectPatterns() {
        tPatternDelayCal& delays = FrameCal().patternDelays;
        // With a base of 0 V and a scale of 0.8 V this threshold is -0.08 V. The signal stays
        // above it, so channel 2 fulfils its part without adding an edge of its own.
        const double level = mBench.Level(), alwaysAbove = mBench.Base() - mBench.Scale() / 10;
        for (const int i : {0, 1}) {
            const tPolarity& polarity = polarities[i];
            const auto correct = [&](tI32& factor, const char* text, const char* table) {
                return Correct(factor, std::string(text) + ", " + polarity.name + " slope",
                               std::string("(") + table + "[" + polarity.inTable + "]) ", polarity.slope);
            };
            // For the rising edge, high is the pattern that begins with it and low the one that
            // ends with it. Either way the trigger belongs at that edge, at time zero.
            const ePattern entered = i == 1 ? ePattern::high : ePattern::low,
                           left = i == 1 ? ePattern::low : ePattern::high,
                           edge = i == 1 ? ePattern::rising : ePattern::falling;
            SetupPatternEnteredTrigger({.channel1 = entered, .level1 = level});
            if (!correct(delays.pattern[i], "Ch 1 Pattern Delay", "chan1PattDly")) return false;
            SetupPatternEnteredTrigger(
                {.channel1 = edge, .channel2 = ePattern::high, .level1 = level, .level2 = alwaysAbove});
            if (!correct(delays.state[i], "Ch 1 State Delay", "chan1StateDly")) return false;
            // Without digital channels there is no D0 for a mixed pattern, and those factors stay
            // as they are.
            if (!PlatformProfile().HasDigitalChannels()) continue;
            SetupPatternEnteredTrigger({.channel1 = entered, .d0 = ePattern::low, .level1 = level});
            if (!correct(delays.patternMixed[i], "Ch 1 Pattern Delay, mixed", "chan1PattDlyMixed")) return false;
            // This trigger belongs where the pattern ends, so it waits for the level before the
            // edge. The signal holds each level for 500 ns, far beyond the 5 ns asked for.
            SetupPatternGtTrigger({.channel1 = left, .d0 = ePattern::low, .level1 = level}, shortestTimeout);
            if (!correct(delays.timerMixed[i], "Ch 1 Timer Delay, mixed", "chan1TimerDlyMixed")) return false;
        }
        return true;
    }

    // Keeps the fitted levels for all setups, and a cancel once it has been noticed: from then on
    // each measurement comes out empty.
    cTimeBench mBench;
};

}  // namespace

bool IsLastCalChannel(int channel, const char* subject) {
    if (channel == PlatformProfile().analogChannels - 1) return true;
    CalLog().Line("Skipping chan %s cal until all analog chans cal'd.", subject);
    CalLog().Line("(If using HW Debug App, select Chan 4 (for 4-chan boxes) or Chan 2 (for 2-chan boxes))");
    return false;
}

eCalResult ChannelDelaysCal(int channel) {
    return IsLastCalChannel(channel, "delay") ? cDelayCalibration().Run() : eCalResult::passed;
}

// The generator's own signal on the logic inputs.
eCalResult DigitalDelaysCal(int channel) {
    constexpr eChanId source = eChanId::d7;
    constexpr double threshold = 1.5;
    constexpr int tries = 10;
    if (!IsLastCalChannel(channel, "delay")) return eCalResult::passed;
    tI32& factor = FactoryCal().digitalDelay;
    // The measurement shall show the whole delay, so the result is set below instead of added.
    // After a failure zero stays.
    factor = 0;
    HaltSigPath();
    cCtrlEngineOperator::Get().RecallDefault(false);
    SetupEdgeTrigger(source, eSlope::positive, threshold);
    SetupTimebase(50e-9, 0, eTimeRef::center);
    demoSignal.Set(eDemoSig::mso);
    wavegenMode.Set(eWgMode::demo);
    runMode.Set(eRunMode::running);
    SetSourcesOn(kPod1Bits);
    ResolveAndApply();
    Settling().WaitMilliseconds(100);

    // Only used to measure. Its own setups would recall the defaults and start the square wave
    // instead of the demo signal.
    cTimeBench bench;
    double earliest = 1, latest = -1;
    for (int i = 0; i < tries; ++i) {
        const auto time = bench.Measure({.type = eMeasType::timeAtEdge, .source1 = source});
        if (!time) return bench.Fail("Could not get an edge measurement");
        earliest = std::min(earliest, *time);
        latest = std::max(latest, *time);
    }
    // An edge is somewhere in the sample that it is found in. What a sample explains is no delay.
    const double found = (earliest + latest) / 2, sample = 1 / AcqSetup().GetDigitalSampleRate();
    // At 1 GSa/s a sample is 1 ns: 0.6 ns would count as zero, while 2 ns are kept and give 6400
    // counts.
    const double middle = std::abs(found) > sample ? found : 0;
    CalLog().Line("Min Edge time = %fns", earliest * kNs);
    CalLog().Line("Max Edge time = %fns", latest * kNs);
    CalLog().Line("Final edge time = %fns", middle * kNs);
    factor = ToDelayCounts(middle);
    CalLog().Line("Delay Factor = %d", int(factor));
    return eCalResult::passed;
}

}  // namespace orvista
