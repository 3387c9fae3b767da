#pragma once

#include "ui/input/key_bindings.h"

namespace orvista {

// The brightness of the traces as a dial over the grid. On panels without a knob for it, its key gives it the entry
// knob until another key is pressed.
void PressIntensity(const Binding&);
void ShowIntensityDial();  // for a moment
void CloseIntensityDial();
bool HasIntensityKnob();  // the entry knob turns it now

}  // namespace orvista
