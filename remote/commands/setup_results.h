#pragma once

#include "controls/engine.h"
#include "runtime/hooks/happenings.h"

namespace orvista {

// What became of a setup that a command saved or recalled.
Happening HappeningOf(ctrl::eSetupResult result);

// All settings, in one line: programs that read an answer up to its newline get all of it. Nothing when they can't be
// told now.
std::string SetupInOneLine();

}  // namespace orvista
