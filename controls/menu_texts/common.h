// Texts that several areas show. Our own have numbers 2600 to 2999 (see controls/menu_texts.h).
#pragma once

#include "controls/menu_texts.h"

namespace orvista::text {

inline constexpr tMenuText empty{2600, ""};
inline constexpr tMenuText off{488, "Off"};
inline constexpr tMenuText on{2602, "On"};
inline constexpr tMenuText no{2603, "No"};
inline constexpr tMenuText yes{2604, "Yes"};
inline constexpr tMenuText none{2605, "<None>"};

}  // namespace orvista::text
