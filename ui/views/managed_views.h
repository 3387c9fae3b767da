#pragma once

// Views that time changes: pop-ups that close, signs that blink, readouts that are drawn anew. The thread tScreen looks
// after them five times a second.

#include <chrono>
#include <functional>

#include "ui/views/view.h"

namespace orvista {

// As its `manage` says. A view that is managed already starts its period anew.
void AddManagedView(View& view);
void AddManagedView(View& view, std::chrono::milliseconds period);  // another one than its own
bool ResetManagedView(View& view);                                  // starts its period anew; false: it isn't managed
bool IsViewManaged(const View& view);
bool RemoveManagedView(View& view);  // a pop-up or timed readout disappears; false: it wasn't managed

// The pop-up that is open, or the view that is highlighted; one at a time.
View* GetFocusView();
bool EraseFocusView();
// Draws it highlighted for a while: its key was pressed, its knob turned.
void HighlightView(View& view);
// Likewise while its softkey is down, and beside a list that is open. Only for a while: the release may get lost.
void PressView(View& view, bool isDown);

void InitManagedViews();

// Pop-ups stay as long as it says that the panel is locked: nobody can answer them. Filled by the status area.
extern std::function<bool()> isFpLockShown;

}  // namespace orvista
