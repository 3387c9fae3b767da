#pragma once

// The status page "Hoskar Trigger": what the trigger registers hold, in words.

#include <string>

namespace orvista {

std::string TriggerStatusPage();

}  // namespace orvista
