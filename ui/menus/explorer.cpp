// Files of any kind, to be opened or deleted, and where the log of remote commands goes.

#include "runtime/hooks/hooks.h"
#include "runtime/path_names.h"
#include "storage/requests/open_file.h"
#include "ui/menus/files.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/texts.h"

namespace orvista {
namespace {

using namespace ctrl;
using enum eSoftkey;

// The path control is a template parameter and picks the browser, so that one function without
// captures can stand in the table of either menu below.
template <auto& path>
std::vector<tListLine> FilesOf() {
    return LinesOf(GetFileBrowser(path));
}

// Goes into a folder; a file stays chosen.
template <auto& path>
void OpenFolder(const Binding&) {
    // The entry's number is read from the browser itself, so the binding isn't needed and
    // PressOpenSelectedFile can pass on its own.
    const tFileBrowser& files = GetFileBrowser(path);
    const int entry = files.selectFile;
    if (files.list.GetEntry(entry).IsFile()) return;
    // The list turns the entry into a folder: the entry's name alone would not do as a path.
    path.Set(files.list.GetTargetFolder(entry));
}

// --- Explorer

std::string ChosenFile() {
    // With a file chosen this is its full path. On any other entry it is the folder being listed,
    // not the one that the entry would open.
    const tFileBrowser& files = GetFileBrowser(fileExplorerPath);
    const bool isFile = files.list.GetEntry(files.selectFile).IsFile();
    return ShownPath(isFile ? files.SelectedPath() : files.list.GetFolder());
}

void PressOpenSelectedFile(const Binding& binding) {
    const tFileBrowser& files = GetFileBrowser(fileExplorerPath);
    // Pressing on a folder does the same as choosing it in the list, so only files reach
    // OpenFileByType.
    if (!files.list.GetEntry(files.selectFile).IsFile()) return OpenFolder<fileExplorerPath>(binding);
    OpenFileByType(files.SelectedPath());
}

void PressDeleteSelectedFile(const Binding&) {
    const tFileBrowser& files = GetFileBrowser(fileExplorerPath);
    // Folders and volumes can't be deleted from here. The user is told to choose a file, and no
    // question is asked.
    if (!files.list.GetEntry(files.selectFile).IsFile()) return hooks::showMessage({eMessage::chooseFile});
    DeleteAfterQuestion(files.SelectedPath());
}

// The summary and the list both name fileExplorerReadDir, as their content comes from the folder
// that was read and not from the chosen number alone.
const cMenu explorer({.id = eMenuId::fileExplorer,
                      .title = "File Explorer Menu",
                      .fallback = eMenuId::utility,
                      .summary = ChosenFile,
                      .summaryReads = {&fileExplorerSelectFile, &fileExplorerReadDir}},
                     {{.position = 0,
                       .kind = choice,
                       .target = &fileExplorerSelectFile,
                       .label = "Files",
                       .lines = FilesOf<fileExplorerPath>,
                       .choose = OpenFolder<fileExplorerPath>,
                       .reads = {&fileExplorerReadDir}},
                      {1, action, PressOpenSelectedFile, "Press to", nullptr, "Open"},
                      {2, action, PressDeleteSelectedFile, "Press to", nullptr, "Delete"}});

// --- Remote log

std::string LogFile() {
    // While the log can't go to a file there is no path worth showing, so a hint takes its place.
    // For this reason remoteLogDest is among the summary's reads.
    if (!remoteLogDest.Allows(eRemLogDest::file))
        return MenuText("Insert a USB storage device to enable file-logging.");
    // The extension is added here, so remoteLogFileName holds the name without it: "log1" is shown
    // as "log1.txt".
    return ShownPath(JoinPath(remoteLogFilePath.Get(), remoteLogFileName.Get() + ".txt"));
}

const cMenu remoteLog({.id = eMenuId::remoteLog,
                       .title = "Remote Log Menu",
                       .fallback = menus::service,
                       .summary = LogFile,
                       .summaryReads = {&remoteLogFilePath, &remoteLogFileName, &remoteLogDest}},
                      {{0, onOff, &remoteLogState, "Log"},
                       {1, onOff, &remoteLogScreenDisp, "Display"},
                       {2, onOff, &remoteLogTransparent, "Transparent"},
                       {3, choice, &remoteLogDest, "Log to"},
                       {4, choice, &remoteLogWriteMode, "File Mode"},
                       {5, submenu, eMenuId::remoteLogFileName, "File Name"}});

// The characters of the name are entered at positions 0 to 2. The list at 3 has a browser of its
// own, chosen by remoteLogFilePath; it shows files too, but choosing one leaves the folder as it
// is.
const cMenu logName({.id = eMenuId::remoteLogFileName, .title = "Log File Menu", .fallback = eMenuId::remoteLog},
                    {SpellCharacter(0),
                     EnterCharacter(1),
                     DeleteCharacter(2),
                     {.position = 3,
                      .kind = choice,
                      .target = &remoteLogSelectFile,
                      .label = "Folder",
                      .lines = FilesOf<remoteLogFilePath>,
                      .choose = OpenFolder<remoteLogFilePath>,
                      .reads = {&remoteLogReadDir}}});

}  // namespace
}  // namespace orvista
