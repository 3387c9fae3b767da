// Texts that several areas show.
#pragma once

#include "controls/menu_texts.h"

namespace orvista::text {

inline constexpr tMenuText empty{""};
inline constexpr tMenuText off{"Off"};
inline constexpr tMenuText on{"On"};
inline constexpr tMenuText no{"No"};
inline constexpr tMenuText yes{"Yes"};
inline constexpr tMenuText none{"<None>"};

}  // namespace orvista::text
