#include "hardware/acquisition/acquisition_routines.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <optional>
#include <utility>

#include "hardware/acquisition/acquisition_driver.h"
#include "hardware/acquisition/segment_times.h"
#include "hardware/chips/settling_manager.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/averaging.h"
#include "hardware/records/computed_record.h"
#include "hardware/records/mask_monitor.h"
#include "hardware/records/mask_test.h"
#include "hardware/records/measurement_readback.h"
#include "hardware/records/measurement_window.h"
#include "hardware/records/orders.h"
#include "hardware/records/repetitive_record.h"
#include "hardware/records/run_state.h"
#include "hardware/records/short_records.h"
#include "hardware/records/signal_path.h"
#include "hardware/records/waveform_buffers.h"
#include "hardware/records/waveform_fill.h"
#include "hardware/screen/plots.h"
#include "hardware/serial/decode_setup.h"
#include "hardware/setup/acquisition_factors.h"
#include "hardware/setup/vertical_scale.h"
#include "runtime/clocks.h"
#include "runtime/error_log.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_sync.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using std::chrono::microseconds;

constexpr std::array kKinds{eAcqKind::analog, eAcqKind::digital, eAcqKind::serial};

// False when the path was halted first. Naps grow: short acquisitions are noticed at once, and one that waits for its
// trigger costs next to nothing; programs hear of that when it comes. A mask test goes on as long as somebody looks.
template <class Condition>
bool PollUntil(const Condition& condition) {
    const microseconds longest = MaskDriver().IsTestOn() ? 100us : 5ms;
    for (microseconds nap = 20us; !condition(); nap = std::min(nap + nap / 4, longest)) {
        if (WaitForSigPathHalt(nap)) return false;
        if (nap >= 2ms) hooks::tellTriggers(false);
    }
    return !IsSigPathHaltRequested();
}

bool isArmed = false;  // the acquisition that a pass left to the next one, or has armed ahead

// It goes on through all passes, until something changes that its records are made with, or somebody wants a new one.
struct tAverage {
    unsigned acquisition;  // the first one
    unsigned beginning = CountBeginnings();
    cAveraging points{AcqSetup().AvgCount()};
};
std::optional<tAverage> average;

// A record that needs many acquisitions, for averages or in equivalent time, goes on with the next one.
struct tUnfinished {
    bool isOn = false;
    unsigned beginning = 0;
    explicit operator bool() const { return isOn && beginning == CountBeginnings(); }
};
tUnfinished unfinished;

// A record that rolls has no end.
bool MayLeaveAcquisition() {
    return AcqSetup().TimeMode() != eTimeMode::roll && LeaveAcquisition();
}

// In real time each record is; in equivalent time many acquisitions fill it.
bool IsRecordFull() {
    const cDvrAcqFactors& record = LastAcqFactors().analog;
    if (!IsRepetitiveMode(record.mAcqConfig)) return true;
    for (const eChanId channel : record.mSources) {
        const tWaveBuffer& points = *GetSigWaveBuffer(channel, eWaveType::screenMain);
        if (points.HasSamples() && GetWaveBufferHoles(points) > 0) return false;
    }
    return true;
}

// Whether the record is full. The analysis makes holes of its own, where samples are clipped.
bool Analyse(eFill fill) {
    FillScreenBuffers(fill);
    FillMeasBuffers(fill);
    const bool isFull = IsRecordFull();
    if (fill == eFill::redrawn) RefineShortRecords();
    SigPathUpdate();
    NoteTraceFollowed();
    return isFull;
}

// What is on the screen can be used while the next trigger is far off: the last record is drawn, copied and analysed as
// the settings want it now, and the acquisition goes on meanwhile. Who waits for that needs nothing of the old one.
void FollowTrace() {
    const bool isUsable = AcqDriver().HasRecord() && AcqSetup().TimeMode() == eTimeMode::normal;
    if (!isUsable || Orders().IsAwaited() || !HasTraceChanged()) return;
    for (const eRunFlag flag : {eRunFlag::statisticsIncrement, eRunFlag::logIncrement}) RunState().Clear(flag);
    FrameMgr().Redraw();
    ReadMeasurementCopies(eFill::redrawn);
    Analyse(eFill::redrawn);
}

// A record that is complete when the halt comes counts: the hardware has it, and everybody must know what it holds.
bool Acquire() {
    const auto isDone = [] { return IsMeasurementDone(AcqFactors()); };
    if (!isArmed) {
        if (!PollUntil([] { return Settling().IsSettled(); })) return false;
        if (average) BeginRepetitiveRecord();  // each sample is added up once
        AcqDriver().Arm(bool(unfinished));
        isArmed = true;
    }
    const cDeadline moment(100ms);
    const auto isDoneMeanwhile = [&] {
        if (moment.Expired()) FollowTrace();
        return isDone();
    };
    if (PollUntil(isDoneMeanwhile) || isDone()) return true;
    if (MayLeaveAcquisition()) return false;
    if (AcqSetup().TimeMode() != eTimeMode::roll) IsRunOver() ? FrameMgr().Finish() : AcqDriver().Drop();
    return isDone();
}

// The settings can't change while the path runs: what is set now is what the new record was made with. Until here, the
// last record on the screen was the old one.
void DescribeNewRecord() {
    LatchFactors();
    LastDecodeSetup().CopyFrom(DecodeSetup());
    if (!AcqSetup().IsSegmented()) SegTimeTags().Forget();
    for (const eAcqKind kind : kKinds) {
        AcqFactors().Plot(kind, ePlotIndex::mainLast) = AcqFactors().Plot(kind, ePlotIndex::main);
        AcqFactors().Plot(kind, ePlotIndex::zoomLast) = AcqFactors().Plot(kind, ePlotIndex::zoom);
    }
    AcquireScales();
    AcqDriver().NoteRecord();
    PlotDriver().UpdateLastPlots();
    DvrChanges().ClearLastPlots();
}

void MarkComplete() {
    ForgetShortRecords();
    for (const eRunFlag flag : {eRunFlag::statisticsIncrement, eRunFlag::logIncrement, eRunFlag::searchPending})
        RunState().Set(flag);
    if (IsSegmentAnalysisPending()) RunState().Clear(eRunFlag::statisticsIncrement);  // each segment has its turn
}

// The picture and the copy of the last record, as the settings are now. An acquisition that was left goes on if
// somebody waits for it.
bool Redraw() {
    if (HasLeftAcquisition() && Orders().IsAwaited()) return FrameMgr().Redraw(), true;
    TakeLeftAcquisition();
    AcqDriver().Redraw();
    const cDeadline limit(1s);
    const auto isDone = [] { return IsMeasurementDone(LastAcqFactors()); };
    if (!PollUntil([&] { return isDone() || limit.Expired(); })) return false;
    if (isDone()) return true;
    ReportHardwareError(eHardwareFault::acquisitionTimeout);
    return false;
}

void CreateRequestedMask(bool isNew) {
    if (RunState().Take(eRunFlag::autoMaskRequested)) MaskMonitor().CreateMask(isNew);
}

// The last record as the settings want it now; if it has segments, this one of them.
bool ShowLastRecord(int segment = AcqSetup().IndexSegment()) {
    if (LastAcqSetup().IsSegmented()) {
        LastAcqSetup().SetIndexSegment(segment);
        SegTimeTags().Show(segment);
    }
    if (!AcqDriver().HasRecord() || !Redraw()) return false;
    ReadMeasurementCopies(eFill::redrawn);
    Analyse(eFill::redrawn);
    CreateRequestedMask(false);
    NoteSigPathUpdate();
    return true;
}

// While a running instrument looks at one record, it acquires the next. A mask test may stop at a record that failed,
// so that one must stay; and a search reads the whole record, not only its copy.
bool ArmAhead() {
    if (AcqSetup().TimeMode() != eTimeMode::normal || AcqSetup().AcqMode() == eAcqMode::averaging ||
        MaskDriver().IsTestOn() || RunState().Is(eRunFlag::waveformSearch))
        return false;
    if (IsSigPathHaltRequested() || !Settling().IsSettled()) return false;
    AcqDriver().Arm();
    return true;
}

// True when the next acquisition runs. A long one begins before the copies are read: it can't be over before they are.
// Should it be all the same, the copies may come from two records; read again, they all come from the new one.
bool ReadCopiesAndArm() {
    static double secondsToRead = 1;
    const bool isLong = secondsToRead < TimeDriver().Main().FullScale();
    const bool isArmed = isLong && ArmAhead();
    cStopWatch watch;
    watch.Start();
    ReadMeasurementCopies(eFill::acquired);
    secondsToRead = watch.GetElapsedSeconds();
    if (isArmed && !IsMeasurementDone(AcqFactors())) return true;
    if (isArmed) ReadMeasurementCopies(eFill::acquired);
    return ArmAhead();
}

// While the path acquires, for the mask test.
class cMaskedPass {
public:
    cMaskedPass() : mMayAcquire(MaskMonitor().Begin(AcqSetup().RunMode(), HasLeftAcquisition())) {}
    ~cMaskedPass() { MaskMonitor().End(); }
    cMaskedPass(const cMaskedPass&) = delete;
    cMaskedPass& operator=(const cMaskedPass&) = delete;
    explicit operator bool() const { return mMayAcquire; }

private:
    const bool mMayAcquire;
};

// Whoever waits for an average gets one that has begun after he asked. True when one begins.
bool FollowAverage() {
    const unsigned next = AcqDriver().CountArmings() + 1;
    const bool isAveraging = AcqSetup().AcqMode() == eAcqMode::averaging;
    const auto goesOn = [next](const tAverage& begun) {
        return begun.beginning == CountBeginnings() &&
               (Orders().IsAwaited(begun.acquisition) || !Orders().IsAwaited(next));
    };
    if (isAveraging && average && goesOn(*average)) return false;
    average.reset();
    unfinished = {};
    if (isAveraging) average.emplace(tAverage{next});
    ForgetComputedRecord();
    return isAveraging;
}

// Acquisitions until `enough` says so after one of them, or a mask test. False when the path was halted before, or has
// to wait for that.
template <class Enough>
bool AcquireUntil(const Enough& enough, bool goesOn = false) {
    const cMaskedPass pass;
    if (!pass) return ShowLastRecord(), false;
    if (!TakeLeftAcquisition()) {
        isArmed = false;
        FollowAverage();
    }
    FrameMgr().SetSeries(goesOn && !average);
    for (bool isNew = true; Acquire(); isNew = average && FollowAverage()) {
        const unsigned acquisition = average ? average->acquisition : AcqDriver().CountArmings();
        isArmed = false;
        if (isNew) DescribeNewRecord();
        ClearBufferChanges(SignalSources().displayed.Get() | cSourceSet{eChanId::f1});
        MarkComplete();
        if (goesOn && !Orders().IsAwaited(acquisition))
            isArmed = ReadCopiesAndArm();
        else
            ReadMeasurementCopies(eFill::acquired);
        if (average) {
            average->points.Add();
            StoreComputedRecord(average->points.Count());
        }
        tMaskVerdict verdict;
        if (!average) verdict = MaskMonitor().Check();
        const bool isWhole = Analyse(eFill::acquired) && (!average || average->points.IsFull());
        unfinished = {!isWhole, CountBeginnings()};
        Orders().NoteRecord(acquisition, isWhole);
        CreateRequestedMask(true);
        NoteSigPathUpdate();
        if (average) verdict = MaskMonitor().Check();  // they are compared as they are drawn
        if (verdict.stops || enough(isWhole, acquisition)) return true;
        if (verdict.keepsPicture) return average.reset(), false;  // what failed once is no part of the next one
    }
    return false;
}

// In circles the memory is never complete; but who waits, whoever had the run begin, gets it as soon as it is full.
bool HasAwaitedSegments() {
    return AcqSetup().IsCircular() && SegTimeTags().CurrentSegment() == AcqSetup().SegmentCount() &&
           Orders().IsAwaited();
}

// Fills the memory with segments. When the path is halted before that, those that have come count; without any, the old
// ones stay, and the pass was in vain.
bool AcquireSegments() {
    static int seen = 0;
    if (!TakeLeftAcquisition()) {
        seen = 0;
        if (!PollUntil([] { return Settling().IsSettled(); })) return false;
        SegTimeTags().BeginAcquisition();
        AcqDriver().Arm();
    }
    const bool isFull = PollUntil([] {
        const int count = SegTimeTags().CountSegments();
        if (std::exchange(seen, count) != count) {
            AcqDriver().NoteSegment();
            hooks::beforeAcquisition();  // real triggers have the first chance
        }
        return IsMeasurementDone(AcqFactors()) || HasAwaitedSegments();
    });
    if (!isFull && MayLeaveAcquisition()) return false;
    const bool isWhole = isFull || IsMeasurementDone(AcqFactors());
    if (!isWhole) AcqDriver().Drop();
    if (SegTimeTags().CountSegments() == 0) return SegTimeTags().GiveUp(), false;
    ForgetComputedRecord();  // first: the plots of the new record would begin where that one lies
    DescribeNewRecord();
    SegTimeTags().EndAcquisition();
    ClearBufferChanges(SignalSources().displayed.Get() | cSourceSet{eChanId::f1});
    MarkComplete();
    Orders().NoteRecord(AcqDriver().CountArmings(), isWhole);
    if (!isWhole) return false;
    // A run is complete all the same when its picture has to wait; who digitizes needs the samples, now or later.
    const eRunMode mode = AcqSetup().RunMode();
    return ShowLastRecord() || IsSigPathHaltRequested() || mode == eRunMode::running || mode == eRunMode::single;
}

// The order has what it wanted.
eSigPathPass Capture(eSigPathPass pass) {
    hooks::tellTriggers(true);
    Orders().End(eOrderEnd::captured);
    return pass;
}

eSigPathPass RunningAcq() {
    if (Orders().IsRecordKept() && !PollUntil([] { return !Orders().IsRecordKept(); })) return eSigPathPass::ended;
    if (AcqSetup().IsSegmented()) {
        if (!AcquireSegments()) return eSigPathPass::abandoned;
        return AcqSetup().IsCircular() ? eSigPathPass::digitized : Capture(eSigPathPass::stopped);
    }
    bool isAwaited = false;
    const auto isEnough = [&isAwaited](bool isWhole, unsigned acquisition) {
        return isAwaited = isWhole && Orders().IsAwaited(acquisition);
    };
    const bool hasEnded = AcquireUntil(isEnough, true);
    if (isAwaited) return eSigPathPass::digitized;
    return hasEnded ? Capture(eSigPathPass::stopped) : eSigPathPass::ended;
}

template <eSigPathPass complete>
eSigPathPass SingleAcq() {
    const bool isComplete =
        AcqSetup().IsSegmented() ? AcquireSegments() : AcquireUntil([](bool isWhole, unsigned) { return isWhole; });
    if (!isComplete) return eSigPathPass::abandoned;
    const bool isShown = !AcqSetup().IsSegmented() || !IsSigPathHaltRequested();
    return Capture(isShown ? complete : eSigPathPass::stopped);
}

std::atomic<int> analyzedSegments = 0;

// False when the path was halted before the last one: the next pass goes on there. Each counts once in the statistics.
bool AnalyzeSegments() {
    for (; analyzedSegments < SegTimeTags().Count() && IsSegmentAnalysisPending(); ++analyzedSegments) {
        RunState().Set(eRunFlag::statisticsIncrement);
        const bool isShown = ShowLastRecord(analyzedSegments);
        const bool isCounted = !RunState().Take(eRunFlag::statisticsIncrement);
        if (IsSigPathHaltRequested() && !isCounted) return false;
        if (!isShown) break;
    }
    RunState().Clear(eRunFlag::segmentsPending);
    Os::SignalEvent(Os::eEvent::segmentAnalysisDone);
    return true;
}

eSigPathPass LookAnew() {
    if (!ShowLastRecord()) {
        if (!IsSigPathHaltRequested()) {
            CreateRequestedMask(false);  // in vain, and says so
            Analyzer().ClearAnalysis(false);
        }
        NoteSigPathUpdate(false);
    }
    return eSigPathPass::ended;
}

// Stopped: nothing is acquired, the last record is looked at anew.
eSigPathPass StoppedAcq() {
    MaskMonitor().Begin(eRunMode::stopped);
    if (TakeLeftAcquisition()) AcqDriver().Drop();
    if (IsSegmentAnalysisPending() && !IsReprocessing() && !AnalyzeSegments()) return eSigPathPass::ended;
    return LookAnew();
}

// An order that has ended by itself is over before the run mode tells so. Until then others may halt the path and let
// it go on.
template <tPassRoutine acquire>
eSigPathPass Ordered() {
    const bool isNext = HasLeftAcquisition() && IsMeasurementDone(AcqFactors());  // then that is the last record
    if (IsReprocessing() && !isNext) return LookAnew();
    if (!Orders().IsCaptured()) return acquire();
    ShowLastRecord();
    return eSigPathPass::stopped;
}

eAcqRoutine RoutineFor(const tAcqSetup& setup) {
    if (setup.TimeMode() == eTimeMode::roll) return eAcqRoutine::roll;
    if (setup.TimeMode() == eTimeMode::xy) return eAcqRoutine::xy;
    const bool averaging = setup.AcqMode() == eAcqMode::averaging;
    if (setup.IsSegmented()) return averaging ? eAcqRoutine::segmentedAveraging : eAcqRoutine::segmented;
    switch (setup.AcqMode()) {
        case eAcqMode::peakDetect:
            return eAcqRoutine::peakDetect;
        case eAcqMode::highResolution:
            return eAcqRoutine::highResolution;
        case eAcqMode::averaging:
            return eAcqRoutine::averaging;
        case eAcqMode::normal:
            break;
    }
    return eAcqRoutine::normal;
}

tPassRoutine PassFor(eRunMode mode) {
    switch (mode) {
        case eRunMode::running:
            return Ordered<RunningAcq>;
        case eRunMode::single:
            return Ordered<SingleAcq<eSigPathPass::stopped>>;
        case eRunMode::digitize:
        case eRunMode::singleDigitize:
            return Ordered<SingleAcq<eSigPathPass::digitized>>;
        default:
            return StoppedAcq;
    }
}

}  // namespace

void SelectAcqRoutine() {
    AcqSetup().SetRoutine(RoutineFor(AcqSetup()));
    SetPassRoutine(PassFor(AcqSetup().RunMode()));
}

void StartSegmentAnalysis() {
    analyzedSegments = 0;
    RunState().Clear(eRunFlag::statisticsIncrement);
    RunState().Set(eRunFlag::segmentsPending);
}

void EndSegmentAnalysis() {
    RunState().Clear(eRunFlag::segmentsPending);
}

bool IsSegmentAnalysisPending() {
    return RunState().Is(eRunFlag::segmentsPending);
}

int GetAnalyzedSegment() {
    return std::min(analyzedSegments + 1, SegTimeTags().Count());
}

}  // namespace orvista
