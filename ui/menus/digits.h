#pragma once

#include "ui/menus/menu_table.h"

namespace orvista {

// A pattern that is entered a digit at a time stands beside the menu's title. These softkeys choose its digit, change
// that, and change all of them at once. "Bit 0" is the lowest one, and the knob goes as the marked digit does.
tSoftkey PlaceSoftkey(int position, ctrl::cI32Ctrl& place, const tMenuText& label, const cRule* rule = nullptr);
tSoftkey AllBitsSoftkey(int position, const tMenuText& second, const cRule* rule = nullptr);
tSoftkey AllDigitsSoftkey(int position, const cRule* rule = nullptr);

}  // namespace orvista
