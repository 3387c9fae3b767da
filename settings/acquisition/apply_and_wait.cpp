#include "settings/acquisition/apply_and_wait.h"

#include "analysis/decode/lister_store.h"
#include "controls/engine.h"
#include "hardware/acquisition/acquisition_routines.h"
#include "hardware/records/run_state.h"
#include "hardware/records/signal_path.h"
#include "hardware/screen/plots.h"
#include "hardware/setup/acquisition_setup.h"
#include "runtime/action_turn.h"
#include "runtime/clocks.h"
#include "runtime/hooks/event_handlers.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/acquisition/reference_clock.h"
#include "settings/channel/sources.h"
#include "settings/display/display_controls.h"
#include "settings/math/results.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

using namespace std::chrono_literals;

void ResolveAndApply() {
    ResolveCtrlSys();
    if (DvrChanges().UpdateSourceSets()) PlotDriver().configurePlots();
}

void SetAcqMode(eAcqMode mode, bool isRealtime, int averages) {
    acqMode.Set(mode);
    if (mode == eAcqMode::averaging) avgCount.Set(averages);
    realtime.Set(isRealtime ? eState::on : eState::off);
    autoSampleRate.Set(eState::on);
}

namespace {

// Tells the user of programs that wait for longer than a moment.
class cWaitingSign {
public:
    ~cWaitingSign() {
        if (mIsShown && --signs == 0) hooks::clearMessage(MessageType::indicator1, eMessage::programWaits);
    }
    void Look() {
        if (mIsShown || !mMoment.Expired()) return;
        mIsShown = true;
        if (signs++ == 0) hooks::showMessage({.id = eMessage::programWaits, .type = MessageType::indicator1});
    }

private:
    static inline int signs = 0;
    const cDeadline mMoment{std::chrono::seconds(1)};
    bool mIsShown = false;
};

constexpr std::chrono::seconds longestPrecedence(10);
Os::cMonitor precedingLock;
int preceding = 0;  // records that come first; with the monitor

// An acquisition that others' changes have interrupted a few times comes first: further ones wait until it is there.
// Where it doesn't come, for want of a trigger, they have their turn again, and most of the time.
class cPrecedence {
public:
    ~cPrecedence() { End(); }
    void Look() {
        using namespace std::chrono_literals;
        constexpr unsigned aFew = 5;
        if (mHasIt && mEnd.Expired()) {
            End();
            mNext = cDeadline(4 * mTime);
        }
        if (mHasIt || SigPathPasses() - mPasses <= aFew || !mNext.Expired()) return;
        const std::chrono::duration<double> time(0.1 + 2 * mainRange + std::abs(mainDelay));
        if (time > longestPrecedence) return;  // that long others needn't wait
        mTime = std::chrono::duration_cast<std::chrono::nanoseconds>(time);
        mEnd = cDeadline(mTime);
        mHasIt = true;
        precedingLock.Alter([] { ++preceding; });
    }

private:
    void End() {
        if (std::exchange(mHasIt, false)) precedingLock.Alter([] { --preceding; });
        mPasses = SigPathPasses();
    }

    unsigned mPasses = SigPathPasses();
    bool mHasIt = false;
    std::chrono::nanoseconds mTime{};
    cDeadline mEnd{std::chrono::nanoseconds(0)}, mNext = mEnd;
};

constexpr std::chrono::milliseconds look(100);  // at whether there is still something to wait for

enum class eAcquired { complete, ended, inOtherMode };

// Waits for the acquisition that the run mode asks for. Others may act meanwhile, and it begins anew with what they
// change. Who stops the run ends the wait; another run mode has to be set again.
eAcquired Acquire(std::chrono::nanoseconds limit, cPrecedence& precedence) {
    const eRunMode mode = runMode;
    const unsigned stopsBefore = CountStoppedDigitizes(), recordsBefore = FinishedRecords();
    const cAwaitedRecord awaited;
    cWaitingSign sign;
    for (const cDeadline deadline(limit == Os::forever ? std::chrono::hours(24 * 365) : limit);;) {
        if (IsSigPathParked() && !awaited.IsThere()) ReleaseSigPath();
        precedence.Look();
        bool isInVain = false;
        {
            const Os::cLetOthersAct others;
            if (!others) {
                const auto pass = WaitForSigPathPark(limit);
                const bool isComplete = pass == eSigPathPass::digitized || pass == eSigPathPass::singleDigitized;
                return isComplete ? eAcquired::complete : eAcquired::ended;
            }
            awaited.Wait(std::min<std::chrono::nanoseconds>(look, deadline.Left()));
            isInVain = others.IsInVain();
        }
        // Another program that was stopped with this one may have begun anew already.
        const bool isStopped = CountStoppedDigitizes() != stopsBefore && FinishedRecords() == recordsBefore;
        if (isStopped) return eAcquired::ended;
        if (runMode != mode) return isAcqRunning() ? eAcquired::inOtherMode : eAcquired::ended;
        if (awaited.IsThere()) return eAcquired::complete;
        if (isInVain || deadline.Expired()) return eAcquired::ended;
        sign.Look();
    }
}

eAcquired ApplyAndAcquire(std::chrono::nanoseconds limit, cPrecedence& precedence) {
    HaltSigPath();
    ResolveAndApply();
    if (!isAcqRunning()) return eAcquired::ended;
    const unsigned recordsBefore = FinishedRecords();
    const cDeadline moment(std::chrono::seconds(1));
    const eAcquired result = Acquire(limit, precedence);
    if (!IsSigPathParked()) HaltSigPath();  // a record may be what others wait for, too
    // Who ends a program's short wait looks at the picture that was there. After a long one the signal isn't any more.
    const bool isInVain = result == eAcquired::ended && FinishedRecords() == recordsBefore;
    if (isInVain && moment.Expired()) RunState().Clear(eRunFlag::currentRecord);
    PublishMathResults();
    return result;
}

// A run that has ended by itself is over, though the panel may not have heard of it yet. With the path halted.
bool StopEndedRun() {
    if (!isAcqRunning() || !RunState().Is(eRunFlag::runEnded)) return false;
    runMode.Set(eRunMode::stopped);
    ResolveAndApply();
    return true;
}

bool Reprocess() {
    const bool isProcessed = RequestSigPathReprocess();
    PublishMathResults();
    return isProcessed;
}

int measurementRuns = 0;

// How the instrument ran before programs came that digitize, and how many of them still wait.
int digitizing = 0;
eRunMode usualRunMode = eRunMode::stopped;

}  // namespace

bool IsMeasurementRun() {
    return measurementRuns > 0;
}

void AwaitPrecedingRecords() {
    precedingLock.Wait([] { return preceding == 0; }, longestPrecedence);
}

bool SetRunMode(eRunMode mode, std::chrono::nanoseconds limit) {
    eAcquired result;
    cPrecedence precedence;
    ++digitizing;
    ++measurementRuns;
    do {
        HaltSigPath();
        if (runMode != mode) usualRunMode = runMode;
        runMode.Set(mode);
        OrderRecord();
        result = ApplyAndAcquire(limit, precedence);
    } while (result == eAcquired::inOtherMode);
    --digitizing;
    --measurementRuns;
    // Without a record, others go on waiting for theirs.
    if (result == eAcquired::complete || digitizing == 0) runMode.Set(eRunMode::stopped);
    return result == eAcquired::complete;
}

bool ResolveApplyAndRun() {
    HaltSigPath();
    ResolveAndApply();
    if (!IsPllLockScanIdle()) return false;
    if (StopEndedRun() || !isAcqRunning()) return Reprocess();
    const unsigned recordsBefore = FinishedRecords();
    eAcquired result;
    cPrecedence precedence;
    ++digitizing;
    do {
        if (runMode != eRunMode::digitize) usualRunMode = runMode;
        runMode.Set(eRunMode::digitize);
        result = ApplyAndAcquire(Os::forever, precedence);
    } while (result == eAcquired::inOtherMode && !StopEndedRun());
    --digitizing;
    // Another program has acquired, and stopped the run then: its record will do.
    if (!isAcqRunning()) return FinishedRecords() != recordsBefore && Reprocess();
    if (digitizing == 0) runMode.Set(usualRunMode == eRunMode::running ? usualRunMode : eRunMode::stopped);
    return result == eAcquired::complete;
}

bool AwaitRecord() {
    ResolveCtrlSys();
    if (isAcqRunning() || !RestsSigPath()) return ResolveApplyAndRun();
    PublishMathResults();
    return true;
}

bool AwaitPicture() {
    // A change of settings can't wait.
    if (const Os::cLetOthersAct others; !others) return true;
    ResolveChanges(false);
    // A stopped record is looked at through new settings, but not one from before the run that was stopped.
    const auto isOld = [] {
        return DvrChanges().isRecordOld && (isAcqRunning() || !RunState().Is(eRunFlag::currentRecord));
    };
    {
        const Os::cLetOthersAct others;
        for (const cDeadline limit(500ms); isAcqRunning() && isOld() && !limit.Expired();)
            WaitForSigPathUpdate(limit.Left());
        if (!isAcqRunning()) RestsSigPath();
    }
    // The panel's thread may not have heard of the results yet.
    RunEventHandlers({Os::eEvent::measurements, Os::eEvent::markers, Os::eEvent::allMeasurements});
    ResolveChanges(false);
    return !isOld();
}

void AwaitSegmentAnalysis() {
    ResolveCtrlSys();  // it begins when a run ends
    if (!IsSegmentAnalysisPending()) return;
    ResolveChanges(false);
    while (IsSegmentAnalysisPending()) {
        const Os::cLetOthersAct others;
        WaitForSigPathUpdate(look);
        if (others.IsInVain()) break;
    }
    analyzeSegmentsState.Set(eState::off);
}

namespace {

// A run with segments ends by itself when the memory is full; in circles, when somebody stops it.
bool AwaitFullMemory() {
    ResolveChanges(false);
    while (isAcqRunning() && segmentedState != eSegmentedMode::off) {
        const Os::cLetOthersAct others;
        if (!others || others.IsInVain()) return false;
        Os::Sleep(std::chrono::milliseconds(5));
    }
    return true;
}

}  // namespace

void AnalyzeSegmentsAnew() {
    if (!AwaitFullMemory()) return;
    if (!IsSegmentAnalysisPending()) {  // one that has just ended is over, though the panel may not have heard of it
        analyzeSegmentsState.Set(eState::off);
        ResolveCtrlSys();
    }
    analyzeSegments.Set();
    ResolveCtrlSys();
    AwaitSegmentAnalysis();
}

cAllSegments::cAllSegments() {
    ResolveCtrlSys();
    if (segmentedState == eSegmentedMode::off) return;
    if (segmentedState == eSegmentedMode::on) {
        if (!AwaitFullMemory()) return;
    } else if (isAcqRunning()) {
        const bool isRun = runMode == eRunMode::running;
        if (!SetRunMode(eRunMode::digitize)) return;
        mGoesOn = isRun;
    }
    AwaitSegmentAnalysis();
    if (listerDisplay != eListerDisp::off && !ListerResults().List()->ofAllSegments) AnalyzeSegmentsAnew();
}

cAllSegments::~cAllSegments() {
    if (mGoesOn && !isAcqRunning()) runMode.Set(eRunMode::running);
}

eCapture TurnOnCaptureSources(cSourceSet sources, std::chrono::nanoseconds limit) {
    HaltSigPath();
    ResolveAndApply();
    if (timeMode != eTimeMode::normal || !runMode.Allows(eRunMode::digitize)) return eCapture::notPossible;
    if (sources.IsEmpty() && SignalSources().displayed.Get().IsEmpty()) {
        sources = SignalSources().available.Get();
        sources.Remove(eChanId::f2);  // the inner function is never shown
    }
    if (!sources.IsEmpty()) SetSourcesOn(sources);
    persistMode.Set(ePersistMode::off);
    return SetRunMode(eRunMode::digitize, limit) ? eCapture::done : eCapture::failed;
}

}  // namespace orvista::ctrl
