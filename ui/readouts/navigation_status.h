#pragma once

#include <string>

namespace orvista {

// Which way the navigation goes, and where it is: "> Search event = 3 of 25".
std::string NavigationStatus();

// After one of its keys: tells it for a while, unless the navigation menu does already. The direction is that of the
// last step.
void ShowNavigationStatus(int direction);

}  // namespace orvista
