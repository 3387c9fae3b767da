#pragma once

// What keys do, for the `press` of a binding.

#include "settings/ui/menu_ids.h"
#include "ui/input/key_bindings.h"

namespace orvista {

void ShowKeyMenu(const Binding& binding);       // value: the menu
void ToggleCtrl(const Binding& binding);        // on and off; no menu
void PressCtrl(const Binding& binding);         // an action, or sets `control` to `value`
void PressShownCtrl(const Binding& binding);    // ... of an action that has a menu, and shows that
void ToggleShownCtrl(const Binding& binding);   // shows the menu and switches on; once more, switches off
void HandleCtrlKeyMsg(const Binding& binding);  // likewise, and the shared knobs work on it from now on
void SelectMenuEntry(const Binding& binding);   // the entry knob turns entry `value` from now on
void ReturnToPreviousMenu(const Binding& binding);
void ShowNotice(const Binding& binding);  // message `value`
void KeyNotUsed(const Binding& binding);

// Those that only navigate or inform: the setup stays as it was.
bool IsNavigation(tPressHandler handler);

// --- The menu that is shown

// Shows another one; false when it was shown already. One that a softkey opens returns to the menu before, one that a
// hard key opens returns to none.
bool SelectMenu(eMenuId menu, eToken key = TOK_INVALID);
void ReturnToPreviousMenu();
eMenuId GetMenuReturnId(eMenuId menu);
void SetMenuReturnId(eMenuId menu, eMenuId returnTo);
void ResetMenuStates();

}  // namespace orvista
