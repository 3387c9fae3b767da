#pragma once

// The row of six softkeys at the bottom of the screen, with the menu's title above it.

#include "hardware/screen/rect.h"
#include "ui/menus/menu_table.h"

namespace orvista {

// What is shown from now on; draws those that are others than before.
void ShowSoftkeys(const std::array<tShownSoftkey, softkeyCount>& softkeys);

void ConnectSummary();  // at start, once all menus are there

// What stands above the softkeys now: the menu's title at the left, and at the right what it tells, if anything.
Rect MenuTitlePlace();
Rect MenuSummaryPlace();

// What a softkey does when it is pressed, and what turning and pushing the entry knob does for it.
Binding SoftkeyPressOf(const tShownSoftkey& softkey, int position);
Binding EntryKnobOf(const tShownSoftkey& softkey);
Binding EntryPushOf(const tShownSoftkey& softkey);

}  // namespace orvista
