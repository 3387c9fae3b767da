#pragma once

// The user's calibration, which the setting `userCal` starts.

#include <memory>

#include "runtime/hooks/hooks.h"

namespace orvista {

// Why there can be none now, as far as that is known without the hardware, or none.
eMessage WhyNoUserCal();
// All of it. On the panel's thread: only there somebody can cancel it by its keys. Not in the middle of a change of
// settings, which has an end to how often one thing may follow from another. `whoWaits` is let go when it has ended and
// its report is written.
void RunUserCal(const std::shared_ptr<void>& whoWaits = nullptr);
// What the last one has told the user.
tMessage UserCalOutcome();

}  // namespace orvista
