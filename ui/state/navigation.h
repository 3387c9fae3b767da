#pragma once

#include "ui/input/key_bindings.h"

namespace orvista {

// The three keys that travel through time, found events or segments, as the navigate menu says.
void pressNavigateBack(const Binding&);
void pressNavigatePlay(const Binding&);  // stops
void onNavigatePush(const Binding&);     // forward

}  // namespace orvista
