#pragma once

#include "ui/input/key_bindings.h"

namespace orvista {

// Acts on a message, settles what it changed and has the views redrawn. On tLocal alone, with the action lock.
// True when the user changed the setup.
bool dispatchFpMsg(const FpInputMsg& message);

// What is pressed now was meant for what stood there before: its release does nothing.
void ignoreKeyThatIsDown();

void resetFpInput();

}  // namespace orvista
