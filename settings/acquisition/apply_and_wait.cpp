#include "settings/acquisition/apply_and_wait.h"

#include <atomic>
#include <cmath>
#include <functional>
#include <optional>
#include <utility>

#include "analysis/decode/lister_store.h"
#include "controls/engine.h"
#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/acquisition/acquisition_routines.h"
#include "hardware/records/orders.h"
#include "hardware/records/signal_path.h"
#include "hardware/screen/plots.h"
#include "runtime/abort_service.h"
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
    if (DvrChanges().UpdateSourceSets()) PlotDriver().ConfigurePlots();
}

void SetAcqMode(eAcqMode mode, bool isRealtime, int averages) {
    acqMode.Set(mode);
    if (mode == eAcqMode::averaging) avgCount.Set(averages);
    realtime.Set(isRealtime ? eState::on : eState::off);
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

// In which the acquisition that comes next is over, if its trigger comes.
std::chrono::nanoseconds TimeOfRecord() {
    const std::chrono::duration<double> time(0.1 + 2 * mainRange + std::abs(mainDelay));
    return std::chrono::duration_cast<std::chrono::nanoseconds>(time);
}
constexpr std::chrono::seconds longestPrecedence(10);

// An acquisition that others' changes have interrupted a few times comes first: further ones wait until it is there.
// Where it doesn't come, for want of a trigger, they have their turn again, and most of the time.
class cPrecedence {
public:
    explicit cPrecedence(cRecordWait& wait) : mWait(wait) {}
    void Look() {
        constexpr int aFew = 5;
        if (mHasIt && mEnd.Expired()) {
            Give(false);
            mNext = cDeadline(4 * TimeOfRecord());
        }
        if (mHasIt || mWait.Interruptions() <= aFew || !mNext.Expired()) return;
        if (TimeOfRecord() > longestPrecedence) return;  // that long others needn't wait
        mEnd = cDeadline(TimeOfRecord());
        Give(true);
    }
    void Give(bool on) {
        if (std::exchange(mHasIt, on) != on) mWait.SetPrecedence(on);
    }

private:
    cRecordWait& mWait;
    bool mHasIt = false;
    cDeadline mEnd{std::chrono::nanoseconds(0)}, mNext = mEnd;
};

constexpr std::chrono::milliseconds look(100);  // at whether there is still something to wait for

// Lets the instrument acquire until the wait has its end. Others may act meanwhile, and the acquisition begins anew
// with what they change. `isEnough` looks now and then whether it has to go on. An order of one's own gives no rights
// once somebody else has given a newer one.
eOrderEnd Await(cRecordWait& wait, std::chrono::nanoseconds limit, unsigned order = 0,
                const std::function<eOrderEnd()>& isEnough = {}) {
    std::atomic<bool> isAborted = false;
    std::optional<cWaitingSign> sign(std::in_place);
    cPrecedence precedence(wait);
    for (const cDeadline deadline(limit == Os::forever ? std::chrono::hours(24 * 365) : limit); !deadline.Expired();) {
        ContinueSigPath();
        eOrderEnd end;
        {
            const Os::cLetOthersAct others;
            std::optional<cAbortable> abortable;
            if (!others) abortable.emplace(isAborted);
            end = wait.Wait(std::min<std::chrono::nanoseconds>(look, deadline.Left()));
            if (end == eOrderEnd::none && (isAborted || others.IsInVain())) end = eOrderEnd::stopped;
        }
        if (end == eOrderEnd::none && isEnough) end = isEnough();
        if (end != eOrderEnd::none) return end;
        if (order != 0 && order != Orders().Present()) {
            sign.reset();
            precedence.Give(false);
        } else if (sign) {
            sign->Look();
            precedence.Look();
        }
    }
    return eOrderEnd::stopped;
}

// The path halted, with the last record as the settings are now.
bool LookAnew() {
    HaltSigPath();
    ResolveAndApply();
    return Orders().HasRecord() && RequestSigPathReprocess();
}

// The same, of the record that was just waited for. Others may have let the path go on before it was this one's turn.
bool HoldRecord() {
    if (!PassBeforePark()) HaltSigPath();
    return PassBeforePark() == eSigPathPass::digitized || LookAnew();
}

// Of the run that goes on, whatever it was started for. The signal may have changed just before somebody asks for it,
// so the trigger has to come behind that. Where none does, the record will do that was coming in.
bool AwaitRunningRecord(eNextRecord wanted) {
    const bool ends = runMode != eRunMode::running || segmentedState != eSegmentedMode::off;
    const unsigned next = AcqDriver().NextTriggered(), before = Orders().Record().acquisition;
    cRecordWait wait(ends ? 0 : next);
    const cDeadline chance(TimeOfRecord());
    std::optional<cDeadline> patience;
    const auto isEnough = [&] {
        const tRecordOrigin record = Orders().Record();
        if (ends) return eOrderEnd::none;
        if (wanted == eNextRecord::ifItComes && chance.Expired() && Orders().HasRecord() && Orders().IsRecordUpToDate())
            return eOrderEnd::captured;
        if (record.acquisition == before || !record.isWhole) return eOrderEnd::none;
        if (!patience) patience = cDeadline(std::min<std::chrono::nanoseconds>(TimeOfRecord(), longestPrecedence));
        return patience->Expired() ? eOrderEnd::captured : eOrderEnd::none;
    };
    return Await(wait, Os::forever, 0, isEnough) == eOrderEnd::captured;
}

bool AcquireOrLookAnew(eNextRecord wanted) {
    for (;;) {
        ResolveCtrlSys();
        if (!IsPllLockScanIdle()) return false;
        if (StopCapturedRun() || !IsAcqRunning() || Orders().IsRecordMine()) return LookAnew();
        ContinueSigPath();
        if (!AwaitRunningRecord(wanted)) return false;
        // Others may have changed something before this one had its turn again.
        if (Orders().IsCaptured() || !Orders().HasRecord() || !Orders().IsRecordUpToDate()) continue;
        return HoldRecord();
    }
}

}  // namespace

bool IsRecordComingIn(bool alsoBetweenTriggers) {
    return Orders().IsRecordInUse() || AcqDriver().BringsAwaitedRecord(alsoBetweenTriggers);
}

bool AcquireOnce(std::chrono::nanoseconds limit, bool (*isWanted)()) {
    HaltSigPath();
    runMode.Set(eRunMode::digitize);
    runMode.Mark();  // a new order also where the last one was the same
    ResolveAndApply();
    if (!IsAcqRunning()) return false;
    const auto isEnough = [isWanted] { return isWanted && !isWanted() ? eOrderEnd::stopped : eOrderEnd::none; };
    const bool isCaptured = [&] {
        cRecordWait wait;
        return Await(wait, limit, Orders().Present(), isEnough) == eOrderEnd::captured && HoldRecord();
    }();
    if (!isCaptured) HaltSigPath();
    PublishMathResults();
    if (runMode == eRunMode::digitize && !Orders().IsAwaited()) runMode.Set(eRunMode::stopped);
    return isCaptured;
}

bool HoldPresentRecord(eNextRecord wanted) {
    const bool isThere = AcquireOrLookAnew(wanted);
    if (!isThere) HaltSigPath();
    PublishMathResults();
    return isThere;
}

bool HoldReferences(const cSourceSet& sources) {
    if (sources.IsEmpty() || !(sources - kReferences).IsEmpty()) return false;
    HaltSigPath();
    ResolveAndApply();
    return true;
}

bool AwaitRecord() {
    ResolveCtrlSys();
    if (IsAcqRunning() || !RestsSigPath()) return HoldPresentRecord();
    PublishMathResults();
    return Orders().HasRecord();
}

bool AwaitPicture() {
    // A change of settings can't wait.
    if (const Os::cLetOthersAct others; !others) return true;
    ResolveChanges(false);
    // A stopped record is looked at through new settings, but not one from before the run that was stopped.
    const auto isOld = [] { return !Orders().IsRecordUpToDate() && (IsAcqRunning() || !Orders().HasRecord()); };
    {
        const Os::cLetOthersAct others;
        for (const cDeadline limit(500ms); IsAcqRunning() && (isOld() || HasTraceChanged()) && !limit.Expired();)
            WaitForSigPathUpdate(limit.Left());
        if (!IsAcqRunning()) RestsSigPath();
    }
    // The panel's thread may not have heard of the results yet.
    RunEventHandlers({Os::eEvent::measurements, Os::eEvent::markers, Os::eEvent::allMeasurements});
    ResolveChanges(false);
    return !isOld();
}

void AwaitSegmentAnalysis() {
    ResolveCtrlSys();  // it begins when a run ends
    if (IsSegmentAnalysisPending()) ResolveChanges(false);
    while (IsSegmentAnalysisPending()) {
        const Os::cLetOthersAct others;
        WaitForSigPathUpdate(look);
        if (others.IsInVain()) break;
    }
    // The panel may not have heard of the end, and takes no key until then.
    if (analyzeSegmentsState) analyzeSegmentsState.Set(eState::off);
}

namespace {

// A run with segments ends by itself when the memory is full; in circles, when somebody stops it.
bool AwaitFullMemory() {
    ResolveChanges(false);
    while (!StopCapturedRun() && IsAcqRunning() && segmentedState != eSegmentedMode::off) {
        cRecordWait wait;
        if (Await(wait, Os::forever) == eOrderEnd::stopped && IsAcqRunning()) return false;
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
    } else if (IsAcqRunning()) {
        const bool isRun = runMode == eRunMode::running;
        if (!AcquireOnce()) return;
        mGoesOn = isRun;
    }
    AwaitSegmentAnalysis();
    if (listerDisplay != eListerDisp::off && !ListerResults().List()->ofAllSegments) AnalyzeSegmentsAnew();
}

cAllSegments::~cAllSegments() {
    if (mGoesOn && !IsAcqRunning()) runMode.Set(eRunMode::running);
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
    return AcquireOnce(limit) ? eCapture::done : eCapture::failed;
}

}  // namespace orvista::ctrl
