#pragma once

// The user's calibration, as the setting `userCal` starts it.

#include "runtime/hooks/messages.h"

namespace orvista {

// Why there can be none now, as far as that is known without the hardware, or none.
eMessage WhyNoUserCal();
// What the last one has told the user.
eMessage UserCalOutcome();

}  // namespace orvista
