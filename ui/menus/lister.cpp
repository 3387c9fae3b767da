// The list of decoded packets: which one, the way through it, and to the packet on the screen.

#include "settings/display/lister.h"
#include "analysis/decode/lister_store.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/display/display_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/input/knob_turns.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/readouts/readout_drawing.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// Clockwise goes down the list.
void TurnToRow(const Binding& binding) {
    cListerResults& lister = ListerResults();
    // The sum may lie outside the list; the next line brings it back. With 40 rows, row 39 and
    // three steps give 42, which becomes 40.
    const int row = lister.GetSelectedRow() + GetKnobSteps(binding);
    // Rows count from 1. The test for an empty list has to come first, as std::clamp is undefined
    // when its upper bound, here 0, is below the lower one.
    if (lister.GetNumRows() > 0) GotoListerRow(std::clamp(row, 1, lister.GetNumRows()));
}

std::string RowText(const cCtrl&) {
    const int count = ListerResults().GetNumRows();
    return count == 0 ? "-" : OutOf(std::to_string(ListerResults().GetSelectedRow()), count);
}

const cRule isShown = IsNot(listerDisplay, eListerDisp::off);
// The number of rows is no setting, so listerUpdate is named as the one that goes with it.
// Scrolling and zooming also need a stopped acquisition.
const cRule hasPackets = All(&isShown, Is(runMode, eRunMode::stopped),
                             When([] { return ListerResults().GetNumRows() > 0; }, {&listerUpdate}));
const cRule isZoomed = When(HasSavedListerView, {&listerIndexZoom, &listerIndexUndoZoom, &listerDisplay, &mainScale});

// A number without a control isn't shown, so the scroll row borrows listerDisplay as its target.
// TurnToRow and RowText replace what the knob and the value text would otherwise do with that
// setting; without them the knob would turn the display choice itself. The position isn't a
// setting of the row, hence the further ones in reads.
const cMenu lister({.id = menus::listerSettings, .title = "Lister Menu"},
                   {{0, choice, &listerDisplay, "Display"},
                    {.position = 1,
                     .kind = number,
                     .target = &listerDisplay,
                     .label = "Scroll Lister",
                     .rule = &isShown,
                     .usable = &hasPackets,
                     .turn = TurnToRow,
                     .isLine = true,
                     .valueText = RowText,
                     .reads = {&mainDelay, &runMode, &indexSegment, &listerUpdate}},
                    {2, action, &listerIndexZoom, "Zoom to", &isShown, "Packet", &hasPackets},
                    {3, action, &listerIndexUndoZoom, "Undo", &isShown, "Zoom", &isZoomed},
                    {4, choice, &listerTimeFormat, "Time Ref", &isShown},
                    {5, onOff, &listerLockToTime, "Track Time", &isShown}});

}  // namespace
}  // namespace orvista
