#pragma once

// Which message explains a key. Each key and each push of a knob has one, softkeys one for their kind.

#include "registers/front_panel.h"

namespace orvista::help {

inline constexpr int gettingStarted = 8;
inline constexpr int submenu = 10, action = 11, onOff = 12, choice = 13, number = 14;  // {1}: the softkey's label

constexpr int Of(eToken token) {
    return 20 + token;
}

}  // namespace orvista::help
