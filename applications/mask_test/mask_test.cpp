/*
 * Keeps the mask and the conditions of its test, brings both to the mask hardware, and decides
 * after a record whether the run goes on. Settings and regions reach the hardware through Apply,
 * while the signal path calls Begin, Check and End around its records. One lock guards the shared
 * state; a few atomics are also read without it. A failure's picture is not taken on the signal
 * path: Check has the record kept, and a posted call halts the path, saves or prints, and sets the
 * gap before the next picture.
 */
#include "applications/mask_test/mask_test.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <numeric>
#include <utility>

#include "analysis/measure/envelope.h"
#include "applications/mask_test/failure_pictures.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/records/mask_monitor.h"
#include "hardware/records/mask_test.h"
#include "hardware/records/orders.h"
#include "hardware/records/run_state.h"
#include "hardware/records/signal_path.h"
#include "hardware/screen/display_controller.h"
#include "hardware/setup/horizontal_axis.h"
#include "runtime/clocks.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_sync.h"
#include "runtime/services.h"
#include "settings/mask/mask_controls.h"
#include "settings/timebase/run_control.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using tGuard = std::scoped_lock<Os::cLock>;

// Nothing is tested while a picture is taken, and what follows a failure fails more often than others: the share of
// failures is only right when pictures take a small part of the time, also on a slow computer. A failure that ends its
// run has one in any case.
constexpr std::chrono::nanoseconds kPictureGap = 250ms;
constexpr int kGapsPerPicture = 25;

tScreenWindow ScreenOf(eChanId channel) {
    const cDvrXAxis& axis = TimeDriver().Main();
    const tChanFrontEnd& input = ChanFrontEnd(channel);
    return {axis.FromUnits(axis.ScrLeft()), axis.FromUnits(axis.ScrFullScale()), input.mOffset, input.mRange};
}

std::string AutomaticTitle(eChanId channel) {
    return "AutoMask CH" + std::to_string(Number(channel) + 1) + FormatDateTime(" %b %d %X %Y", ReadClock());
}

class cMaskMgr final : public cMaskTest, public cMaskMonitor {
public:
    void Configure(const tMaskTestSetup& setup) override {
        const tGuard guard(mLock);
        mSetup = setup;
        Apply();
    }
    void Reapply() override {
        const tGuard guard(mLock);
        if (mIsTesting && mSetup.isLocked) Apply();
    }
    void ResetStatistics() override {
        {
            const tGuard guard(mLock);
            ResetCounts();
        }
        DispDvr().ClearPersistence();
    }

    bool SetRegions(std::span<const tMaskRegion> regions) override {
        const tGuard guard(mLock);
        // Equal regions change nothing: the hardware keeps its rows and the test its counts. The
        // answer is still whether there is a mask.
        if (mRegions.Get().size() == regions.size() && std::ranges::equal(mRegions.Get(), regions))
            return !regions.empty();
        mIsLoaded = false;
        const bool hasMask = mRegions.Set(regions);
        Apply();
        return hasMask;
    }
    void SetTitle(const std::string& title) override {
        const tGuard guard(mLock);
        mTitle = title;
    }
    void Clear() override {
        const tGuard guard(mLock);
        mRegions.Clear();
        mTitle.clear();
        Apply();
        ResetCounts();
    }

    std::vector<tMaskRegion> Regions() const override {
        const tGuard guard(mLock);
        return mRegions.Get();
    }
    std::optional<int> RefusedRegion() const override {
        const tGuard guard(mLock);
        return mRegions.Refused();
    }
    std::string Title() const override {
        const tGuard guard(mLock);
        return mTitle;
    }
    tMaskStatistics Statistics() const override {
        const tGuard guard(mLock);
        return ReadCounts();
    }
    eMaskReach Reach() const override {
        const tGuard guard(mLock);
        return mReach;
    }

    void FileIsWritten() override {
        if (mAwaitsPicture) OrderPicture();
    }

    void RequestAutoMask(double seconds, double volts) override {
        const tGuard guard(mLock);
        mSeconds = seconds;
        mVolts = volts;
        // While the instrument runs and its record is not complete yet, the mask waits for the
        // next one; otherwise the record already there will do.
        mIsOfNextRecord = ctrl::IsAcqRunning() && !Orders().IsCaptured();
        RunState().Set(eRunFlag::autoMaskRequested);
    }
    void CancelAutoMask() override { RunState().Clear(eRunFlag::autoMaskRequested); }

    // On the signal path.
    bool Begin(eRunMode mode, bool goesOn) override;
    tMaskVerdict Check() override;
    void End() override { mWatch.Stop(); }
    bool SkipsAnalysis() override { return mIsTesting && mSkips; }
    void CreateMask(bool isNew) override;

private:
    bool HasAction() const { return mSetup.stops || mSetup.saves || mSetup.prints || mSetup.measures; }
    void Apply();
    void ResetCounts();
    tMaskStatistics ReadCounts() const;
    void TellState(bool runs);
    void OrderPicture();
    void TakePicture();

    mutable Os::cLock mLock{"mask test"};  // never held while something waits for the signal path
    tMaskTestSetup mSetup;
    cMaskRegions mRegions;
    std::string mTitle;
    double mSeconds = 0, mVolts = 0;  // tolerances of the next automatic mask

    std::atomic<bool> mIsTesting = false;
    bool mIsLoaded = false;  // the hardware has these regions
    eMaskReach mReach = eMaskReach::whole;
    bool mRuns = false;  // as programs were told
    std::atomic<bool> mSkips = false;
    cStopWatch mWatch;
    bool mIsOfNextRecord = false;  // the automatic mask: asked for while the instrument ran
    bool mAcquires = false;
    tMaskStatistics mTold;                     // when programs heard of failures
    bool mEndsByItself = false;                // a single acquisition
    std::atomic<bool> mAwaitsPicture = false;  // the last record, which stays until then
    cStopWatch mPicture;
    cDeadline mPictureGap{0s};
};

// --- Settings

void cMaskMgr::Apply() {
    const int tested = mSetup.isAllChannels ? cMaskDriver::kAllChannels : Number(mSetup.source);
    const bool isTesting = mSetup.isOn && !mRegions.Get().empty();
    // Regions that were set while the test was off are laid on the screen when it starts. A locked
    // mask is laid anew at each Apply, since the scales may have changed; an unlocked one keeps
    // its rows once they are loaded.
    if (isTesting && (!mIsLoaded || mSetup.isLocked)) {
        const tMaskOnScreen rows = mRegions.Rows(mSetup.window, ScreenOf(mSetup.source));
        mIsLoaded = MaskDriver().LoadMask(rows);
        mReach = rows.reach;
    }
    if (MaskDriver().GetSource() != tested) MaskDriver().SetSource(tested);
    DispDvr().SetHwMaskPlane(isTesting, tested);
    MaskDriver().SetTestConfig(HasAction());
    if (!mSetup.measures) mSkips = false;
    // What follows belongs to a start or an end alone. Without this return, each change of
    // settings would clear the counts of a running test. An end leaves the counts readable, but
    // drops a picture that still waits.
    if (isTesting == mIsTesting) return;
    if (isTesting) ResetCounts();
    MaskDriver().SetTestEnable(isTesting);
    mIsTesting = isTesting;
    mAwaitsPicture = false;
    if (!isTesting) TellState(false);
}

void cMaskMgr::ResetCounts() {
    MaskDriver().ClearCounters();
    mWatch.Reset();
    mTold = {};
}

// --- Runs

// Each settings change halts the signal path, and many queries do: only a run that stops ends the test.
void cMaskMgr::TellState(bool runs) {
    if (std::exchange(mRuns, runs) != runs)
        hooks::remoteEvent(runs ? Happening::maskTestStarted : Happening::maskTestEnded);
}

bool cMaskMgr::Begin(eRunMode mode, bool goesOn) {
    const tGuard guard(mLock);
    const bool acquires = mode != eRunMode::stopped;
    mAcquires = acquires;
    mEndsByItself = mode == eRunMode::single;
    TellState(mIsTesting && acquires);
    if (!mIsTesting || !acquires) return true;
    // The record that failed must stay until TakePicture has it, so the signal path is refused its
    // start.
    if (mAwaitsPicture) return false;
    const bool isAveraging = AcqSetup().AcqMode() == eAcqMode::averaging && AcqSetup().AvgCount() >= 2;
    MaskDriver().SetMinAverages(isAveraging ? static_cast<std::uint32_t>(AcqSetup().AvgCount()) : 0);
    MaskDriver().SetPeakDetect(AcqSetup().AcqMode() == eAcqMode::peakDetect);
    if (!goesOn) MaskDriver().StrobeFailMarker();
    mWatch.Start();
    return true;
}

tMaskStatistics cMaskMgr::ReadCounts() const {
    cMaskDriver::tCounts tested{}, failed{};
    MaskDriver().ReadCounts(tested, failed);
    // The highest of the channels' counters stands for the number of tests, and no channel may
    // show more failures than that: 120 tests with 121 failures are told as 120.
    tMaskStatistics counts{std::ranges::max(tested), failed, mWatch.GetElapsedSeconds()};
    for (std::uint64_t& count : counts.failed) count = std::min(count, counts.tested);
    return counts;
}

tMaskVerdict cMaskMgr::Check() {
    const tGuard guard(mLock);
    if (!mIsTesting) return {};
    const tMaskStatistics counts = ReadCounts();
    if (counts.tested != mTold.tested)
        hooks::remoteEvent(counts.failed != mTold.failed ? Happening::maskNewFailures : Happening::maskNoNewFailures);
    mTold = counts;

    // With an action, the hardware has stopped at the record that failed.
    const bool hasFailed = HasAction() && MaskDriver().HasFailure();
    if (hasFailed) MaskDriver().StrobeFailMarker();
    mSkips = mSetup.measures && !hasFailed;
    tMaskVerdict verdict;
    // A limit of 0 sets none. With lastTest at 1000, the run stops at the first check that finds
    // 1000 or more, as the count may pass the limit between two checks.
    verdict.stops = (hasFailed && mSetup.stops) || (mSetup.lastTest != 0 && counts.tested >= mSetup.lastTest) ||
                    (mSetup.lastSecond != 0 && counts.seconds >= mSetup.lastSecond);
    const bool isLast = verdict.stops || mEndsByItself;
    // In the middle of a run, a failure gets no picture while another is in work or the gap lasts.
    // The last record of a run waits for neither.
    const bool mayPause = !FailurePictures().IsBusy() && mPictureGap.Expired();
    if (hasFailed && (mSetup.saves || mSetup.prints) && (isLast || mayPause)) {
        verdict.keepsPicture = mAwaitsPicture = true;
        mPicture.StartFromZero();
        OrderPicture();
    }
    return verdict;
}

// The settings are settled afterwards, which lets the signal path go on.
void cMaskMgr::OrderPicture() {
    hooks::postCall([this] { TakePicture(); }, {.resolve = true});
}

void cMaskMgr::TakePicture() {
    // While another picture is in work, mAwaitsPicture stays set, and FileIsWritten orders this
    // one again. If it is no longer set, the picture was taken or the test has ended.
    if (!mAwaitsPicture || FailurePictures().IsBusy()) return;
    // The halt comes before the lock: Begin and Check take the same lock on the signal path, and
    // waiting for them with it held could block both sides.
    HaltSigPath();
    bool saves;
    {
        const tGuard guard(mLock);
        mAwaitsPicture = false;
        saves = mSetup.saves;
    }
    saves ? FailurePictures().Save() : FailurePictures().Print();
    const tGuard guard(mLock);
    const std::chrono::duration<double> taken(mPicture.GetElapsedSeconds());
    // The time runs from the failure until Save or Print returns. 0.4 s give a gap of 25 * 0.4 =
    // 10 s, so pictures take about a 26th of the time; 5 ms would give 125 ms, which is raised to
    // 250 ms.
    mPictureGap = cDeadline(std::max(kPictureGap, duration_cast<std::chrono::nanoseconds>(kGapsPerPicture * taken)));
}

void cMaskMgr::CreateMask(bool isNew) {
    const tGuard guard(mLock);
    const bool hasRecord = isNew || !mIsOfNextRecord;
    // The mask was asked for during a run, and no new record has come. While the instrument
    // acquires, the request is set again; once it has stopped, no mask is made and the old one
    // goes as well.
    if (!hasRecord && mAcquires) return RunState().Set(eRunFlag::autoMaskRequested);  // it still comes
    constexpr int points = tMaskRows::kColumns;
    // Its signal touches no region, however narrow the mask shall be.
    constexpr double leastColumns = 2.5, leastRows = 1.5, rowsInRange = 200;
    const tScreenWindow screen = ScreenOf(mSetup.source);
    // The tolerances have a least value that depends on the screen: a range of 8 V gives 1.5 * 8 /
    // 200 = 0.06 V, so 0.01 V asked for becomes 0.06 V.
    const std::optional<tEnvelope> envelope =
        GetEnvelope(mSetup.source, std::max(mSeconds, leastColumns * screen.width / points),
                    std::max(mVolts, leastRows * std::abs(screen.range) / rowsInRange), points);
    mRegions.Clear();
    mIsLoaded = false;
    if (hasRecord && envelope &&
        mRegions.Set(MakeEnvelopeRegions(envelope->times, envelope->maxima, envelope->minima, mSetup.window)))
        mTitle = AutomaticTitle(mSetup.source);
    else
        mTitle.clear();
    Apply();
    // This goes out with or without a mask, as the settings wait for it in either case.
    hooks::postControl(ctrl::maskTestAutoCreateDone, {});
}

cMaskMgr& Manager() {
    static cMaskMgr manager;
    return manager;
}

// Only the signal path's access comes and goes with the service. The object itself stays, so
// MaskTest() also works before the start and after the stop.
const cServiceEntry service({
    .place = eService::analysis,
    .name = "mask test",
    .start =
        [](std::string&) {
            Install<cMaskMonitor>(&Manager());
            return true;
        },
    .stop = [] { Install<cMaskMonitor>(nullptr); },
});

}  // namespace

cMaskTest& MaskTest() {
    return Manager();
}

bool tMaskStatistics::HasFailures() const {
    return std::ranges::any_of(failed, [](std::uint64_t count) { return count != 0; });
}

}  // namespace orvista
