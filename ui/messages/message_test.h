#pragma once

// Tests the texts of the chosen language, for who translates or changes them.

#include <string>

#include "settings/system/languages.h"

namespace orvista {

// What is wrong with the catalogue; empty: nothing. `numbersOnly`: whether messages name others that don't exist, not
// how they look.
std::string FindMessageFault(bool numbersOnly);

// Tells the outcome. By hand, the screen shows the message of `selectMsgMeaning`, and who sees it judges.
void RunMessageTest(eTestMsgType kind);

}  // namespace orvista
