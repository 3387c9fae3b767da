#pragma once

// How far a knob was turned. Turns that pile up behind the message that is being handled are taken at once, so a value
// follows the hand however long each change takes.

#include "ui/input/key_bindings.h"

namespace orvista {

bool IsRaised(const Binding& binding);  // by the turn that is being handled
int GetTokenCount();                    // turns of this knob in this direction that wait one after the other, with this
int GetAccelCount(int fastest);         // likewise, where fast turns count up to so many steps
int GetKnobSteps(const Binding& binding);  // with the sign of the change

// For the dispatcher.
void BeginMessage(const FpInputMsg& message);
// A hand that turns fast overshoots. When the value stands at its limit, the turns that still wait are dropped, and for
// a moment the knob rests: what is turned then isn't posted.
void EndTurnAtLimit(const Binding& binding);
bool IsKnobResting(eToken token);  // from any thread
void ResetKnobTurns();

}  // namespace orvista
