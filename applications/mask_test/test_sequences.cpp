/*
 * Runs one mask test sequence at a time on a work queue that lives as long as the service.
 * StartMaskSequence ends the one before, borrows the settings an eye will change, and queues a
 * cSequence, whose Run announces itself, does the work for its kind by remote commands, and
 * announces its end. Settings outside the remote interface are changed by posted calls, since the
 * worker does not hold the action lock. The loan number ties an eye to its borrowed settings: once
 * the loan is gone, the eye ends. The queue exists only between start and stop of the service, so
 * sequences can be started and ended only then.
 */
#include "applications/mask_test/test_sequences.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "applications/mask_test/failure_pictures.h"
#include "applications/mask_test/mask_test.h"
#include "applications/scope_command_driver.h"
#include "hardware/records/signal_path.h"
#include "runtime/abort_service.h"
#include "runtime/action_turn.h"
#include "runtime/hooks/hooks.h"
#include "runtime/services.h"
#include "runtime/work_queue.h"
#include "settings/channel/channel_controls.h"
#include "settings/display/display_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"
#include "settings/system/loan.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using eKind = tMaskSequence::eKind;

constexpr auto pollInterval = 50ms;

std::unique_ptr<cWorkQueue> queue;  // while the service runs
// Set by EndDataLog, read by the worker in LogData, and cleared only when the next sequence
// starts.
std::atomic<bool> isLogOver = false;

// Guards activeCommand, which the worker writes and MaskSequenceCommand copies out for callers on
// other threads.
std::mutex commandLock;
std::string activeCommand;

void Publish(const std::string& command) {
    const std::scoped_lock guard(commandLock);
    activeCommand = command;
}

const char* NameOf(eKind kind) {
    switch (kind) {
        case eKind::canLow:
        case eKind::canHigh:
            return "CAN";
        case eKind::flexRay1:
            return "FlexRay TP1";
        case eKind::flexRay4:
            return "FlexRay TP4";
        case eKind::mil1553:
            return "MIL-STD-1553";
        case eKind::dataLogger:
            return "Data Logger";
        case eKind::frequencySweep:
            return "Frequency Sweep";
    }
    return "";
}

// Builds the remote command that would start this same sequence. FlexRay TP4 at 10000000 bit/s,
// frame 0, bus 1 gives ":MTES:TSEQ:FLEX:TP4 10000000,ALL,1"; a MIL-STD-1553 level of 0.6 V is
// written as 6.000000E-01.
std::string CommandOf(const tMaskSequence& sequence) {
    const std::string rate = std::to_string(sequence.bitRate), bus = std::to_string(sequence.bus);
    char level[32];
    switch (sequence.kind) {
        case eKind::canLow:
            return ":MTES:TSEQ:CAN:LOW " + rate;
        case eKind::canHigh:
            return ":MTES:TSEQ:CAN:HIGH " + rate;
        case eKind::flexRay1:
            return ":MTES:TSEQ:FLEX:TP1 " + rate + "," + bus;
        case eKind::flexRay4:
            return ":MTES:TSEQ:FLEX:TP4 " + rate + "," +
                   (sequence.frame == 0 ? "ALL" : std::to_string(sequence.frame)) + "," + bus;
        case eKind::mil1553:
            std::snprintf(level, sizeof level, "%E", sequence.level);
            return std::string(":MTES:TSEQ:M1553 ") + level + "," + bus;
        case eKind::dataLogger:
            return ":MTES:TSEQ:DLOG";
        case eKind::frequencySweep:
            return ":MTES:TSEQ:FSW";
    }
    return "";
}

// --- What they share

class cSequence {
public:
    cSequence(const tMaskSequence& sequence, unsigned loan) : mSequence(sequence), mLoan(loan) {}

    // Runs on the worker. The command is published before the work and emptied after it, however
    // the work ended, so MaskSequenceCommand names a sequence only while it runs.
    void Run() {
        Publish(CommandOf(mSequence));
        Tell(eMessage::testRuns);
        switch (mSequence.kind) {
            case eKind::dataLogger:
                LogData();
                break;
            case eKind::frequencySweep:
                SweepFrequency();
                break;
            case eKind::canLow:
            case eKind::canHigh:
            case eKind::flexRay1:
            case eKind::flexRay4:
            case eKind::mil1553:
                TestEye();
        }
        Tell(eMessage::testEnded);
        Publish({});
    }

private:
    void Tell(eMessage message) { hooks::showMessage({.id = message, .texts = {NameOf(mSequence.kind)}}); }
    // The two conditions that hold for all kinds. Sequences poll them between steps, so an abort
    // takes effect at the next poll and not in the middle of a command.
    bool IsAborted() const { return queue->AbortRequested() || Os::StopRequested(); }
    // By the user: nothing here stops the run or the test, or takes the mask away.
    bool IsEnded() {
        return IsAborted() || !ctrl::HasLoan(mLoan) || MaskTest().Regions().empty() || !mScope.IsRunning() ||
               !mScope.IsMaskTestOn();
    }
    // An answer of 1e36 or more in size counts as no result, and so does one that is not a number.
    // The value is overwritten even then, so callers must look at the return value first.
    bool Ask(const std::string& query, double& value) {
        value = mScope.QueryReal(query);
        return std::abs(value) < 1e36;
    }

    void TestEye();
    void ShowEye();
    void SetTrigger(double middle);
    bool WaitForTrigger();
    bool FitSignal(double& middle);
    double FirstCrossing(double middle, double bit);

    void LogData();
    void SweepFrequency();

    const tMaskSequence mSequence;
    // A copy of the number taken when the sequence was queued. If a later eye borrows anew, this
    // one no longer matches and the older sequence ends.
    const unsigned mLoan;  // of an eye
    cScopeDrv mScope;
    std::string mSource;
};

// --- Eyes

// What an eye changes and brings back, and what follows that. The channel stays as it fits the signal.
bool IsBorrowed(const ctrl::cCtrl& setting, bool hasBus) {
    using namespace ctrl;
    // Collected once and compared by address. Trigger levels and the other families are entered
    // for each of their units, because the mask may belong to any channel.
    static const std::vector<const cCtrl*> others = [] {
        std::vector<const cCtrl*> found{&timeMode,  &timeRef, &mainScale,   &mainDelay,  &dlydScale,
                                        &dlydDelay, &vectors, &persistMode, &persistTime};
        for (cFamily* const family : std::initializer_list<cFamily*>{
                 &chanTrigLevel, &chanTrigLevelHigh, &chanTrigLevelLow, &chanTrigNRej, &funcFftSpan, &funcFftCenter})
            for (int unit = 0; unit < family->Size(); ++unit) found.push_back(&family->Member(unit));
        return found;
    }();
    // The serial group counts only when the sequence names a bus; a CAN eye with bus 0 leaves the
    // serial settings out of the loan.
    return setting.GroupId() == Group::trig || (hasBus && setting.GroupId() == Group::serial) ||
           std::ranges::find(others, &setting) != others.end();
}

unsigned eyeLoan = 0;  // with the action lock

// Called when the loan ends. It undoes what ShowEye switched by command: random edge triggering,
// and the permission for actions on failure.
void LeaveEye() {
    ctrl::edgeRandomMode.Set(eState::off);
    ctrl::maskTestAllowOnError.Set(eState::on);
    for (ctrl::cF64Ctrl* const setting : {&ctrl::mainScale, &ctrl::mainDelay})
        setting->Set(setting->Requested());  // else a stopped picture would keep those of the eye
}

void cSequence::SetTrigger(double middle) {
    const int bus = mSequence.bus;
    char command[160];
    switch (mSequence.kind) {
        case eKind::flexRay1:
        case eKind::flexRay4:
            // Bit rate and trigger type come before the frame number, which belongs to that
            // trigger. Frame 0 stands for all frames. This case returns here because it needs no
            // edge trigger.
            mScope.SetFlexRayBaudRate(bus, mSequence.bitRate);
            mScope.SetFlexRayBssTrigger(bus);
            mScope.DoCmd(":SBUS" + std::to_string(bus) + ":FLEX:TRIG:EVEN:BSS:ID " +
                         (mSequence.frame == 0 ? "ALL" : std::to_string(mSequence.frame)));
            return;
        case eKind::canLow:
        case eKind::canHigh:
        case eKind::mil1553:
        case eKind::dataLogger:
        case eKind::frequencySweep:
            // CAN triggers on either edge at the measured middle, with random mode on, so that
            // bits after rising and falling edges both build up the eye. MIL-STD-1553 triggers on
            // rising edges at the level the caller gave.
            const bool isCan = mSequence.kind != eKind::mil1553;
            std::snprintf(command, sizeof command, ":TRIG:MODE EDGE;:TRIG:EDGE:SOUR %s;SLOP %s;LEV %g;RANDOM %s",
                          mSource.c_str(), isCan ? "EITH" : "POS", isCan ? middle : mSequence.level,
                          isCan ? "ON" : "OFF");
            mScope.DoCmd(command);
    }
}

// Returns true at the first trigger and false once the eye is ended; there is no time limit. After
// one second without a trigger, that is 20 polls of 50 ms, the user is told once that the test is
// paused.
bool cSequence::WaitForTrigger() {
    bool isTold = false;
    for (auto waited = 0ms; !IsEnded(); waited += pollInterval) {
        if (mScope.TriggerEvent() != 0) return true;
        if (waited >= 1s && !std::exchange(isTold, true)) Tell(eMessage::testPaused);
        Os::Sleep(pollInterval);
    }
    return false;
}

// From its highest to its lowest point it takes 6 divisions.
bool cSequence::FitSignal(double& middle) {
    constexpr int attempts = 8;
    bool isFitted = false;
    for (int i = 0; i < attempts && !IsEnded(); ++i) {
        double top = 0, bottom = 0;
        if (!Ask(":MEAS:VMAX? " + mSource, top) || !Ask(":MEAS:VMIN? " + mSource, bottom) || top <= bottom) {
            mScope.SetScale(":" + mSource, 4 * mScope.Scale(":" + mSource));
            isFitted = false;
            continue;
        }
        middle = (top + bottom) / 2;
        if (isFitted) return true;
        char command[96];
        std::snprintf(command, sizeof command, ":%s:SCAL %g;OFFS %g", mSource.c_str(), (top - bottom) / 6, middle);
        isFitted = mScope.DoCmd(command);
    }
    return false;
}

// Finds where the bit begins relative to the trigger, as the left edge for the mask. When no
// crossing qualifies it returns 0, which places the mask at the trigger itself.
double cSequence::FirstCrossing(double middle, double bit) {
    // Its trigger stands on a crossing; but a word that begins out of the idle line comes from the middle and has none
    // there. Another one will tell.
    constexpr int attempts = 20;
    if (mSequence.kind == eKind::mil1553) {
        // Only a crossing within an eighth of a bit of the trigger will do, which is 125 ns here.
        // Each attempt looks at three crossings.
        for (int i = 0; i < attempts && !IsEnded(); ++i)
            for (const int crossing : {1, 2, 3})
                if (const double time = mScope.CrossingTime(middle, crossing, mSource); std::abs(time) < bit / 8)
                    return time;
        return 0;
    }
    // Two bits is the width of the screen later and serves as the mark for "none found". Of the
    // four crossings the earliest wins that is not more than an eighth of a bit before the
    // trigger. With bits of 2 µs, times of -0.4, 0.1 and 2.1 µs give 0.1 µs.
    double first = 2 * bit;
    for (const int crossing : {1, 2, -1, -2}) {
        const double time = mScope.CrossingTime(middle, crossing, mSource);
        if (time > -bit / 8 && time < first) first = time;
    }
    return first < 2 * bit ? first : 0;
}

// ShowEye returns for many reasons, a failed fit among them, and the loan may still be open then.
// It is given back by a posted call, which checks again because the loan may have ended in
// between. The worker waits for that, so the end is announced only when the settings are back.
void cSequence::TestEye() {
    ShowEye();
    hooks::postCall(
        [loan = mLoan] {
            if (ctrl::HasLoan(loan)) ctrl::GiveBack();
        },
        {.resolve = true});
    while (ctrl::HasLoan(mLoan) && Os::Sleep(pollInterval)) {
    }
}

void cSequence::ShowEye() {
    const Os::cWantedWhile wanted([this] { return ctrl::HasLoan(mLoan); });
    if (MaskTest().Regions().empty()) return;  // reset before this began
    // MIL-STD-1553 has a fixed rate of 1 Mbit/s, so its bit lasts 1 µs and bitRate is not used. At
    // 500000 bit/s a bit lasts 2 µs: the signal is fitted over 200 µs, and the eye is then shown
    // over 4 µs.
    const double bit = mSequence.kind == eKind::mil1553 ? 1e-6 : 1.0 / mSequence.bitRate;
    mSource = mScope.MaskSource();
    // Off while the signal is being fitted and the mask is not yet in place; turned on again below
    // once it is.
    mScope.DoCmd(":MTES:RMOD:FACT:ENAB OFF");
    mScope.EnableMaskTest(true);
    mScope.Run();
    mScope.SetTimeRange(100 * bit);  // bits of both kinds, whatever is sent
    mScope.SetTimePosition(0);
    double middle = 0;
    // The fit comes before the trigger because a CAN trigger needs the measured middle as its
    // level.
    if (!FitSignal(middle)) return;
    SetTrigger(middle);
    if (!WaitForTrigger()) return;

    // From here the order matters: the crossing is measured at the final time range, and the mask
    // is laid from it over one bit.
    mScope.SetTimeRange(2 * bit);
    mScope.SetMaskScaleX1(FirstCrossing(middle, bit));
    char command[64];
    std::snprintf(command, sizeof command, ":MTES:SCAL:XDEL %g", bit);
    mScope.DoCmd(command);
    mScope.SetInfinitePersistence(true);
    mScope.DoCmd(":MTES:RMOD:FACT:ENAB ON");
    // Last of the setup, so that waveforms tested against a mask that was still moving do not
    // count.
    mScope.DoCmd(":MTES:COUN:RES");
    while (!IsEnded()) Os::Sleep(pollInterval);
}

// --- Others

// The waveforms of each acquisition if the files are waveforms, else a picture.
void cSequence::LogData() {
    static std::atomic<bool> isAsked = false;  // outlives the sequence, as the call may
    mScope.Run();
    // Read once, so one log keeps the same format to its end even if the setting changes. The
    // posted call holds its own copy, as it may run after this function has returned.
    const eSaveFormatId format = FailurePictures().LogFormat();
    const auto save = [format] {
        HaltSigPath();
        FailurePictures().Log(format);
        isAsked = false;
    };
    while (!IsAborted() && !isLogOver && mScope.IsRunning()) {
        // At most one save is pending: isAsked is cleared only after Log has returned. The trigger
        // is asked for last, only when a save could follow, so acquisitions that come during a
        // save are not queued up.
        if (!isAsked && !FailurePictures().IsBusy() && mScope.TriggerEvent() != 0) {
            isAsked = true;
            hooks::postCall(save, {.resolve = true});
        }
        Os::Sleep(pollInterval);
    }
}

// A log can be charted only during a sweep. A power analysis that has begun meanwhile has a sweep of its own.
class cSweepMark {
public:
    cSweepMark() { Put(eState::on); }
    ~cSweepMark() { Put(eState::off); }
    cSweepMark(const cSweepMark&) = delete;
    cSweepMark& operator=(const cSweepMark&) = delete;

private:
    static void Put(eState state) {
        const auto put = [state] {
            if (!ctrl::pwrState) ctrl::pwrSweepIsRunning.Set(state);
        };
        hooks::postCall(put, {.resolve = true});
        const auto isPut = [state] { return ctrl::pwrState || ctrl::pwrSweepIsRunning == state; };
        // The setting changes on another thread, so the worker polls until it shows, for 2 seconds
        // at most. It also stops waiting when a power analysis has begun, since the posted call
        // then leaves the setting alone.
        for (auto waited = 0ms; !isPut() && waited < 2s; waited += pollInterval)
            if (!Os::Sleep(pollInterval)) return;
    }
};

// Steps the generator from 100 Hz to 10 kHz and takes one acquisition per step, while the
// measurement log charts the frequency. Afterwards it stays here, because returning would end the
// mark that allows the chart.
void cSequence::SweepFrequency() {
    constexpr int points = 640;
    constexpr double from = 100, to = 10'000;
    mScope.DoCmd("*RST");
    // isOver takes a running instrument for the end of the sweep, so acquisition must be stopped
    // before the first look.
    mScope.DoCmd(":STOP");
    const cSweepMark mark;
    std::atomic<bool> isKeyPressed = false;  // Run/Stop, which may only end one of the acquisitions
    // Declared after the flag it refers to, so it is destroyed before the flag is.
    const cAbortable abortable(isKeyPressed);
    for (const char* command :
         {":FUNC:DISP ON", ":FUNC:SOUR1 CHAN1", ":FUNC:TREN:MEAS FREQ", ":FUNC:OPER MLOG", ":FUNC:MLOG:LENG 640",
          ":FUNC:MLOG:TMIN 0", ":FUNC:MLOG:CLE", ":FUNC:RANG 16000", ":FUNC:OFFS 6000", ":WGEN:FUNC SIN",
          ":WGEN:VOLT 0.2", ":WGEN:VOLT:OFFS 0.0", ":WGEN:OUTP ON", ":CHAN1:RANG 4.0", ":CHAN1:OFFS 0.0",
          ":MEAS:SOUR CHAN1,CHAN1", ":MEAS:FREQ"})
        mScope.DoCmd(command);
    // Whoever resets the instrument, or lets it run, wants something else. Until then the chart stays.
    const auto isOver = [&] {
        return isKeyPressed || IsAborted() || mScope.IsRunning() ||
               !mScope.QueryText(":FUNC:OPER?").starts_with("MLOG");
    };
    for (int i = 0; i < points && !isOver(); ++i) {
        // Equal ratios, not equal steps: each point is about 0.7 % above the last, and point 639
        // is exactly 10 kHz. The 640 points match the log length set above.
        const double frequency = from * std::pow(to / from, static_cast<double>(i) / (points - 1));
        char command[96];
        // The range covers 2.5 periods, so that a full period is on screen: 25 ms at 100 Hz, 250
        // µs at 10 kHz.
        std::snprintf(command, sizeof command, ":WGEN:FREQ %g;:TIM:RANG %g;:DIG", frequency, 2.5 / frequency);
        mScope.DoCmd(command);
        // The answer is not used; waiting for it keeps the frequency from changing before this
        // point has been measured.
        mScope.QueryText(":MEAS:FREQ?");
    }
    while (!isOver()) Os::Sleep(pollInterval);
}

const cServiceEntry service({
    .place = eService::analysis,
    .name = "test sequences",
    .start =
        [](std::string&) {
            queue = std::make_unique<cWorkQueue>("wqMtestTseq");
            return queue->Start();
        },
    .stop =
        [] {
            queue->Stop();  // what runs looks at the queue until it has ended
            queue.reset();
        },
});

}  // namespace

// Called with the action lock held. The checks come before the running sequence is ended, so a
// refused eye leaves a data log or sweep running.
bool StartMaskSequence(const tMaskSequence& sequence) {
    const bool needsMask = sequence.kind != eKind::dataLogger && sequence.kind != eKind::frequencySweep;
    if (needsMask) ctrl::GiveBack();  // the mask of a demonstration goes with it
    if (needsMask && (ctrl::pwrState || MaskTest().Regions().empty())) return false;
    isLogOver = false;
    // Must come before Borrow: it gives back the loan that eyeLoan names, which afterwards would
    // be the new one.
    EndMaskSequence();
    if (needsMask)
        eyeLoan = ctrl::Borrow({
            .leave = LeaveEye,
            .only = [hasBus = sequence.bus > 0](const ctrl::cCtrl& setting) { return IsBorrowed(setting, hasBus); },
        });
    return queue->Add([sequence, loan = eyeLoan] { cSequence(sequence, loan).Run(); });
}

void EndMaskSequence() {
    queue->Abort(false);  // it may need the action lock before it ends, which the caller holds
    if (ctrl::HasLoan(eyeLoan)) ctrl::GiveBack();
}

// Only a data log looks at this flag; eyes and sweeps go on.
void EndDataLog() {
    isLogOver = true;
}

std::string MaskSequenceCommand() {
    const std::scoped_lock guard(commandLock);
    return activeCommand;
}

}  // namespace orvista
