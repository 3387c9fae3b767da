#pragma once

#include <string>

#include "controls/control.h"
#include "controls/enumerated_control.h"

namespace orvista {

// For programs whose value was refused: "Labels can only be OFF". Nothing for texts.
std::string PossibleValues(const ctrl::cCtrl& setting);

// ... and why, as far as the setting's row tells: "CHAN3 is already SPI MISO Source", "CHAN4 is off", "Save Invert Grat
// can only be OFF with Save Format NONE".
std::string WhyRefused(const ctrl::cEnumBaseCtrl& setting, int value);
// The same of the value that was requested last.
std::string WhyRefused(const ctrl::cCtrl& setting);

}  // namespace orvista
