// The trigger's timers, measured against the calibration signal: a timer that its rising edge starts triggers at its
// end, so that edge lies the timer's time before the trigger.
#include "calibration/times/timer_steps.h"

#include <algorithm>

#include "calibration/times/time_bench.h"
#include "controls/engine.h"
#include "hardware/chips/asic_interface.h"
#include "hardware/chips/asic_status_page.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/preamp.h"
#include "hardware/generator/calibrator.h"
#include "hardware/meters/frequency_counter.h"
#include "hardware/records/signal_path.h"
#include "hardware/trigger/trigger_driver.h"
#include "hardware/trigger/trigger_interpolator.h"
#include "hardware/trigger/trigger_status_page.h"
#include "runtime/platform_profile.h"
#include "runtime/polynomial_fit.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/timebase/run_control.h"
#include "settings/trigger/known_triggers.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using eWay = cHoskarTrigTimerBlock::eWay;

constexpr const char* noTime = "FAILURE!  Could not perform a TVolt measurment";
// Evenly spaced by 31, for the internal timers, the fast path and the long delay.
constexpr int fineCodes[] = {0, 31, 62, 93, 124};
// The lowest count that the sync timer is tried with, and the highest fine code used for it.
constexpr int firstCount = 2, highestFine = 511;

tTrigTimerCal& Factors() {
    return FrameCal().trigTimer;
}

void WriteTriggerPage(std::string_view path) {
    WriteStatusFile(path, "Hoskar Trigger", TriggerStatusPage());
}

// The sync timer has to come first: it finds mZero, from which the times of the internal timers
// and the fast path are counted.
class cTimerCalibration {
public:
    eCalResult Run() {
        CalLog().Line("--- Vertical Settings ---");
        if (!mBench.SetupVertical()) return mBench.WhyNot();
        CalLog().Line("--- Sync Timer ---");
        if (const eCalResult result = CalSyncTimer(); result != eCalResult::passed) return result;
        CalLog().Line("--- Internal Timer ---");
        return CalIntTimer();
    }

private:
    // Triggers on pulses longer than the given time. This only sets up the trigger; CalToPulse
    // then replaces the timer's setting by its own.
    void ShowPulse(double shortest) {
        SetupTimebase(100e-9, -25e-9, eTimeRef::center);
        SetupGlitchGtTrigger(eChanId::ch1, eSlope::positive, shortest, mBench.Level());
        ResolveAndApply();
    }
    static void Select(eWay way, int count, int fine) {
        TrigDriver().Timers().SelectWay(way, std::uint32_t(count), std::uint32_t(fine));
        TrigDriver().Timers().Write();
    }
    // From now on the timer itself triggers, not the pulse that it admits.
    static void TriggerByTimer() {
        TrigDriver().Control().Select(eXtrig::timer, eQualifier::always);
        TrigDriver().Control().Write();
    }
    // The pulses come at 500 kHz, so more than 450 kHz means that nearly each of them triggers. A
    // few stray triggers don't count, nor does an incomplete count.
    static bool IsTriggering() {
        constexpr double gate = 1e-3, least = 450e3;
        double hertz = 0;
        return CounterDriver().MeasureSignal(hertz, reg::triggerSignal, gate) == eCounterStatus::complete &&
               hertz > least;
    }

    // The timer that ends together with the pulse tells what the trigger itself takes. From there on times count.
    eCalResult CalSyncTimer() {
        double hertz = 0;
        if (CounterDriver().MeasureSignal(hertz, reg::masterClockSignal, 1e-4) != eCounterStatus::complete)
            return mBench.Fail("Could not find MClk's Frequency");
        CalLog().Line("  MClk Frequency = %f", hertz);
        // The length of one clock period in seconds; a clock of 100 MHz would give 10 ns.
        Factors().syncClick = 1 / hertz;

        CalLog().Line("  *Calibrating PdSel*");
        const auto [lowest, highest] = TrigDriver().Timers().FindClockPhase();
        CalLog().Line("  PdSel 0 : Min %d Max %d", lowest, highest);
        Factors().syncPeriodSelect = 0;
        // Fine codes start 16 above the highest one that the phase search returned. CalToPulse and
        // CalSyncFineDac both begin at this code, so it has to be known before them.
        Factors().syncMinFineCode = highest + 16;
        CalLog().Line("    PdSel = %d", 0);
        CalLog().Line("    Min Fine Dac = %d", highest + 16);

        // Replaces the 1 MHz signal of the vertical setup. IsTriggering relies on this frequency:
        // its limit lies just below 500 kHz.
        StartCalSquare({.frequency = 500e3, .width = 50e-9, .bySampleClock = true});
        mBench.SetupCalScope(100e-9);
        SetupTimebase(100e-9, 25e-9, eTimeRef::center);
        ResolveAndApply();
        // Both edges are taken at the same level, the middle, so their distance is the width of
        // the pulse as the timer is to match it.
        const auto begin = mBench.MeasureTVolt(), end = mBench.MeasureTVolt(eSlope::negative);
        if (!begin || !end) return mBench.Fail("FAILED!  Pulse Width meas failed to return good value");
        const double width = *end - *begin;
        CalLog().Line("    Pulse Wdth: %f ns", width * kNs);
        // The search needs the timer as the judge of the pulse, so the trigger is switched over to
        // the timer itself only afterwards.
        if (const eCalResult result = CalToPulse(); result != eCalResult::passed) return result;
        TriggerByTimer();
        WriteStatusFile("\\temp\\FtEnd.html", "Front End Regs", FrontEndStatusPage(true));
        WriteTriggerPage("\\temp\\Trig.html");
        const auto time = mBench.MeasureTVolt();
        if (!time) return mBench.Fail(noTime);
        CalLog().Line("    TVolt time = %e", *time);
        // The timer now lasts as long as the pulse, and the rest of the distance is the trigger's
        // own delay. With a width of 50 ns and the edge at -62 ns, zero is at -12 ns; an edge
        // found at -42 ns later means a timer of 30 ns.
        mZero = *time + width;
        CalLog().Line("  Zero Time = %e", mZero);
        return CalSyncFineDac();
    }

    // The longest time that the pulse still outlasts.
    eCalResult CalToPulse() {
        // Longer times are tried first by count, at the least fine code, until the pulse is too
        // short for them. Then the fine code is halved in between at the last count that still
        // triggered. The timer is left at the result, which CalSyncTimer measures next.
        constexpr int lastCount = 20;
        ShowPulse(50e-9);
        CalLog().Line("  *Calibrate to pulse*");
        const int least = Factors().syncMinFineCode;
        int count = firstCount;
        Select(eWay::sync, count, least);
        // The shortest time has to trigger, or there is nothing to search upwards from.
        if (!IsTriggering()) return mBench.Fail("FAILURE!  Got triggers at minimum count");
        do {
            if (++count > lastCount) return mBench.Fail("FAILURE!  Didn't get triggers at maximum count");
            Select(eWay::sync, count, least);
        } while (IsTriggering());
        // The decrement goes back to the last count that still triggered.
        CalLog().Line("    Started Triggering at count %d", count--);
        // The code at shorter triggers and the one at longer doesn't, and the loop keeps it so
        // until they are neighbours. 512 is no code but the bound above 511; with a least code of
        // 100 the first try is 306.
        int shorter = least, longer = highestFine + 1;
        while (longer - shorter > 1) {
            const int fine = (shorter + longer) / 2;
            Select(eWay::sync, count, fine);
            (IsTriggering() ? shorter : longer) = fine;
        }
        // If neither bound has moved from its start, the end of the pulse wasn't enclosed: at the
        // least code nothing finer has triggered, and at 512 each code tried has.
        if (shorter == least || longer > highestFine) return mBench.Fail("FAILURE!  Could not find a good syntTimeVal");
        CalLog().Line("    Final Configuration for reference pulse: Count = %d, syncTimeVal = %d", count, shorter);
        // The last try of the search may have been a code that didn't trigger, so the good one is
        // selected again.
        Select(eWay::sync, count, shorter);
        return eCalResult::passed;
    }

    // Fits fine code against time at the lowest count, over five codes from the least one up
    // towards 511.
    eCalResult CalSyncFineDac() {
        CalLog().Line("  *Fine Dac*");
        const int least = Factors().syncMinFineCode;
        cPolyFit times;
        for (int k = 0; k < 5; ++k) {
            // The division drops the remainder, so the last code may stay a little below 511: from
            // 100 the step is 102 and the codes are 100, 202, 304, 406 and 508.
            const int code = least + k * ((highestFine - least) / 4);
            Select(eWay::sync, firstCount, code);
            const auto time = mBench.MeasureTVolt();
            if (!time) return mBench.Fail("Could not get a good TVolt measurement");
            CalLog().Line("      Dac %d Val: %e", code, *time - mZero);
            // Time is the abscissa and the code the value, the other way round than in MeasureWay.
            // The slope is therefore in codes per second.
            times.AddPoint(mZero - *time, code);
        }
        double line[2];
        times.Fit(1, line);
        // The line gives codes by time, so it is solved for the time that belongs to the least
        // code.
        Factors().syncZeroTime = InvertLinear(least, line[0], line[1]);
        Factors().syncFineCode = line[1];
        CalLog().Line("    Sync Timer minimum Time : %e", double(Factors().syncZeroTime));
        CalLog().Line("    Fine Dac Gain: %e DacCode/second", line[1]);
        // The gain turned round for the log: 5e10 codes per second are 20 ps for a code.
        CalLog().Line("    Fine Dac Gain: %f ps/DacCode", kPs / line[1]);
        return eCalResult::passed;
    }

    // Time by fine code
    std::optional<tCalLine> MeasureWay(eWay way) {
        // The times are counted from mZero, so the trigger's own delay is already out of them. The
        // line's B0 is the time at code 0 and B1 the seconds for each code. Empty as soon as one
        // measurement is missing.
        cPolyFit times;
        for (const int code : fineCodes) {
            Select(way, 0, code);
            const auto time = mBench.MeasureTVolt();
            if (!time) return {};
            CalLog().Line("      Dac %d Time %f ps", code, (mZero - *time) * kPs);
            times.AddPoint(code, mZero - *time);
        }
        double line[2];
        times.Fit(1, line);
        return tCalLine{line[0], line[1]};
    }

    eCalResult CalIntTimer() {
        CalLog().Line("  *Int Osc Freq*");
        double hertz = 0;
        // The oscillator's frequency is stored before the ways are measured, each of which runs
        // with a count of 0.
        if (!TrigDriver().Timers().MeasureOscillator(hertz))
            return mBench.Fail("FAILED: Could not perform frequency measurement on the startable oscillator");
        Factors().oscillator = hertz;
        CalLog().Line("    Oscillator Freq: %f MHz", hertz * 1e-6);

        SetupTimebase(50e-9, -5e-9, eTimeRef::center);
        SetupGlitchGtTrigger(eChanId::ch1, eSlope::positive, PlatformProfile().pulseWidth.min, mBench.Level());
        ResolveAndApply();
        // Comes after the setup has been applied, as the glitch trigger chosen there would
        // otherwise not give way to the timer.
        TriggerByTimer();
        CalLog().Line("  *Int Find Min Time*");
        for (int timer = 0; timer < 2; ++timer) {
            CalLog().Line("    Timer %d:", timer + 1);
            const auto line = MeasureWay(timer == 0 ? eWay::internal1 : eWay::internal2);
            // Leaves the state of the trigger behind for the failed timer, before the step gives
            // up.
            if (!line) WriteTriggerPage("\\temp\\hoskTrigCal.html");
            if (!line) return mBench.Fail(noTime);
            (timer == 0 ? Factors().zeroTime1 : Factors().zeroTime2) = line->B0;
            (timer == 0 ? Factors().fineGain1 : Factors().fineGain2) = line->B1;
            CalLog().Line("    Zero Time Timer %d : %f ps", timer + 1, line->B0 * kPs);
            CalLog().Line("    Fine Dac Gain %f ps/DacCode", line->B1 * kPs);
        }
        CalLog().Line("  *Int Fast Path*");
        const auto line = MeasureWay(eWay::fast);
        if (!line) return mBench.Fail(noTime);
        Factors().zeroFastPath = line->B0;
        Factors().fastPathGain = line->B1;
        CalLog().Line("    Fast Dac Zero Time %f ps", line->B0 * kPs);
        CalLog().Line("    Fine Dac Gain %f ps/DacCode", line->B1 * kPs);
        return eCalResult::passed;
    }

    cTimeBench mBench;
    // Where the rising edge would stand for a timer of no length, in seconds. CalSyncTimer sets
    // it.
    double mZero = 0;
};

// Setup and hold: the clock goes through delay lines until the data around it can be judged.
class cSetupHoldCalibration {
public:
    // The clock path comes first, because the data path's offsets are counted from the
    // setupHoldZero that it finds.
    eCalResult Run() {
        CalLog().Line("--- Vertical Settings ---");
        if (!mBench.SetupVertical()) return mBench.WhyNot();
        const eCalResult result = CalClockPath();
        return result == eCalResult::passed ? CalDataPath() : result;
    }

private:
    static cHoskarTrigDriver& Driver() { return TrigDriver(); }

    void Show(double delay) {
        SetupTimebase(100e-9, delay, eTimeRef::center);
        ResolveAndApply();
    }

    // Sweeps the long delay with the trombone at 0, then the trombone with the long delay at 0, so
    // that each slope belongs to one delay alone.
    eCalResult CalClockPath() {
        CalLog().Line("  *Clk Path*");
        Show(-15e-9);
        Driver().Control().Select(eXtrig::longDelay, eQualifier::always);
        Driver().Control().Write();
        Driver().Patterns().SetDetectorSource(1, eChanId::ch1, eSlope::positive);
        const auto set = [](int longDelay, int trombone) {
            Driver().Timers().SetLongDelay(std::uint32_t(longDelay));
            Driver().Timers().Write();
            Driver().Patterns().SetTrombone(1, trombone);
            Driver().Patterns().Write();
        };

        cPolyFit times;
        for (const int code : fineCodes) {
            set(code, 0);
            const auto time = mBench.MeasureTVolt();
            // Here a missing point is passed over, since two are enough for a line. A cancel still
            // ends the step, at the latest in the second sweep, where a missing time isn't
            // accepted.
            if (!time) continue;
            CalLog().Line("      Long Delay Dac %d Time %f ps", code, *time * kPs);
            times.AddPoint(code, *time);
        }
        if (times.GetCount() < 2)
            return mBench.Fail("FAILED:  Could not get enough valid TVolt measurements to line fit");
        double line[2];
        times.Fit(1, line);
        Factors().setupHoldZero = line[0];
        // More delay moves the edge to earlier times, so the slope is negative and the gain is
        // kept as its opposite: -20 ps for a code becomes 20 ps.
        Factors().longDelayGain = -line[1];
        CalLog().Line("    Zero Pt with long delay : %f ps", line[0] * kPs);
        CalLog().Line("    Long Delay Gain         : %f ps / daccode", -line[1] * kPs);

        // The same fit serves both sweeps; points of the first one would bend the second line.
        times.Clear();
        for (const int code : {0, 15, 30, 45, 60}) {
            set(0, code);
            const auto time = mBench.MeasureTVolt();
            if (!time) return mBench.Fail(noTime);
            times.AddPoint(code, *time);
        }
        times.Fit(1, line);
        Factors().tromboneGain = -line[1];
        CalLog().Line("    Trombone Delay Gain   : %f ps / daccode", -line[1] * kPs);
        return eCalResult::passed;
    }

    // Triggers in step with nothing are admitted in a window behind the data's edges: how early and how late one comes
    // tells where the window lies.
    eCalResult CalDataPath() {
        // Measurements without a new extreme before the loop is content, and the limit for all of
        // them.
        constexpr int enough = 400, most = 2000;
        constexpr double window = 5e-9;
        CalLog().Line("  *Data Path*");
        // The setup averages eight records. Here each trigger's own time counts, and a mean would
        // pull the extremes inwards.
        SetAcqMode(eAcqMode::normal, true);
        Show(-20e-9);
        Driver().Edges().SetDetectorEdge(1, eChanId::ch1, eSlope::positive);
        Driver().Edges().SetEdgeDelay(3);
        Driver().Edges().Write();
        // The data's edge starts a timer of 5 ns, and triggers are admitted by that timer.
        Driver().Timers().SetTimer2(eTimerInput::edge1, window);
        Driver().Timers().Write();
        Driver().Control().Select(eXtrig::misc, eQualifier::timer);
        Driver().Control().SetMiscInput(false);
        Driver().Control().Write();
        SelectExtTrigInput(eExtTrigInput::strayPulses);

        double earliest = 1, latest = -1;
        // If the last extreme came at 150, the loop ends at 550; it ends at 2000 in any case.
        for (int i = 0, last = 0; i < most && i - last < enough; ++i) {  // until no extreme comes any more
            const auto time = mBench.MeasureTVolt();
            if (!time) return mBench.Fail(noTime);
            if (*time < earliest || *time > latest) last = i;
            earliest = std::min(earliest, *time);
            latest = std::max(latest, *time);
        }
        CalLog().Line("    Min TVolt = %fps", earliest * kPs);
        CalLog().Line("    Max TVolt = %fps", latest * kPs);
        // The distance from the latest admitted trigger's edge to where the clock path stands
        // without delay.
        Factors().clockPathOffset = Factors().setupHoldZero - latest;
        // What the spread has beyond the timer's own 5 ns. Edges from -27 ns to -21.5 ns spread
        // over 5.5 ns, so the offset is 0.5 ns.
        Factors().dataPathOffset = latest - earliest - window;
        CalLog().Line("  DataPath Offset = %fps", Factors().dataPathOffset * kPs);
        CalLog().Line("  ClockPath Offset = %fps", Factors().clockPathOffset * kPs);
        return eCalResult::passed;
    }

    cTimeBench mBench;
};

}  // namespace

// Where between two samples a trigger came is measured by the trigger itself, here by forced ones alone.
eCalResult InterpolatorCal(int) {
    // The level is out of the signal's reach, and normal sweep adds no automatic triggers, so that
    // no others mix with the forced ones.
    constexpr double outOfReach = 8, milliseconds = 500;
    HaltSigPath();
    cCtrlEngineOperator::Get().RecallDefault(false);
    SetupEdgeTrigger(eChanId::ch1, eSlope::positive, outOfReach, {.sweep = eTrigSweepMode::normal});
    ResolveAndApply();
    Settling().WaitMilliseconds(milliseconds);
    return TrigInterp().CalibrateTi() ? eCalResult::passed : eCalResult::failed;
}

// The step belongs to the whole scope, so the channel isn't used. Where it doesn't apply it
// passes, so that it doesn't count as a failure.
eCalResult SetupAndHoldCal(int) {
    if (PlatformProfile().platform != ePlatform::braskEntry) return cSetupHoldCalibration().Run();
    CalLog().Line("Not performing Setup & Hold calibration on a Brask Entry.");
    return eCalResult::passed;
}

// The channel isn't used; the timers are measured with channel 1 in each case.
eCalResult TrigTimeQualCal(int) {
    return cTimerCalibration().Run();
}

}  // namespace orvista
