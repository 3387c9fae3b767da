#pragma once

#include <string>

#include "controls/control.h"

namespace orvista {

// For programs whose value was refused: "Labels can only be OFF". Nothing for texts.
std::string PossibleValues(const ctrl::cCtrl& setting);

}  // namespace orvista
