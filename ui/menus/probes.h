#pragma once

// What the menus of channels and probes tell and do beside their settings.

#include <string>

#include "ui/input/key_bindings.h"

namespace orvista {

// The channel whose probe a menu is about; -1: none.
int ProbeMenuUnit();

// Of the channel whose menu is shown: "ACTIVE-10, 10.0:1 (Probe calibrated)", of a current probe "100mV/A (10.0:1)".
std::string ProbeSummary();
// Only a passive probe can be checked, at the input that it is made for.
bool IsProbeCheckOffered(int channel);
// "Primary Ch1  --  Secondary Ch2": who shares the current-probe module with this channel.
std::string ProbePair();

// The entry knob on a factor: along those that the probe can have.
void StepChanScaleKnob(const Binding& binding);

// Softkeys; the binding's unit is the channel.
void PressProbeCalibrate(const Binding& binding);
void PressProbeCheck(const Binding& binding);

}  // namespace orvista
