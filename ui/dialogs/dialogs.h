#pragma once

// Dialogs: a text over the grid and softkeys of their own. While one is open it has the panel for itself. Other folders
// open them by the functions of runtime/hooks/hooks.h. All of this needs the action lock.
//
// A notice stays until somebody acknowledges it or its owner closes it. Another one may cover it meanwhile, but its
// keys never count for it. A question ends as declined when a dialog covers it, or when it can't be shown now.

#include "runtime/hooks/hooks.h"

namespace orvista {

eDialog GetActiveDialog();

void OpenDialog(eDialog dialog);
void CloseDialog(eDialog dialog);  // nothing for one that isn't open

// Waits for the answer: 0 declined, else the number of the choice, 1 for OK. On the user-interface thread alone, which
// serves the panel meanwhile; elsewhere nobody could answer, and it is declined at once.
int RunModalDialog(eDialog dialog, const tMessage& message);

// Asks for the probe to be connected; OK starts its calibration by that setting.
void RequestProbeCalDialog(cCtrl& calibrate, eMessage question);

}  // namespace orvista
