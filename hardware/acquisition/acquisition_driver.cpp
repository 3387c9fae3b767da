/*
 * Programs the acquisition hardware from the settings and keeps the books on what was armed,
 * triggered and recorded. ApplyXConfig runs while the signal path is halted; after that the
 * acquisition routines call Arm, NoteSegment, Drop and Redraw on the path, while others may ask
 * for counts. What both sides share is guarded by mCountLock: mSeen tells how much of the present
 * acquisition is already counted, mFirst where the present record began, and mForcedOrder which
 * order wants a forced trigger.
 */
#include "hardware/acquisition/acquisition_driver.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "hardware/acquisition/acquisition_routines.h"
#include "hardware/acquisition/segment_times.h"
#include "hardware/chips/asic_access.h"
#include "hardware/frontend/calibration_factors.h"
#include "hardware/frontend/channel_configuration.h"
#include "hardware/records/acquisition_rows.h"
#include "hardware/records/computed_record.h"
#include "hardware/records/measurement_window.h"
#include "hardware/records/orders.h"
#include "hardware/records/repetitive_record.h"
#include "hardware/records/store_path.h"
#include "hardware/records/waveform_buffers.h"
#include "hardware/screen/plots.h"
#include "hardware/trigger/trigger_driver.h"
#include "runtime/hooks/hooks.h"

namespace orvista {
namespace {

constexpr cSourceSet kStoredSources = kAnalogSources | kDigitalSources | kSerialSources;
constexpr std::array kKinds{eAcqKind::analog, eAcqKind::digital, eAcqKind::serial};

tLateness Lateness() {
    tLateness lateness;
    std::ranges::copy(FrameCal().skew, lateness.channels.begin());
    lateness.trigger = TrigDriver().Lateness();
    return lateness;
}

}  // namespace

cPellinAcqDriver& AcqDriver() {
    static cPellinAcqDriver driver;
    return driver;
}

void cPellinAcqDriver::Init() {
    constexpr int points = 65536, listEntries = 4800;
    SigWaveBufMgr().Allocate(points, points, points, listEntries);
    ScopeMemory().Init();
    LogicMemory().Init();
    InitStorePath();
    InitMeasurement();
    mDelays.Init();
}

// Clears the factors and setup of the last record along with the flag, so that nothing describes
// samples that are gone. Until NoteRecord, the routines find no record to redraw.
void cPellinAcqDriver::ForgetRecord() {
    mHasRecord = false;
    ForgetComputedRecord();
    BeginRepetitiveRecord();
    SegTimeTags().Forget();
    for (const eAcqKind kind : kKinds) {
        LastAcqFactors().Of(kind).Reset();
        LastAcqSetup().Record(kind) = {};
    }
}

void cPellinAcqDriver::SetUpdateRate(double perSecond) {
    mDelays.SetTriggerRateLimit(perSecond);
}

cSourceSet cPellinAcqDriver::GetAcqSources() const {
    return SignalSources().needed.Get() & kStoredSources;
}

void cPellinAcqDriver::ApplyXConfig() {
    const cSourceSet sources = GetAcqSources();
    const tLateness lateness = Lateness();
    // Compared with what the last pass stored, so this must come before the new lateness is stored
    // below, and before Propagate so that the mark is passed on.
    if (lateness != AcqFactors().analog.mLateness) DvrChanges().acquisition.Mark(eChange::skew);
    DvrChanges().Propagate(sources);
    UpdateAdcModes();
    CalculateFactors(sources);
    // After CalculateFactors and before the store path and the delays, which are programmed from
    // these factors.
    for (const eAcqKind kind : kKinds) AcqFactors().Of(kind).mLateness = lateness;
    for (const eAcqKind kind : kKinds) ProgramStorePath(AcqFactors().Of(kind));
    ProgramRepetitiveRecord(AcqFactors().analog);
    if ((DvrChanges().acquisition.Get() - kAroundRecords) != eChange::none) BeginRepetitiveRecord();
    ScopeMemory().ProgramWriteRows();
    LogicMemory().ProgramWriteRows();
    ProgramDelays();
    ProgramMeasurement();
    SelectAcqRoutine();
}

// All kinds of records end together, so the first kind that is on decides.
void cPellinAcqDriver::ProgramDelays() {
    for (const eAcqKind kind : kKinds) {
        const cDvrAcqFactors& factors = AcqFactors().Of(kind);
        if (!factors.IsOn()) continue;
        // A shifted trace shows samples from beyond the window.
        const auto [trigger, channels] = factors.mLateness;
        // The largest distance between the trigger and a channel, in ticks. With a trigger
        // lateness of 3 and channels at -2 and 4, it is the largest of 3, 5 and 1, so 5.
        tTicks skew = std::abs(trigger);
        for (const eChanId channel : GetAcqSources() & kAnalogSources) {
            const tTicks own =
                TimeDriver().GetChannelSkew(channel) + channels[static_cast<std::size_t>(Number(channel))];
            skew = std::max(skew, std::abs(trigger - own));
        }
        return mDelays.Write(ComputeDelays(factors, TimeDriver().Main(), skew, skew));
    }
}

// The caller holds mCountLock. New acquisitions are added to the counts of all readers, so one
// reader's question takes nothing from another: after 3 acquisitions, status can take its 3 and
// analysis still has 3 to come.
std::uint32_t& cPellinAcqDriver::PeekTriggerCount(eAcqCounter reader) {
    const std::uint32_t since = TakeAcqCount();
    for (std::uint32_t& count : mCounts) count += since;
    return mCounts[static_cast<std::size_t>(reader)];
}

std::uint32_t cPellinAcqDriver::TakeTriggerCount(eAcqCounter reader) {
    const std::scoped_lock hold(mCountLock);
    return std::exchange(PeekTriggerCount(reader), 0u);
}

// The caller holds mCountLock. Counts each step once, however often it is called: the first valid
// look counts the acquisition as armed, and the look that finds its trigger counts that. Both can
// happen in one look.
void cPellinAcqDriver::LookAtTrigger() {
    if (mSeen == eSeen::all) return;
    const tTrigStatus status = TrigDriver().ReadTrigStatus(false);
    if (status.IsTooEarly()) return;
    if (mSeen == eSeen::nothing) ++mTriggers.armed;
    mTriggers.triggered += status.triggered;
    mSeen = status.triggered ? eSeen::all : eSeen::ready;
}

tTriggerCounts cPellinAcqDriver::CountTriggers() {
    const std::scoped_lock hold(mCountLock);
    // The order of the tests matters: the request is used up only once the trigger waits, so an
    // early call leaves it standing. If another order is present by then, the request lapses
    // without a trigger.
    if (mForcedOrder != 0 && TrigDriver().ReadTrigStatus(false).waiting &&
        std::exchange(mForcedOrder, 0) == Orders().Present())
        TrigDriver().ForceTrigger();
    LookAtTrigger();
    return mTriggers;
}

void cPellinAcqDriver::ForceTrigger() {
    {
        // The lock must be released before CountTriggers, which takes the same mutex; it isn't
        // recursive.
        const std::scoped_lock hold(mCountLock);
        mForcedOrder = Orders().Present();
    }
    CountTriggers();
}

unsigned cPellinAcqDriver::NextTriggered() {
    const std::scoped_lock hold(mCountLock);
    // With 7 armings, this is 7 while the trigger is still to come, and 8 after it.
    return TrigDriver().ReadTrigStatus(false).armed ? mArmings.load() : mArmings + 1;
}

bool cPellinAcqDriver::BringsAwaitedRecord(bool alsoBetweenTriggers) {
    const std::scoped_lock hold(mCountLock);
    if (!mFirst || !Orders().IsAwaited(*mFirst)) return false;
    if (!TrigDriver().ReadTrigStatus(false).armed) return true;
    if (!alsoBetweenTriggers) return false;
    // Here the trigger is still to come, so something must have been acquired for this record
    // before: by an earlier arming, or as a segment. The count is only peeked at, so its reader
    // can still take it.
    return mFirst != mArmings || (mIsSegmented && (mHasSegments || PeekTriggerCount(eAcqCounter::segments) > 0));
}

void cPellinAcqDriver::ServeOrder() {
    const std::scoped_lock hold(mCountLock);
    // Moved to the present order, or CountTriggers would discard it as an old one's.
    if (mForcedOrder != 0) mForcedOrder = Orders().Present();
    // Lets the waiting acquisition count as armed once more. One whose trigger is already counted
    // stays as it is.
    if (mSeen == eSeen::ready) mSeen = eSeen::nothing;
}

void cPellinAcqDriver::Arm(bool goesOn) {
    ClearMeasurementDone();
    hooks::beforeAcquisition();  // first: an automatic trigger that is still on would take the new acquisition, too
    {
        // Held from the last look at the old trigger until mSeen is reset, so nobody can count the
        // new acquisition's status as the old one's. LookAtTrigger must come before Rearm for the
        // same reason.
        const std::scoped_lock hold(mCountLock);
        LookAtTrigger();
        FrameMgr().Arm();
        TrigDriver().Rearm();
        FrameMgr().StartPlots();
        mSeen = eSeen::nothing;
        ++mArmings;
        // A record of many acquisitions keeps its first number: begun with 12, it still has 12
        // when 13 and 14 are armed. After a Drop there is none, so a new one begins even if goesOn
        // is set.
        if (!goesOn || !mFirst) mFirst = mArmings.load();
        mIsSegmented = AcqSetup().IsSegmented();
        mHasSegments = false;
    }
    hooks::tellTriggers(false);
}

// Who waits for a trigger doesn't hear of one whose record he can't have.
void cPellinAcqDriver::Drop() {
    const std::scoped_lock hold(mCountLock);
    if (!Orders().IsAwaited() || IsMeasurementDone(AcqFactors())) LookAtTrigger();
    // Keeps later looks from counting what was dropped, until Arm begins anew.
    mSeen = eSeen::all;
    mFirst.reset();
    FrameMgr().Stop();
}

// Its trigger's status is already the next one's.
void cPellinAcqDriver::NoteSegment() {
    const std::scoped_lock hold(mCountLock);
    const bool isAutomatic = Hoskar().ReadRef(masterAsic, reg::auto_trigger) != 0;
    // Adds only what LookAtTrigger hasn't counted yet: from ready, just the trigger; from all,
    // nothing. Automatic triggers count as armed but not as triggered.
    mTriggers.armed += mSeen == eSeen::nothing;
    mTriggers.triggered += mSeen != eSeen::all && !isAutomatic;
    mHasSegments = true;
    mSeen = eSeen::nothing;
}

void cPellinAcqDriver::Redraw() {
    PlotDriver().StopPlot();
    Drop();  // what was armed last may still wait for its trigger
    // After Drop, which still asks whether the measurement is done, and before StartPlot, so that
    // the completion the routine then polls for is this plot's.
    ClearMeasurementDone();
    PlotDriver().StartPlot();
}

}  // namespace orvista
