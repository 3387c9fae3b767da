#pragma once

#include "ui/input/front_panel_message.h"

namespace orvista {

// Acts on a message, settles what it changed and has the views redrawn. On tLocal alone, with the action lock.
// True when the user changed the setup.
bool dispatchFpMsg(const FpInputMsg& message);

}  // namespace orvista
