#pragma once

// What the menus of channels and probes tell and do beside their settings.

#include <string>

#include "ui/input/key_bindings.h"

namespace orvista {

// Of the channel whose menu is shown: "10.0:1", of a current probe "100mV/A (10.0:1)".
std::string ProbeSummary();

// Softkeys; the binding's unit is the channel.
void pressProbeCalibrate(const Binding& binding);
void pressProbeCheck(const Binding& binding);

}  // namespace orvista
