#include "settings/search/navigation.h"

#include <atomic>
#include <chrono>
#include <cmath>
#include <optional>

#include "analysis/decode/lister_store.h"
#include "analysis/search/packet_search.h"
#include "analysis/search/search_events.h"
#include "controls/engine.h"
#include "hardware/records/orders.h"
#include "hardware/records/signal_path.h"
#include "hardware/setup/acquisition_setup.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "runtime/services.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/display/display_controls.h"
#include "settings/display/lister.h"
#include "settings/power/power_controls.h"
#include "settings/search/search_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

using namespace std::chrono_literals;
using std::chrono::milliseconds;

std::optional<eNavigateMode> modeBefore;

void AdjNavigateMode(cCtrl&) {
    if (timeMode == eTimeMode::xy || pwrState) {
        navigateMode.AllowOnly({timeMode == eTimeMode::xy ? eNavigateMode::off : eNavigateMode::time});
        navigateMode.OfferAllowed();
        return;
    }
    navigateMode.AllowOnly({eNavigateMode::time, eNavigateMode::search, eNavigateMode::segments});
    navigateMode.OfferAllowed();
    if (!searchActive) navigateMode.Forbid(eNavigateMode::search);
    if (segmentedState == eSegmentedMode::off) navigateMode.Forbid(eNavigateMode::segments);
}

void EffNavigateMode(cCtrl&) {
    if (navigateMode != eNavigateMode::time) navigateTimeDir.Set(0);
    if (navigateMode != eNavigateMode::segments) navigateSegsDir.Set(0);
}

// --- Playing. A thread only ticks: the panel's thread makes the steps, and misses those that it has no time for.

class cPlayer {
public:
    cPlayer(const char* name, void (*step)()) : mThread(name), mStep(step) {}

    void Play(milliseconds period) {
        mPeriod = period;
        mWaits = false;
        if (!mThread.IsRunning()) mThread.Start([this] { Tick(); });
    }
    void Stop() { mThread.Stop(); }

private:
    void Tick() {
        do {
            if (mWaits.exchange(true)) continue;
            hooks::postCall(
                [this] {
                    mWaits = false;
                    mStep();
                    ResolveChanges(true);
                },
                {});
        } while (Os::Sleep(mPeriod.load()));
    }

    Os::cThread mThread;
    void (*const mStep)();
    std::atomic<milliseconds> mPeriod{100ms};
    std::atomic<bool> mWaits = false;
};

// A step waits for the record of the one before, however many acquisitions that needs, and for who takes it. While the
// next trigger is far off, the trace that is there will do.
bool IsStepShown() {
    if (!IsAcqRunning()) return true;
    if (Orders().IsRecordInUse()) return false;
    return Orders().IsRecordUpToDate() ? Orders().Record().isWhole : !HasTraceChanged();
}

// Of the record on the screen, in seconds from the trigger.
tAcqSetup::tRecord NavigableRecord() {
    const tAcqSetup& setup = LastAcqSetup();
    const tAcqSetup::tRecord& analog = setup.Record(eAcqKind::analog);
    return analog.startTime != analog.endTime ? analog : setup.Record(eAcqKind::digital);
}

// Divisions in each step, by speed.
void StepTime() {
    const int direction = navigateTimeDir;
    if (direction == 0 || !IsStepShown()) return;
    HaltSigPath();
    const bool zoomed = zoomMode && dlydDelay.GetLimits().min != dlydDelay.GetLimits().max;
    cF64Ctrl& position = zoomed ? dlydDelay : mainDelay;
    constexpr double divisions[] = {0.375, 1.5, 3};
    const int speed = std::abs(direction);
    double step = divisions[speed - 1] * (zoomed ? dlydScale : mainScale);
    // Through a narrow window the fastest way would take for ever.
    if (zoomed && speed == 3 && 2 * dlydScale < 0.1 * mainScale) step = 0.15 * mainScale;

    const tAcqSetup::tRecord record = NavigableRecord();
    const Limits& limits = position.GetLimits();
    const double first = std::max(record.startTime, limits.min), last = std::min(record.endTime, limits.max);
    const double next = position + std::copysign(step, direction);
    position.Set(next > last ? last : next < first ? first : next);
    if (next > last || next < first) navigateTimeDir.Set(0);
}

void StepSegment() {
    const int direction = navigateSegsDir;
    if (direction == 0) return;
    const int next = indexSegment + (direction > 0 ? 1 : -1);
    if (next < 1 || next > acqSegments)
        navigateSegsDir.Set(0);
    else
        indexSegment.Set(next);
}

cPlayer timePlayer("sNavigateTime", StepTime), segmentPlayer("sNavigateSegs", StepSegment);

void EffNavigateTimeDir(cCtrl&) {
    navigateTimeDir == 0 ? timePlayer.Stop() : timePlayer.Play(100ms);
}

void EffNavigateSegsDir(cCtrl&) {
    constexpr milliseconds periods[] = {200ms, 100ms, 50ms};
    const int direction = navigateSegsDir;
    direction == 0 ? segmentPlayer.Stop() : segmentPlayer.Play(periods[std::abs(direction) - 1]);
}

// A recalled setup has its own place in time.
void RclNavigateDir(cCtrl& direction) {
    direction.SetToDefault();
}

void EffNavigatePlayMode(cCtrl&) {
    if (navigatePlayMode == eNavigateSegsMode::manual) navigateSegsDir.Set(0);
}

// --- Found events

void AdjNavigateSearchWfmEvents(cCtrl&) {
    const int count = CountSearchEvents();
    navigateSearchWfmEvents.SetRange(std::min(count, 1), count);
}

bool SearchesPackets() {
    return searchMode >= eSearchMode::serial1;
}

// The list's marked rows are the events, in the same order.
void ShowPacket(int event) {
    const tListerListPtr list = ListerResults().List();
    int row = 1;
    while (list->Row(row) && list->MarkNumber(row) != event) ++row;
    if (!list->Row(row)) return;
    if (!navigateAutoZoom) return ShowListerRow(row);
    ListerResults().SetSelectedRow(row);
    listerIndexZoom.Set();
}

// From the chosen row on; at the last one it stays there.
void StepPacket(int direction) {
    const tListerListPtr list = ListerResults().List();
    const int chosen = ListerResults().GetSelectedRow();
    int row = chosen + direction;
    while (list->Row(row) && !list->Row(row)->isMarked) row += direction;
    if (!list->Row(row)) row = chosen;
    if (const int event = list->MarkNumber(row)) navigateSearchWfmEvents.Set(event, forced);
}

// Only an event that somebody chose moves the picture, not a list that got shorter.
void EffNavigateSearchWfmEvents(cCtrl&) {
    if (!navigateSearchWfmEvents.WasSet() || CtrlSys().recalling) return;
    const tSearchEvent event = GetSearchEvent(navigateSearchWfmEvents - 1);
    if (event.number < 0) return;
    if (SearchesPackets()) return ShowPacket(navigateSearchWfmEvents);
    mainDelay.Set(event.time, forced);
    if (zoomMode) dlydDelay.Set(event.time, forced);
}

void OnSearchEventsChanged() {
    navigateSearchWfmEvents.Mark();
    navigateSearchWfmEvents.GuiMark();  // events may lie elsewhere though there are as many
}

const cServiceEntry service({
    .place = eService::userInterface,
    .name = "navigation",
    .start = [](std::string&) { return searchEventsChanged = OnSearchEventsChanged, true; },
    .stop =
        [] {
            timePlayer.Stop();
            segmentPlayer.Stop();
        },
});

}  // namespace

void SyncNavigateMode(eNavigateMode mode, bool on) {
    if (on) {
        if (navigateMode != mode) modeBefore = navigateMode;
        navigateMode.Set(mode);
    } else if (modeBefore && navigateMode == mode && navigateMode.Allows(*modeBefore)) {
        navigateMode.Set(*modeBefore);
    }
}

void StepSearchEvent(int direction) {
    const auto result = SearchResult();
    if (result->events.empty()) return;
    if (SearchesPackets()) return StepPacket(direction);
    // The picture stands beside an event by what its position is rounded to.
    const cF64Ctrl& position = zoomMode ? dlydDelay : mainDelay;
    const tEventRange around = FindSearchEventWindow(result->events, position, position.GetLimits().resolution);
    navigateSearchWfmEvents.Set((direction > 0 ? around.last : around.first) + 1, forced);
}

void ToggleSearchEvent() {
    if (SearchesPackets() && !IsAcqRunning()) TogglePacketMark();
}

int ChosenSearchEvent() {
    return SearchesPackets() ? ListerResults().List()->MarkNumber(ListerResults().GetSelectedRow())
                             : navigateSearchWfmEvents.Get();
}

// clang-format off
cEnumCtrl<eNavigateMode> navigateMode({
    .group = Group::search, .index = 65, .name = "navigateMode", .label = "Navigate Mode",
    .initial = eNavigateMode::time,
    .dependsOn = {&searchActive, &segmentedState, &timeMode, &pwrState},
    .adjustLimits = AdjNavigateMode, .onChange = EffNavigateMode,
});
cI32Ctrl navigateTimeDir({
    .group = Group::search, .index = 66, .name = "navigateTimeDir", .label = "Navigate Time Dir",
    .limits = {-3, 3, 1}, .digits = 1, .attributes = notRecalled,
    .recall = RclNavigateDir, .onChange = EffNavigateTimeDir,
});
cEnumCtrl<eState> navigateAutoZoom({
    .group = Group::search, .index = 67, .name = "navigateAutoZoom", .label = "Navigate Auto Zoom",
    .initial = eState::on,
});
cEnumCtrl<eNavigateSegsMode> navigatePlayMode({
    .group = Group::search, .index = 68, .name = "navigatePlayMode", .label = "Navigate Play Mode",
    .initial = eNavigateSegsMode::manual,
    .onChange = EffNavigatePlayMode,
});
cI32Ctrl navigateSegsDir({
    .group = Group::search, .index = 69, .name = "navigateSegsDir", .label = "Navigate Seg Dir", .limits = {-3, 3, 1},
    .digits = 1, .attributes = notRecalled | noLimitMessage,
    .recall = RclNavigateDir, .onChange = EffNavigateSegsDir,
});
cI32Ctrl navigateSearchWfmEvents({
    .group = Group::search, .index = 70, .name = "navigateSearchWfmEvents", .label = "Navigate Wfm Events",
    .limits = {0, 999999, 1}, .digits = 6, .attributes = notRecalled,
    .dependsOn = {&searchConfig},
    .adjustLimits = AdjNavigateSearchWfmEvents, .onChange = EffNavigateSearchWfmEvents,
});
// clang-format on

}  // namespace orvista::ctrl
