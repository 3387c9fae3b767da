#pragma once

#include <functional>

#include "ui/input/key_bindings.h"

namespace orvista {

// Acts on a message, settles what it changed and has the views redrawn. On tLocal alone, with the action lock.
// True when the user changed the setup.
bool dispatchFpMsg(const FpInputMsg& message);

// Sees all input of keys, knobs and the keyboard first, as a game or a test screen wants it; true: it has taken it.
void setFpInputHook(std::function<bool(const FpInputMsg&, const Binding&)> hook);
void clearFpInputHook();

// What is pressed now was meant for what stood there before: its release does nothing.
void ignoreKeyThatIsDown();

void resetFpInput();

}  // namespace orvista
