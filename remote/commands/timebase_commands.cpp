/*
 * Ties the time base headers to settings and translates between the remote modes and the
 * instrument's own. Inside, the zoom is a setting apart from the time mode, so WINDow is the
 * normal mode with the zoom on. SetMode splits a word into the two settings, and Mode puts them
 * together again. A list on the screen can stand in the way of X-Y and roll, so it is dealt with
 * before the mode is set.
 */
#include "controls/engine.h"
#include "remote/commands/command_tables.h"
#include "remote/commands/keyword_tables.h"
#include "remote/commands/setup_query_lists.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/display/display_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rows;

enum eMode { mainMode, windowMode, xyMode, rollMode };  // as timeModeWords has them

// X-Y and roll mode have no room for a list: it goes, unless something else keeps them away.
void CloseListFor(eTimeMode mode) {
    const eListerDisp list = listerDisplay;
    if (mode == eTimeMode::normal || list == eListerDisp::off) return;
    listerDisplay.Set(eListerDisp::off);
    // Without this, Allows would still judge by the list that has just been closed. If the mode
    // isn't allowed all the same, the list comes back, since closing it gained nothing.
    ResolveCtrlSys();
    if (!timeMode.Allows(mode)) listerDisplay.Set(list);
}

// A list takes the main window's place. Until it goes, both windows are the same one, and the zoom is only asked for.
Happening SetMode(RemoteCall& call) {
    const int mode = call.Value(0);
    const eTimeMode wanted = mode == xyMode ? eTimeMode::xy : mode == rollMode ? eTimeMode::roll : eTimeMode::normal;
    CloseListFor(wanted);
    timeMode.Set(wanted);
    // MAIN and WINDow both set the normal mode and differ in the zoom; XY and ROLL leave the
    // zoom's setting as it is.
    if (mode == mainMode || mode == windowMode)
        zoomMode.Set(mode == windowMode ? eState::on : eState::off, IsTableShown() ? quiet : eSetFlag{});
    return Happening::success;
}

Happening Mode(RemoteCall& call) {
    // The zoom is asked first, because its time mode is normal and would otherwise be answered as
    // MAIN.
    call.Answer(IsZoomAsked()                 ? windowMode
                : timeMode == eTimeMode::xy   ? xyMode
                : timeMode == eTimeMode::roll ? rollMode
                                              : mainMode);
    return Happening::success;
}

Happening UseReference(RemoteCall& call) {
    acqRefSignalMode.Set(call.Value(0) ? eAcqRefSignalMode::input : eAcqRefSignalMode::off);
    return Happening::success;
}

Happening IsReferenceUsed(RemoteCall& call) {
    call.Answer(acqRefSignalMode == eAcqRefSignalMode::input);
    return Happening::success;
}

// SpreadOver(10) turns a given range into a scale: a range of 0.01 s sets 0.001 s per division,
// while the query reads the range's own setting.
constexpr CommandRow timebaseRows[] = {
    {":TIMebase", Get(TimebaseSetup)},
    {":TIMebase[:MAIN]:DELay|POSition", Control(mainDelay),
     "How long after the trigger the screen's reference point is."},
    {":TIMebase[:MAIN]:RANGe", Control(mainScale).SpreadOver(10), Control(mainRange),
     "The time from the screen's left edge to its right one: 10 times `SCALe`."},
    {":TIMebase[:MAIN]:SCALe", Control(mainScale), "The time of a division, up to 50 s."},
    {":TIMebase:MODE", Set(SetMode, OneOf(timeModeWords)).Sets(timeMode), Get(Mode, OneOf(timeModeWords)),
     "WINDow: the zoom. XY and ROLL close a list."},
    {":TIMebase:REFerence", Control(timeRef),
     "Where on the screen the reference point lies: a division from its left or right edge, or in the middle."},
    {":TIMebase:REFClock", Set(UseReference, Boolean), Get(IsReferenceUsed),
     "Whether an external 10 MHz clock is used."},
    {":TIMebase:SETup", Get(TimebaseSetup)},
    {":TIMebase:VERNier", Control(timeVernier)},
    {":TIMebase:WINDow:DELay|POSition", Control(dlydDelay), "Where the zoomed part lies, from the trigger on."},
    {":TIMebase:WINDow:RANGe", Control(dlydScale).SpreadOver(10), Control(dlydRange),
     "How long the zoomed part is: 10 times `SCALe`."},
    {":TIMebase:WINDow:SCALe", Control(dlydScale), "The time of a division in the zoomed part."},
};

}  // namespace

constinit const cCommandTree::Table timebaseCommands = timebaseRows;

}  // namespace orvista
