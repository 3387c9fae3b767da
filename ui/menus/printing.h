#pragma once

#include <string>

#include "ui/input/key_bindings.h"

namespace orvista {

std::string NameOfNetworkPrinter(int number);
void OnPrint(const Binding&);  // the screen as it was before the menu for it came

}  // namespace orvista
