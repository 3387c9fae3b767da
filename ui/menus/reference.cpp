// The four waveform memories. The menu works on the one that is selected.

#include "settings/wfmmem/wfmmem_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using enum eSoftkey;

// Counts from 0. Both menus use it as their unit, so their softkeys for per-memory settings reach
// the selected memory.
int ShownMemory() {
    return static_cast<int>(wfmMemSel.Get());
}

// The memory that a softkey works on: "Save to" / "R1", "Scale(R1)".
std::string NameOfMemory(const cCtrl&) {
    // The control passed in isn't used, as the name depends on the selection alone. The parameter
    // is there so that the function can serve as the valueText of a softkey.
    return "R" + std::to_string(ShownMemory() + 1);
}
std::string WithMemory(const tMenuText& text) {
    return MenuText(text) + "(" + NameOfMemory(wfmMemSel) + ")";
}
// Asked about the memory given, not about the selected one, so the list can mark several memories
// as on.
std::optional<bool> IsMemoryOn(int memory) {
    return wfmMemState[memory] == eState::on;
}

// The name of the memory changes with the selection and not with the target, so wfmMemSel has to
// stand among the reads.
tSoftkey ActionOnMemory(int position, const tSoftkeyTarget& target, const tMenuText& label) {
    return {.position = position,
            .kind = action,
            .target = target,
            .label = label,
            .valueText = NameOfMemory,
            .reads = {&wfmMemSel}};
}

// The list of memories reads wfmMemState for every unit, since its marks concern each memory. The
// softkeys after it follow the unit of the menu: with R2 selected the unit is 1, and "Save to"
// carries the name "R2".
const cMenu reference(
    {.id = eMenuId::reference, .title = "Reference Waveform Menu", .unit = ShownMemory, .unitReads = {&wfmMemSel}},
    {{.position = 0,
      .kind = choice,
      .target = &wfmMemSel,
      .label = "Ref",
      .reads = {{&wfmMemState, everyUnit}},
      .isChecked = IsMemoryOn},
     {1, onOff, &wfmMemState, label::display},
     {2, choice, &wfmMemSrc, label::source},
     ActionOnMemory(3, &wfmMemLoadMem, "Save to"),
     ActionOnMemory(4, &wfmMemClear, "Clear"),
     {5, submenu, menus::referenceSettings, label::settings}});

// Three softkeys carry the memory in their label and therefore read the selection. Offset and skew
// are marked as zeroed, while scale has the vernier as a second control in that place. The last
// one has a plain label.
const cMenu settings({.id = menus::referenceSettings,
                      .title = "Reference Settings Menu",
                      .unit = ShownMemory,
                      .unitReads = {&wfmMemSel}},
                     {{.position = 0,
                       .kind = number,
                       .target = &wfmMemYScale,
                       .label = label::scale,
                       .again = &wfmMemYVernier,
                       .labelText = WithMemory,
                       .reads = {&wfmMemSel}},
                      {.position = 1,
                       .kind = number,
                       .target = &wfmMemYOffset,
                       .label = label::offset,
                       .isZeroed = true,
                       .labelText = WithMemory,
                       .reads = {&wfmMemSel}},
                      {.position = 2,
                       .kind = number,
                       .target = &wfmMemXSkew,
                       .label = "Skew",
                       .isZeroed = true,
                       .labelText = WithMemory,
                       .reads = {&wfmMemSel}},
                      {3, onOff, &wfmMemInfoEnable, "Display Info"}});

}  // namespace
}  // namespace orvista
