#pragma once

#include <functional>

#include "ui/input/key_bindings.h"

namespace orvista {

// Acts on a message, settles what it changed and has the views redrawn. On tLocal alone, with the action lock.
// True when the user changed the setup.
bool DispatchFpMsg(const FpInputMsg& message);

// Whether the Run/Stop key that is handled has ended a long operation already, when it went down.
bool HasEndedOperation();

// What is pressed now was meant for what stood there before: its release does nothing.
void IgnoreKeyThatIsDown();

// From now on keys, knobs and characters only reach this one; an empty one ends that. On tLocal alone.
using tInputTaker = std::function<void(const FpInputMsg&)>;
void TakeAllInput(tInputTaker taker);

void ResetFpInput();

}  // namespace orvista
