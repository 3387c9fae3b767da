#pragma once

#include "ui/input/key_bindings.h"

namespace orvista {

// The three keys that travel through time, found events or segments, as the navigate menu says.
void PressNavigateBack(const Binding&);
void PressNavigatePlay(const Binding&);  // stops
void OnNavigatePush(const Binding&);     // forward

}  // namespace orvista
