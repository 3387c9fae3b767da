#pragma once

// What keys do, for the `press` of a binding.

#include "settings/ui/menu_ids.h"
#include "ui/input/key_bindings.h"

namespace orvista {

void showKeyMenu(const Binding& binding);       // value: the menu
void toggleCtrl(const Binding& binding);        // on and off; no menu
void pressCtrl(const Binding& binding);         // an action, or sets `control` to `value`
void pressShownCtrl(const Binding& binding);    // ... of an action that has a menu, and shows that
void toggleShownCtrl(const Binding& binding);   // shows the menu and switches on; once more, switches off
void handleCtrlKeyMsg(const Binding& binding);  // likewise, and the shared knobs work on it from now on
void selectMenuEntry(const Binding& binding);   // the entry knob turns entry `value` from now on
void returnToPreviousMenu(const Binding& binding);
void showNotice(const Binding& binding);  // message `value`
void keyNotUsed(const Binding& binding);

// Those that only navigate or inform: the setup stays as it was.
bool IsNavigation(tPressHandler handler);

// --- The menu that is shown

// Shows another one; false when it was shown already. One that a softkey opens returns to the menu before, one that a
// hard key opens returns to none.
bool selectMenu(eMenuId menu, eToken key = TOK_INVALID);
void returnToPreviousMenu();
eMenuId getMenuReturnId(eMenuId menu);
void setMenuReturnId(eMenuId menu, eMenuId returnTo);
void resetMenuStates();

}  // namespace orvista
