#include "applications/mask_test/test_sequences.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <functional>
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
#include "settings/power/power_controls.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using eKind = tMaskSequence::eKind;

constexpr auto pollInterval = 50ms;

std::unique_ptr<cWorkQueue> queue;  // while the service runs
std::atomic<bool> isLogOver = false;
std::atomic<unsigned> setupsRecalled = 0;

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
    cSequence(const tMaskSequence& sequence, unsigned setupsBefore)
        : mSequence(sequence), mHasSetup([setupsBefore] { return setupsRecalled == setupsBefore; }) {}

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
    bool IsAborted() const { return queue->AbortRequested() || Os::StopRequested(); }
    // By the user: nothing here stops the run or the test, takes the mask away or recalls a setup.
    bool IsEnded() {
        return IsAborted() || !mHasSetup() || MaskTest().Regions().empty() || !mScope.IsRunning() ||
               !mScope.IsMaskTestOn();
    }
    bool Ask(const std::string& query, double& value) {
        value = mScope.QueryReal(query);
        return std::abs(value) < 1e36;
    }

    void TestEye();
    void SetTrigger(double middle);
    bool WaitForTrigger();
    bool FitSignal(double& middle);
    double FirstCrossing(double middle, double bit);

    void LogData();
    void SweepFrequency();

    const tMaskSequence mSequence;
    const std::function<bool()> mHasSetup;  // until somebody recalls another one, which stays as it is
    cScopeDrv mScope;
    std::string mSource;
};

// --- Eyes

class cKeptSettings {
public:
    cKeptSettings(cScopeDrv& scope, int bus, std::function<bool()> isWanted)
        : mScope(scope),
          mIsWanted(std::move(isWanted)),
          mSettings{scope.TriggerSetup(), scope.TimebaseSetup(), scope.DisplaySetup()} {
        if (bus > 0) mSettings.push_back(scope.SerialBusSetup(bus));
        mScope.DoCmd(":MTES:RMOD:FACT:ENAB OFF");
    }
    ~cKeptSettings() {
        mScope.DoCmd(":TRIG:EDGE:RANDOM OFF");
        mScope.DoCmd(":MTES:RMOD:FACT:ENAB ON");
        const Os::cWantedWhile wanted(mIsWanted);
        for (const std::string& setting : mSettings) mScope.BringBack(setting);
    }
    cKeptSettings(const cKeptSettings&) = delete;
    cKeptSettings& operator=(const cKeptSettings&) = delete;

private:
    cScopeDrv& mScope;
    const std::function<bool()> mIsWanted;
    std::vector<std::string> mSettings;
};

void cSequence::SetTrigger(double middle) {
    const int bus = mSequence.bus;
    char command[160];
    switch (mSequence.kind) {
        case eKind::flexRay1:
        case eKind::flexRay4:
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
            const bool isCan = mSequence.kind != eKind::mil1553;
            std::snprintf(command, sizeof command, ":TRIG:MODE EDGE;:TRIG:EDGE:SOUR %s;SLOP %s;LEV %g;RANDOM %s",
                          mSource.c_str(), isCan ? "EITH" : "POS", isCan ? middle : mSequence.level,
                          isCan ? "ON" : "OFF");
            mScope.DoCmd(command);
    }
}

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

double cSequence::FirstCrossing(double middle, double bit) {
    // Its trigger stands on a crossing; but a word that begins out of the idle line comes from the middle and has none
    // there. Another one will tell.
    constexpr int attempts = 20;
    if (mSequence.kind == eKind::mil1553) {
        for (int i = 0; i < attempts && !IsEnded(); ++i)
            for (const int crossing : {1, 2, 3})
                if (const double time = mScope.CrossingTime(middle, crossing, mSource); std::abs(time) < bit / 8)
                    return time;
        return 0;
    }
    double first = 2 * bit;
    for (const int crossing : {1, 2, -1, -2}) {
        const double time = mScope.CrossingTime(middle, crossing, mSource);
        if (time > -bit / 8 && time < first) first = time;
    }
    return first < 2 * bit ? first : 0;
}

void cSequence::TestEye() {
    if (MaskTest().Regions().empty()) return;  // reset before this began
    const double bit = mSequence.kind == eKind::mil1553 ? 1e-6 : 1.0 / mSequence.bitRate;
    mSource = mScope.MaskSource();
    const cKeptSettings kept(mScope, mSequence.bus, mHasSetup);
    const Os::cWantedWhile wanted(mHasSetup);
    mScope.EnableMaskTest(true);
    mScope.Run();
    mScope.SetTimeRange(100 * bit);  // bits of both kinds, whatever is sent
    mScope.SetTimePosition(0);
    double middle = 0;
    if (!FitSignal(middle)) return;
    SetTrigger(middle);
    if (!WaitForTrigger()) return;

    mScope.SetTimeRange(2 * bit);
    mScope.SetMaskScaleX1(FirstCrossing(middle, bit));
    char command[64];
    std::snprintf(command, sizeof command, ":MTES:SCAL:XDEL %g", bit);
    mScope.DoCmd(command);
    mScope.SetInfinitePersistence(true);
    mScope.DoCmd(":MTES:RMOD:FACT:ENAB ON");
    mScope.DoCmd(":MTES:COUN:RES");
    while (!IsEnded()) Os::Sleep(pollInterval);
}

// --- Others

// The waveforms of each acquisition if the files are waveforms, else a picture.
void cSequence::LogData() {
    static std::atomic<bool> isAsked = false;  // outlives the sequence, as the call may
    mScope.Run();
    const eSaveFormatId format = FailurePictures().LogFormat();
    const auto save = [format] {
        HaltSigPath();
        FailurePictures().Log(format);
        isAsked = false;
    };
    while (!IsAborted() && !isLogOver && mScope.IsRunning()) {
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
        for (auto waited = 0ms; !isPut() && waited < 2s; waited += pollInterval)
            if (!Os::Sleep(pollInterval)) return;
    }
};

void cSequence::SweepFrequency() {
    constexpr int points = 640;
    constexpr double from = 100, to = 10'000;
    mScope.DoCmd("*RST");
    mScope.DoCmd(":STOP");
    const cSweepMark mark;
    std::atomic<bool> isKeyPressed = false;  // Run/Stop, which may only end one of the acquisitions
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
        const double frequency = from * std::pow(to / from, static_cast<double>(i) / (points - 1));
        char command[96];
        std::snprintf(command, sizeof command, ":WGEN:FREQ %g;:TIM:RANG %g;:DIG", frequency, 2.5 / frequency);
        mScope.DoCmd(command);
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

bool StartMaskSequence(const tMaskSequence& sequence) {
    const bool needsMask = sequence.kind != eKind::dataLogger && sequence.kind != eKind::frequencySweep;
    if (needsMask && (ctrl::pwrState || MaskTest().Regions().empty())) return false;
    isLogOver = false;
    queue->Abort(false);  // it may need the action lock before it ends, which the caller holds
    return queue->Add([sequence, setups = setupsRecalled.load()] { cSequence(sequence, setups).Run(); });
}

void EndMaskSequence() {
    queue->Abort(false);
}

void EndSequencesForSetup(bool isDefault) {
    ++setupsRecalled;
    if (isDefault) isLogOver = true;
}

std::string MaskSequenceCommand() {
    const std::scoped_lock guard(commandLock);
    return activeCommand;
}

}  // namespace orvista
