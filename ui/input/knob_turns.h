#pragma once

// How far a knob was turned. Turns that pile up behind the message that is being handled are taken at once, so a value
// follows the hand however long each change takes.

#include "ui/input/key_bindings.h"

namespace orvista {

bool IsRaised(const Binding& binding);  // by the turn that is being handled
int getTokenCount();                    // turns of this knob in this direction that wait one after the other, with this
int getAccelCount(int fastest);         // likewise, where fast turns count up to so many steps
int getKnobSteps(const Binding& binding);  // with the sign of the change

// For the dispatcher.
void BeginMessage(const FpInputMsg& message);
void resetKnobTurns();

}  // namespace orvista
