#pragma once

#include "controls/engine.h"
#include "runtime/hooks/happenings.h"

namespace orvista {

// What became of a setup that a command saved or recalled.
Happening HappeningOf(ctrl::eSetupResult result);

}  // namespace orvista
