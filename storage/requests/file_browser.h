#pragma once

// The folders that the panel shows: one to save and recall, one to explore, one for the log of remote commands.

#include <optional>
#include <string>

#include "controls/enumerations/save_format.h"
#include "runtime/directory_list.h"
#include "settings/system/system_controls.h"
#include "storage/file_format.h"

namespace orvista {

struct tFileBrowser {
    ctrl::cStringCtrl& path;
    ctrl::cUi32Ctrl& fileType;
    ctrl::cMntCtrl& readDir;
    ctrl::cI32Ctrl& selectFile;
    cFsDirList list{};

    std::string SelectedPath() const { return list.GetEntryPath(selectFile); }
};

// Somebody sends files to this folder, of one format or of all. They go nowhere else, even if it can't hold them. What
// nobody has sent goes to a storage device then. False: no user's folder, and all stays as it is.
bool ChooseFolder(const std::string& folder, std::optional<eSaveFormatId> only = {});
bool IsFolderChosenFor(eSaveFormatId format);
// On the flash each kind of file has its folder: who is in none of them goes to that one.
void EnterFolderOf(const tFileFormat& format);

// Files of other kinds are shown, but can't.
bool CanBeChosen(const cFsDirList::tEntry& entry);

// For `fileType`: folders, and only the files of this format.
std::uint32_t FileTypeOf(eSaveFormatId format);

// The one that the setting belongs to; that to save and recall for all others.
tFileBrowser& GetFileBrowser(const ctrl::cCtrl& control = ctrl::saveRecallPath);

// Under which the next file is saved. That of a chosen file may be one that can't be entered.
std::string NameToSave();

// A file has come or gone: those that show its folder read it anew. Resolve after it.
void RefreshBrowsers(std::string_view folder);

// The routines of the settings that make up a browser.
void EffReadDir(ctrl::cCtrl& control);
void AdjSelectFile(ctrl::cCtrl& control);
ctrl::eCheck ChkBrowserPath(ctrl::cCtrl& control);

}  // namespace orvista
