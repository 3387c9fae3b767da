#pragma once

// What a knob or key has just changed, for a moment beside the traces: for settings that no softkey and no line shows.

#include "ui/input/key_bindings.h"

namespace orvista {

// For a binding's `tell`.
void ShowTurnedValue(const Binding& binding);
void ShowTurnedMarkers(const Binding& binding);

}  // namespace orvista
