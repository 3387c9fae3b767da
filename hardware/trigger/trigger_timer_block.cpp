/*
 * Turns times in seconds into register codes for the trigger timers. The Set methods choose
 * between an internal timer, a fast path and a sync timer by the length of the time and collect
 * the codes in mRegs; they reach the chip as a whole with Write. SetDefaults comes before a new
 * setup, because the compute methods add their path bits to those already there. StartSyncTimer,
 * FindClockPhase and MeasureOscillator do access the hardware at once, and the last of these
 * leaves its own setup in the chip until the next Write.
 */
#include "hardware/trigger/trigger_timer_block.h"

#include <algorithm>
#include <cmath>

#include "hardware/chips/asic_interface.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/meters/frequency_counter.h"
#include "hardware/trigger/pattern_detector_block.h"
#include "registers/frequency_counters.h"
#include "runtime/debug_output.h"

namespace orvista {

using namespace reg;

namespace {

// Adding 0.5 before the cut rounds to the nearest code, and the clamp keeps it in the register's
// range. With highest 127, 12.6 gives 13, -3 gives 0 and 300 gives 127.
std::uint32_t Nearest(double value, double highest) {
    return static_cast<std::uint32_t>(std::clamp(value + 0.5, 0.0, highest));
}

}  // namespace

void cHoskarTrigTimerBlock::SetDefaults() {
    // Has to come before mRegs is cleared: it keeps whether the setup so far used a sync timer. If
    // not, the next use begins with a run for nothing.
    mSyncStarted = (mRegs.paths & (SyncTimer(0) | SyncTimer(1))) != 0;
    mRegs = {};
    // Zero makes ComputeInternalTimer measure the oscillator again.
    mOscillator = 0;
}

void cHoskarTrigTimerBlock::Write() {
    for (int i = 0; i < 2; ++i) {
        WriteReg(reg::intTmrCnt1 + i, mRegs.internalCount[i]);
        WriteReg(reg::intTmrFine1 + i, mRegs.internalFine[i]);
        WriteReg(reg::syncTmrCnt1 + i, mRegs.syncCount[i]);
        WriteReg(reg::syncTimeVal1 + i, mRegs.syncFine[i]);
    }
    WriteReg(reg::intTmrInDelayVal, mRegs.fastDelay);
    WriteReg(reg::triggerTimerMisc1, mRegs.paths);
    WriteReg(reg::triggerTimerMisc2, mRegs.modes);
    for (const reg::Asic external : {reg::extCntrData1, reg::extCntrData2, reg::extTmrOutDelayVal1,
                                     reg::extTmrOutDelayVal2, reg::extTmrInDelayVal})
        WriteReg(external, 0);
    WriteReg(reg::longDelay, mRegs.longDelay);
}

// Replaces just the input field. Both timers share it, so the last call decides for both.
void cHoskarTrigTimerBlock::SelectInput(eTimerInput input) {
    mRegs.modes = Replace(mRegs.modes, timerInput, input);
}

void cHoskarTrigTimerBlock::ComputeInternalTimer(int timer, double seconds) {
    const tTrigTimerCal& cal = FrameCal().trigTimer;
    // Below 100 Hz counts as not measured. After a failure the zero leads to the assumed period of
    // 5 ns below.
    if (mOscillator < 100 && !MeasureOscillator(mOscillator)) mOscillator = 0;  // the next time measures again
    const double period = mOscillator > 0 ? 1 / mOscillator : 5e-9;
    const double rest = seconds - (timer == 0 ? cal.zeroTime1 : cal.zeroTime2);
    mRegs.modes |= timerOscillatorOn;
    if (rest >= 0) {
        // Whole periods go into the count and the remainder into the fine code: 23 ns at a period
        // of 5 ns is count 4 with 3 ns left, or code 60 if a fine step were 0.05 ns. Times beyond
        // the range end at the highest codes.
        const double count = std::min(std::floor(rest / period), 255.0);
        const double fineStep = timer == 0 ? cal.fineGain1 : cal.fineGain2;
        mRegs.internalCount[timer] = static_cast<std::uint32_t>(count);
        mRegs.internalFine[timer] = Nearest((rest - count * period) / fineStep, 127);
        mRegs.paths |= InternalTimer(timer);
        return;
    }
    if (seconds < cal.zeroFastPath) DebugPrintf("We are trying to setup a time we can't reach!!!!!!!  ERROR!!!!\n");
    // The time is shorter than the internal timer's own delay. The fast path has a single delay
    // for both timers and replaces their internal paths.
    mRegs.paths = (mRegs.paths & ~(InternalTimer(0) | InternalTimer(1))) | timerFastPath;
    mRegs.fastDelay = Nearest((seconds - cal.zeroFastPath) / cal.fastPathGain, 127);
}

void cHoskarTrigTimerBlock::ComputeSyncTimer(int timer, double seconds) {
    const tTrigTimerCal& cal = FrameCal().trigTimer;
    const double rest = seconds - cal.syncZeroTime;
    // What 5 ns steps make of a decimal time must not lose one of them.
    const double count = std::floor(rest / cal.syncClick + 1e-6);
    // The small addition above can make count slightly larger than the true quotient, so the
    // remainder may be just below zero.
    const double fine = std::max(rest - count * cal.syncClick, 0.0) * cal.syncFineCode;
    // The count is held 2 higher than the clock steps, so 20 steps are written as 22. The limit
    // leaves room for that 2 within 32 bits.
    mRegs.syncCount[timer] = static_cast<std::uint32_t>(std::min(count, 4294967293.0)) + 2;
    mRegs.syncFine[timer] = Nearest(std::max(fine, 0.0) + cal.syncMinFineCode, 511);
    mRegs.modes = (mRegs.modes & ~timerPhase.Mask()) | timerFineDelay;
    mRegs.paths |= SyncTimer(timer);
}

// Its first run after a while is not reliable, so that one is for nothing.
void cHoskarTrigTimerBlock::StartSyncTimer(double seconds) {
    constexpr double longestWait = 0.1;
    const std::uint32_t modes = mRegs.modes;
    // With this input the timer can't start while its counts and paths are being loaded. The
    // wanted input is written last and lets it run.
    SelectInput(eTimerInput::never);
    WriteReg(reg::triggerTimerMisc2, mRegs.modes);
    for (int i = 0; i < 2; ++i) {
        WriteReg(reg::syncTmrCnt1 + i, mRegs.syncCount[i]);
        WriteReg(reg::syncTimeVal1 + i, mRegs.syncFine[i]);
    }
    WriteReg(reg::triggerTimerMisc1, mRegs.paths);
    mRegs.modes = modes;
    WriteReg(reg::triggerTimerMisc2, mRegs.modes);
    Settling().Wait(std::min(seconds, longestWait));
    mSyncStarted = true;
}

void cHoskarTrigTimerBlock::SetTimer(int timer, eTimerInput input, double seconds) {
    SelectInput(input);
    // Times from syncZeroTime upwards go to the sync timer, so the rest computed there isn't
    // negative.
    if (seconds < FrameCal().trigTimer.syncZeroTime) return ComputeInternalTimer(timer, seconds);
    ComputeSyncTimer(timer, seconds);
    if (!mSyncStarted) StartSyncTimer(seconds);
}

void cHoskarTrigTimerBlock::SetTimer1(eTimerInput input, double seconds) {
    SetTimer(0, input, seconds);
    mRegs.paths &= ~timerSecond;
}

void cHoskarTrigTimerBlock::SetTimer2(eTimerInput input, double seconds) {
    SetTimer(1, input, seconds);
    mRegs.paths |= timerSecond;
}

void cHoskarTrigTimerBlock::SetTimerPair(eTimerInput input, double shortest, double longest, bool inside) {
    // The order matters: SetTimer2 leaves timerSecond set, which is what a time outside the window
    // needs, and inside clears it again.
    SetTimer1(input, shortest);
    SetTimer2(input, longest);
    if (inside) mRegs.paths &= ~timerSecond;
}

// Timer 2 looks for data edges in the whole window, which ends when the delayed clock arrives.
double cHoskarTrigTimerBlock::SetSetupHold(double setup, double hold, bool analogClockForDigitalData,
                                           cHoskarTrigPatternBlock& patterns) {
    const tTrigTimerCal& cal = FrameCal().trigTimer;
    SetTimer2(eTimerInput::edge1, setup + hold - cal.dataPathOffset);
    const double delay = hold + cal.clockPathOffset + (analogClockForDigitalData ? RequiredPatternDelay() : 0);
    // Rounds down so that the trombone, which can only add delay, makes up the rest. With steps of
    // 1 ns and 0.05 ns, 10.3 ns becomes code 10 and trombone 6.
    const double code = std::clamp(std::floor(delay / cal.longDelayGain), 0.0, 127.0);
    mRegs.longDelay = static_cast<std::uint32_t>(code);
    const std::uint32_t rest = Nearest((delay - code * cal.longDelayGain) / cal.tromboneGain, 63);
    patterns.SetTrombone(1, static_cast<int>(rest));
    // The delay that was really set, which differs from the wanted one by rounding and at the ends
    // of the range.
    return code * cal.longDelayGain + rest * cal.tromboneGain;
}

// Takes raw codes instead of a time and clears everything else, so that one way is on by itself.
// The caller still has to call Write.
void cHoskarTrigTimerBlock::SelectWay(eWay way, std::uint32_t count, std::uint32_t fine) {
    mRegs = {};
    SelectInput(eTimerInput::pattern1);
    if (way == eWay::sync) {  // both timers alike: the second one follows the first
        mRegs.syncCount = {count, count};
        mRegs.syncFine = {fine, fine};
        mRegs.modes |= timerFineDelay;
        mRegs.paths |= SyncTimer(0);
        return;
    }
    mRegs.modes |= timerOscillatorOn;
    if (way == eWay::fast) {
        mRegs.fastDelay = fine;
        mRegs.paths |= timerFastPath;
        return;
    }
    const int timer = way == eWay::internal1 ? 0 : 1;
    mRegs.internalCount[timer] = count;
    mRegs.internalFine[timer] = fine;
    mRegs.paths |= InternalTimer(timer);
}

cHoskarTrigTimerBlock::tPhase cHoskarTrigTimerBlock::FindClockPhase() {
    constexpr double milliseconds = 100;
    mRegs.paths &= ~(InternalTimer(0) | InternalTimer(1));
    mRegs.modes &= ~(timerPhase.Mask() | timerFindsPhase);
    Write();
    // The bit goes to the chip but not into mRegs. Write has just sent it as 0, so the search
    // starts from a clean change, and the write after reading ends it.
    WriteReg(reg::triggerTimerMisc2, mRegs.modes | timerFindsPhase);
    Settling().WaitMilliseconds(milliseconds);
    const tPhase phase{int(Hoskar().ReadRef(masterAsic, reg::syncTimerDelayMin)),
                       int(Hoskar().ReadRef(masterAsic, reg::syncTimerDelayMax))};
    WriteReg(reg::triggerTimerMisc2, mRegs.modes);
    return phase;
}

bool cHoskarTrigTimerBlock::MeasureOscillator(double& hertz) {
    constexpr double gate = 1e-4;
    const tRegisters kept = mRegs;
    mRegs = {};
    SelectInput(eTimerInput::always);
    mRegs.modes |= timerOscillatorOn;
    mRegs.paths |= timerOscillatorOut;
    Write();
    const bool good = CounterDriver().MeasureSignal(hertz, oscillatorSignal, gate) == eCounterStatus::complete;
    // Restores only the copy in memory, so the setup under way goes on unchanged.
    mRegs = kept;
    return good;
}

}  // namespace orvista
