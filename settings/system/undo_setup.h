// The setup before the last action that replaced it: a default setup, autoscale. There is one for all of them, so only
// the last action can be undone.
#pragma once

namespace orvista::ctrl {

class cMntCtrl;

// Before such an action. Nothing can be undone until it has offered its undo.
void SaveUndoSetup();
// With `exeSame` also where the setting didn't change: the hardware may have.
void RecallUndoSetup(bool exeSame = false);
// The control that takes the action back from now on.
void OfferUndo(cMntCtrl& undo);
void ClearUndoAvailable();
bool IsUndoAvailable(const cMntCtrl& undo);

}  // namespace orvista::ctrl
