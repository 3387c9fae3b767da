#pragma once

#include "ui/input/key_bindings.h"

namespace orvista {

void onPrint(const Binding&);  // the screen as it was before the menu for it came

}  // namespace orvista
