#pragma once

// Messages over the grid: a line that disappears by itself, a panel, small signs that stay, the progress of a long
// operation. Everybody shows them with the functions of runtime/hooks/hooks.h, from any thread; they appear at once.

#include "runtime/hooks/hooks.h"
#include "ui/input/front_panel_message.h"

namespace orvista {

eMessage GetStatusMsgId();  // the message that was shown last and still stands there, or none
bool IsMessageShown(eMessage message);

// Keys and knobs take messages away. True when the message took the input, too.
bool FilterForMessages(const FpInputMsg& message);

}  // namespace orvista
