// The four waveform memories. The menu works on the one that is selected.

#include "settings/wfmmem/wfmmem_controls.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"

namespace orvista {
namespace {

using namespace ctrl;
using enum eSoftkey;

int ShownMemory() {
    return static_cast<int>(wfmMemSel.Get());
}

const cMenu reference({.id = eMenuId::reference,
                       .title = "Reference Waveform Menu",
                       .unit = ShownMemory,
                       .unitReads = {&wfmMemSel}},
                      {{0, choice, &wfmMemSel, "Ref"},
                       {1, onOff, &wfmMemState, label::display},
                       {2, choice, &wfmMemSrc, label::source},
                       {3, action, &wfmMemLoadMem, "Save to", nullptr, "Ref"},
                       {4, action, &wfmMemClear, "Clear", nullptr, "Ref"},
                       {5, submenu, menus::referenceSettings, label::settings}});

const cMenu settings(
    {.id = menus::referenceSettings,
     .title = "Reference Settings Menu",
     .unit = ShownMemory,
     .unitReads = {&wfmMemSel}},
    {{.position = 0, .kind = number, .target = &wfmMemYScale, .label = label::scale, .again = &wfmMemYVernier},
     {1, number, &wfmMemYOffset, label::offset},
     {2, number, &wfmMemXSkew, "Skew"},
     {3, onOff, &wfmMemInfoEnable, "Display Info"}});

}  // namespace
}  // namespace orvista
