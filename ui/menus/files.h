#pragma once

#include "ui/input/key_bindings.h"

namespace orvista {

void onSaveFile(const Binding&);    // in the chosen format; asks before it replaces a file
void onRecallFile(const Binding&);  // the file that the browser has chosen; a folder is opened

}  // namespace orvista
