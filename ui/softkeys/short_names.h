#pragma once

#include <string>

#include "controls/enumerated_control.h"

namespace orvista {

// What a softkey calls a choice whose own name is too long for it; empty for all others.
std::string ShortNameOf(const ctrl::cCtrl& setting);

}  // namespace orvista
