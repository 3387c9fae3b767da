// While a file is saved or a print runs, the only softkey is the one that cancels it.

#include <utility>

#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "runtime/services.h"
#include "settings/system/system_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/input_locks.h"
#include "ui/menus/menu_table.h"
#include "ui/state/menu_state.h"

namespace orvista {
namespace {

using namespace ctrl;

const cMenu cancelMenu({.id = eMenuId::cancel, .title = ""},
                       {{0, eSoftkey::action, &printCancel, {"Cancel", "Action"}, nullptr, {"Action", "Cancel"}}});

eMenuId menuBefore = eMenuId::none;  // with the action lock

void Begin() {
    if (menuBefore != eMenuId::none) return;
    menuBefore = menu;
    SetFpInDeviceLock(eLockAction::swallow, eLockScope::panelWithoutSoftkey1);
    ShowMenu(eMenuId::cancel);
}

// Who has left for another menu meanwhile, stays there.
void End() {
    const eMenuId before = std::exchange(menuBefore, eMenuId::none);
    if (before == eMenuId::none) return;
    PopFpInDeviceLock();
    if (menu == eMenuId::cancel) ShowMenu(before);
}

const cServiceEntry service({.place = eService::panel, .name = "cancel menu", .start = [](std::string&) {
                                 menuBefore = eMenuId::none;
                                 hooks::showCancelMenu = [](bool on) { on ? Begin() : End(); };
                                 return true;
                             }});

}  // namespace
}  // namespace orvista
