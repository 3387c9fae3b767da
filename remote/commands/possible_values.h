#pragma once

#include <string>

#include "controls/control.h"
#include "controls/enumerated_control.h"

namespace orvista {

// For programs whose value was refused: ":ACQ:COUN can be 2 to 65536". A setting is called by its command, or else by
// its label. Nothing for texts.
std::string PossibleValues(const ctrl::cCtrl& setting, int mux = ctrl::currentMux);

// ... and why, as far as the setting's row tells: "CHAN3 is already :SBUS1:SPI:SOUR:MISO", "CHAN4 is off", ":TIM:REF
// can only be CENT with :TIM:MODE XY".
std::string WhyRefused(const ctrl::cEnumBaseCtrl& setting, int value);
// The same of the value that was requested last.
std::string WhyRefused(const ctrl::cCtrl& setting);

}  // namespace orvista
