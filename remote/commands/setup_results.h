#pragma once

#include "remote/engine/happenings.h"
#include "settings/engine.h"

namespace orvista {

// What became of a setup that a command saved or recalled.
Happening HappeningOf(ctrl::eSetupResult result);

}  // namespace orvista
