/*
 * Sets up which bus's packets are listed and keeps the list and the trace in step. listerDisplay
 * passes its choice to the decode setup and the results; new rows arrive through
 * OnListerResultsChanged, which warns of a full or coarse list and selects the row near the trace.
 * ShowListerRow goes the other way and moves the trace to a row. Zooming keeps the view from
 * before in savedView until it is undone or the list is switched off.
 */
#include "settings/display/lister.h"

#include <cmath>
#include <optional>

#include "analysis/decode/lister_store.h"
#include "analysis/decode/packets.h"
#include "controls/engine.h"
#include "hardware/records/analyzer.h"
#include "hardware/records/signal_path.h"
#include "hardware/serial/decode_setup.h"
#include "runtime/hooks/hooks.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/display/display_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/power/power_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/horizontal_scale.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

// Goes with the segment and delay that MoveTo sets, so that their routines can tell a move by the
// list from one by the user.
constexpr eSetFlag byLister = quiet | byPartner;

struct tSavedView {
    double range, delay;
    int segment;
};
// Filled by the first zoom only, so that zooming from packet to packet still leads back to the
// view before them all.
std::optional<tSavedView> savedView;

// Bus 0 is serial1 and bus 2 is serial3. The bus must stay below 4, since 4 would give all.
constexpr eListerDisp ListOf(int bus) {
    return eListerDisp(int(eListerDisp::serial1) + bus);
}

// With a single bus, all would list the same as serial1, so it is offered from two buses on.
void IniListerDisplay(cCtrl&) {
    cSet<eListerDisp> lists{eListerDisp::off};
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus) lists.Add(ListOf(bus));
    if (PlatformProfile().serialBuses > 1) lists.Add(eListerDisp::all);
    listerDisplay.OfferOnly(lists);
}

// Allows off and the buses that are being decoded now, and all once there are two of them. Normal
// time mode without mask test or power analysis is needed, and decoding as a whole must be on.
void AdjListerDisplay(cCtrl&) {
    const bool hasRoom = timeMode == eTimeMode::normal && !maskTestState && !pwrState;
    const bool canShow = hasRoom && serialDecodeMasterState;
    int shown = 0;
    listerDisplay.AllowOnly({eListerDisp::off});
    for (int bus = 0; canShow && bus < PlatformProfile().serialBuses; ++bus) {
        if (serialDecodeState.Get(bus) != eState::on) continue;
        listerDisplay.Allow(ListOf(bus));
        ++shown;
    }
    if (shown > 1) listerDisplay.Allow(eListerDisp::all);
    // With decoding as a whole off, the loop didn't run and shown is 0, so the message about the
    // bus appears then too. In XY mode, for example, the general one does.
    listerDisplay.RefuseWith(hasRoom && shown == 0 ? eMessage::listNeedsBus : eMessage::notAvailable);
}

void EffListerDisplay(cCtrl&) {
    const bool isOn = listerDisplay != eListerDisp::off;
    // Halted first, so that the setup and the results don't change under a record that is being
    // worked on.
    HaltSigPath();
    DecodeSetup().SetListerOn(isOn);
    // serial1 gives 0, serial3 gives 2, and all gives 5 - 1 = 4, one past the last single bus.
    DecodeSetup().listerBus = isOn ? int(listerDisplay.Get()) - int(eListerDisp::serial1) : 0;
    ListerResults().ShowBus(DecodeSetup().listerBus);
    if (!isOn) {
        savedView.reset();
        return ListerResults().ClearResults();
    }
    FollowTraceInLister();
    // Only for a stopped record with segments, and not in the middle of a recall. The analysis is
    // posted and not run from within this routine.
    if (!CtrlSys().recalling && !IsAcqRunning() && acqSegments > 0) hooks::postControl(analyzeSegments, {});
}

// The record on the screen is listed anew. Of a segmented one, which keeps its list, so are the others when they are
// to be read in another way.
void EffListerUpdate(cCtrl&) {
    // Holds how the buses were read at the previous call. The first call initialises it and so
    // finds no difference. It is brought up to date before the early return, so calls with the
    // list off or the acquisition running count as well.
    static auto readBy = DecodeSetup().buses;
    const bool isOther = readBy != DecodeSetup().buses;
    readBy = DecodeSetup().buses;
    if (listerDisplay == eListerDisp::off || IsAcqRunning()) return;
    HaltSigPath();
    Analyzer().RequestAnalysis();
    if (isOther && acqSegments > 0 && !CtrlSys().recalling) analyzeSegments.Set();
}

void EffListerTimeFormat(cCtrl&) {
    DecodeSetup().listerTimeFormat = listerTimeFormat;
}

// Rows of a bus that is no longer decoded would otherwise stay; those of the decoded buses are
// kept.
void EffListerSetProtocol(cCtrl&) {
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus)
        if (serialDecodeState.Get(bus) != eState::on) ListerResults().ClearResults(bus);
}

int SegmentOnScreen() {
    return acqSegments > 0 ? indexSegment.Get() : 0;
}

// A segment of 0 stands for a record without segments and leaves indexSegment alone, as does the
// one already chosen.
void MoveTo(double delay, int segment) {
    if (segment > 0 && segment != indexSegment) indexSegment.Set(segment, byLister);
    mainDelay.Set(delay, byLister);
}

// The row belongs to the list, so the caller has to hold the list for as long as it uses the row.
// The result can be null.
const tListerRow* SelectedRow(const tListerList& list) {
    return list.Row(ListerResults().GetSelectedRow());
}

// The packet fills nine tenths of the screen, whatever its reference point.
void EffListerIndexZoom(cCtrl&) {
    const tListerListPtr list = ListerResults().List();
    const tListerRow* row = SelectedRow(*list);
    if (!row) return;
    if (!savedView) savedView = {mainRange, mainDelay, indexSegment};
    const double width = std::abs(row->end - row->start);
    // The part of the packet that lies before the reference point. A packet of 90 us gets a range
    // of 100 us with 5 us free on each side. A left reference, 10 us into the screen, is then 5 us
    // into the packet, 1/18 of it; a right one, at 90 us, is 85 us into it, 17/18.
    const double part = timeRef == eTimeRef::left ? 1.0 / 18 : timeRef == eTimeRef::right ? 17.0 / 18 : 0.5;
    // A packet without width would ask for a range of 0, so the trace only moves to it.
    if (width > 0) SetMainRange(width / 0.9);
    MoveTo(row->start + width * part, row->segment);
}

// Forgets the view after going back, so a second undo does nothing until the next zoom.
void EffListerIndexUndoZoom(cCtrl&) {
    if (!savedView) return;
    SetMainRange(savedView->range);
    MoveTo(savedView->delay, savedView->segment);
    savedView.reset();
}

// On the panel's thread, after the signal path has brought new rows.
void OnListerResultsChanged() {
    if (listerDisplay == eListerDisp::off || IsAcqRunning()) return;
    listerUpdate.GuiMark();  // for those who show how long the list is
    // The mark above is wanted even without new rows; the messages and the new selection are not.
    if (!ListerResults().TakeNew()) return;
    const tListerListPtr list = ListerResults().List();
    // Above 0 when the list ran out of room, and then also the number in the message. A full list
    // takes precedence: coarse alone gives listerCoarse, both together listerFullAndCoarse.
    const bool isFull = list->fullFrom > 0;
    if (isFull || list->isCoarse) {
        const eMessage full = list->isCoarse      ? eMessage::listerFullAndCoarse
                              : list->Count() > 0 ? eMessage::listerFullFromRow
                                                  : eMessage::listerFull;
        hooks::showMessage({.id = isFull ? full : eMessage::listerCoarse,
                            .type = MessageType::line,
                            .texts = {std::to_string(list->fullFrom)}});
    }
    FollowTraceInLister();
}

// The comma operator lets the start routine install the handler and then return true.
const cServiceEntry service({
    .place = eService::userInterface,
    .name = "lister",
    .start = [](std::string&) { return listerResultsChanged = OnListerResultsChanged, true; },
});

}  // namespace

// The selection comes first, since SelectedRow reads it back. A number without a row finds null,
// and the trace stays.
void ShowListerRow(int row) {
    ListerResults().SetSelectedRow(row);
    const tListerListPtr list = ListerResults().List();
    if (const tListerRow* chosen = SelectedRow(*list)) MoveTo(chosen->start, chosen->segment);
}

void GotoListerRow(int row) {
    listerLockToTime ? ShowListerRow(row) : ListerResults().SetSelectedRow(row);
}

// Checks by itself whether the list is on, locked and at rest, so callers can call it after any
// move of the trace.
void FollowTraceInLister() {
    if (IsAcqRunning() || !listerLockToTime || listerDisplay == eListerDisp::off) return;
    ListerResults().SelectRowNearTime(mainDelay, SegmentOnScreen());
}

bool AwaitList(eNextRecord wanted) {
    // Not used by name, but it has to live through the wait and the hold below; it ends with the
    // function.
    const cAllSegments segments;
    AwaitSegmentAnalysis();
    return HoldPresentRecord(wanted);
}

// Rows of one bus are enough for false, even if another listed bus has no words. For an empty list
// showing all, a single bus that isn't in the record gives true.
bool IsListedBusMissing() {
    if (ListerResults().List()->Count() > 0) return false;
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus) {
        const bool isListed = listerDisplay == eListerDisp::all || listerDisplay == ListOf(bus);
        if (isListed && !GetDecodedBus(bus)->isInRecord) return true;
    }
    return false;
}

bool HasSavedListerView() {
    return savedView.has_value();
}

// clang-format off
cEnumCtrl<eListerDisp> listerDisplay({
    .group = Group::disp, .index = 20, .name = "listerDisplay", .label = "Lister Display",
    .dependsOn = {&timeMode, &maskTestState, &serialDecodeMasterState, &serialDecodeState, &pwrState},
    .initialise = IniListerDisplay, .adjustLimits = AdjListerDisplay, .onChange = EffListerDisplay,
});
// Depends on runMode because EffListerUpdate does nothing during a run: the stop then lists the
// record that remains.
cMntCtrl listerUpdate({
    .group = Group::disp, .index = 21, .name = "listerUpdate", .label = "Update Lister",
    .dependsOn = {&listerDisplay, &runMode, &serialConfig},
    .onChange = EffListerUpdate,
});
cMntCtrl listerSetProtocol({
    .group = Group::disp, .index = 22, .name = "listerSetProtocol", .label = "Lister Set Protocol",
    .dependsOn = {&listerDisplay, &serialDecodeState, &serialDecodeMode, &linStandard},
    .onChange = EffListerSetProtocol,
});
cMntCtrl listerIndexZoom({
    .group = Group::disp, .index = 23, .name = "listerIndexZoom", .label = "Lister Zoom",
    .onChange = EffListerIndexZoom,
});
cMntCtrl listerIndexUndoZoom({
    .group = Group::disp, .index = 24, .name = "listerIndexUndoZoom", .label = "Lister Undo Zoom",
    .onChange = EffListerIndexUndoZoom,
});
// Governs both directions: whether GotoListerRow moves the trace, and whether the selection
// follows it. ShowListerRow moves the trace regardless.
cEnumCtrl<eState> listerLockToTime({
    .group = Group::disp, .index = 25, .name = "listerLockToTime", .label = "Lister Lock To Time",
    .initial = eState::on,
});
cEnumCtrl<eListerTimeFormat> listerTimeFormat({
    .group = Group::disp, .index = 26, .name = "listerTimeFormat", .label = "lister Time Format",
    .onChange = EffListerTimeFormat,
});
// clang-format on

}  // namespace orvista::ctrl
