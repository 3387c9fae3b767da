#pragma once

#include <string>

#include "controls/availability.h"

namespace orvista {

// The character that is edited, in the fixed font: a block, or a bar before it while others are inserted. The text
// itself stands there already.
void DrawTextCursor(const std::string& text, int cursor, int left, int bottom);

// A text or a pattern that the menu enters stands beside its title, and nothing else does. In the digital menu that
// place shows which channels see a signal.
extern const cRule hasEntryField, showsActivity;
void UpdateEntryField();  // other softkeys may enter another one

}  // namespace orvista
