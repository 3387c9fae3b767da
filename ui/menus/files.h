#pragma once

#include "storage/requests/file_browser.h"
#include "ui/input/key_bindings.h"
#include "ui/softkeys/choice_popup.h"

namespace orvista {

void OnSaveFile(const Binding&);    // in the chosen format; asks before it replaces a file
void OnRecallFile(const Binding&);  // the file that the browser has chosen; a folder is opened

std::vector<tListLine> LinesOf(const tFileBrowser& files);  // volumes, folders and files, for a softkey's list

}  // namespace orvista
