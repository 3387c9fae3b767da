#pragma once

// The folders that the panel shows: one to save and recall, one to explore, one for the log of remote commands.

#include "runtime/directory_list.h"
#include "settings/system/system_controls.h"

namespace orvista {

struct tFileBrowser {
    ctrl::cStringCtrl& path;
    ctrl::cUi32Ctrl& fileType;
    ctrl::cMntCtrl& readDir;
    ctrl::cI32Ctrl& selectFile;
    cFsDirList list{};

    std::string SelectedPath() const { return list.getEntryPath(selectFile); }
};

// Files of other kinds are shown, but can't.
bool CanBeChosen(const cFsDirList::tEntry& entry);

// For `fileType`: folders, and only the files of this format.
std::uint32_t FileTypeOf(eSaveFormatId format);

// The one that the setting belongs to; that to save and recall for all others.
tFileBrowser& GetFileBrowser(const ctrl::cCtrl& control = ctrl::saveRecallPath);

// Under which the next file is saved. That of a chosen file may be one that can't be entered.
std::string NameToSave();

// A file has come or gone: those that show its folder read it anew. Resolve after it.
void refreshBrowsers(std::string_view folder);

// The routines of the settings that make up a browser.
void EffReadDir(ctrl::cCtrl& control);
void AdjSelectFile(ctrl::cCtrl& control);
ctrl::eCheck ChkBrowserPath(ctrl::cCtrl& control);

}  // namespace orvista
