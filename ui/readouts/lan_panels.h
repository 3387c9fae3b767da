#pragma once

#include "ui/input/key_bindings.h"

namespace orvista {

// Softkeys of the I/O menu: a panel appears, or goes. It shows what holds now until then, or until the menu is left.
void ToggleIoOverview(const Binding&);
void ToggleLanConfig(const Binding&);

}  // namespace orvista
