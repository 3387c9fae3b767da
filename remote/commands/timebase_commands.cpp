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
    ResolveCtrlSys();
    if (!timeMode.Allows(mode)) listerDisplay.Set(list);
}

// A list takes the main window's place. Until it goes, both windows are the same one, and the zoom is only asked for.
Happening setMode(RemoteCall& call) {
    const int mode = call.value(0);
    const eTimeMode wanted = mode == xyMode ? eTimeMode::xy : mode == rollMode ? eTimeMode::roll : eTimeMode::normal;
    CloseListFor(wanted);
    timeMode.Set(wanted);
    if (mode == mainMode || mode == windowMode)
        zoomMode.Set(mode == windowMode ? eState::on : eState::off, isTableShown() ? quiet : eSetFlag{});
    return Happening::success;
}

Happening mode(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(IsZoomAsked()                 ? windowMode
                : timeMode == eTimeMode::xy   ? xyMode
                : timeMode == eTimeMode::roll ? rollMode
                                              : mainMode);
    return Happening::success;
}

Happening useReference(RemoteCall& call) {
    acqRefSignalMode.Set(call.value(0) ? eAcqRefSignalMode::input : eAcqRefSignalMode::off);
    return Happening::success;
}

Happening isReferenceUsed(RemoteCall& call) {
    ResolveCtrlSys();
    call.answer(acqRefSignalMode == eAcqRefSignalMode::input);
    return Happening::success;
}

constexpr CommandRow timebaseRows[] = {
    {":TIMebase", get(timebaseSetup)},
    {":TIMebase[:MAIN]:DELay|POSition", control(mainDelay),
     "How long after the trigger the screen's reference point is."},
    {":TIMebase[:MAIN]:RANGe", control(mainScale).spreadOver(10), control(mainRange),
     "The time from the screen's left edge to its right one: 10 times `SCALe`."},
    {":TIMebase[:MAIN]:SCALe", control(mainScale), "The time of a division, up to 50 s."},
    {":TIMebase:MODE", set(setMode, words(timeModeWords)).sets(timeMode), get(mode, words(timeModeWords)),
     "WINDow: the zoom. XY and ROLL close a list."},
    {":TIMebase:REFerence", control(timeRef),
     "Where on the screen the reference point lies: a division from its left or right edge, or in the middle."},
    {":TIMebase:REFClock", set(useReference, Boolean), get(isReferenceUsed),
     "Whether an external 10 MHz clock is used."},
    {":TIMebase:SETup", get(timebaseSetup)},
    {":TIMebase:VERNier", control(timeVernier)},
    {":TIMebase:WINDow:DELay|POSition", control(dlydDelay), "Where the zoomed part lies, from the trigger on."},
    {":TIMebase:WINDow:RANGe", control(dlydScale).spreadOver(10), control(dlydRange),
     "How long the zoomed part is: 10 times `SCALe`."},
    {":TIMebase:WINDow:SCALe", control(dlydScale), "The time of a division in the zoomed part."},
};

}  // namespace

constinit const cCommandTree::Table timebaseCommands = timebaseRows;

}  // namespace orvista
