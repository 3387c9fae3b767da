// Saving, recalling, and the way back to the defaults.

#include "ui/menus/files.h"
#include "controls/engine.h"
#include "runtime/hooks/hooks.h"
#include "runtime/path_names.h"
#include "settings/system/system_controls.h"
#include "settings/system/undo_setup.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "storage/file_format.h"
#include "storage/requests/file_browser.h"
#include "storage/requests/save_and_recall.h"
#include "ui/menus/menu_numbers.h"
#include "ui/menus/menu_table.h"
#include "ui/menus/menu_words.h"
#include "ui/state/menu_state.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using enum eSoftkey;

// Both can't be undone.
void AskAndPress(cMntCtrl& wanted, eMessage question) {
    // The control is set only after the user agrees, and any other answer leaves everything as it
    // was.
    if (hooks::askUser(eDialog::question, {.id = question, .type = MessageType::panelStays})) wanted.Set();
}
void OnFactoryDefault(const Binding&) {
    AskAndPress(factoryDefault, eMessage::askFactoryDefaults);
}
void OnSecureErase(const Binding&) {
    AskAndPress(secureErase, eMessage::askErase);
}

const cMenu saveRecall({.id = eMenuId::saveRecall, .title = "Save/Recall Menu"},
                       {{0, submenu, eMenuId::save, "Save"},
                        {1, submenu, eMenuId::recall, "Recall"},
                        {2, submenu, eMenuId::defaultOrErase, "Default/Erase"}});

// These rules ask the table of formats and not for single formats, so a new format gets its
// softkeys from its entry there. Each lists the one control that it reads.
const cRule savesImage = When([] { return FormatOf(saveFormat).kind == eFileKind::image; }, {&saveFormat});
const cRule savesData = When([] { return FormatOf(saveFormat).kind == eFileKind::waveforms; }, {&saveFormat});
const cRule savesSegments = When([] { return FormatOf(saveFormat).takesSegments; }, {&saveFormat});
const cRule savesOneSignal = When([] { return FormatOf(saveFormat).ofOneSignal; }, {&saveFormat});
const cRule recallsSignal = When([] { return FormatOf(selectRecallType).ofOneSignal; }, {&selectRecallType});
// Guards both the softkey that leads to the details and that menu itself. A format that takes
// segments gets there only if one of these three holds too.
const cRule hasDetails = Any(&savesImage, &savesData, &savesOneSignal);

// --- The folder that the browser shows

std::string NameOfFolderOf(const std::string& path) {
    const std::string folder = ParentFolder(path);
    const std::string shown = ShownPath(JoinPath(folder, ""));
    return "[" + std::string(GetFileName(std::string_view(shown).substr(0, shown.size() - 1))) + "]";
}

std::string NameInList(const cFsDirList& list, const cFsDirList::tEntry& entry) {
    if (entry.type == cFsDirList::eEntry::folder) return entry.displayName + "\\";
    if (entry.type != cFsDirList::eEntry::thisFolder) return entry.displayName;
    // The "x" is a placeholder for any file: NameOfFolderOf removes the last part of the path, so
    // without it the parent's name would be shown.
    return NameOfFolderOf(JoinPath(list.GetFolder(), "x"));
}

}  // namespace

std::vector<tListLine> LinesOf(const tFileBrowser& files) {
    std::vector<tListLine> lines;
    const cFsDirList& list = files.list;
    for (int n = 0; n < list.GetCount(); ++n) {
        const cFsDirList::tEntry& entry = list.GetEntry(n);
        // A separator goes wherever volumes meet other entries. The test for n > 0 comes first, as
        // the first entry has none before it.
        if (n > 0 && entry.IsVolume() != list.GetEntry(n - 1).IsVolume()) lines.push_back({tListLine::separator});
        // A date is shown for files only. Entries that lead elsewhere are marked as opening; the
        // line for the present folder isn't, since it leads nowhere.
        lines.push_back({.text = NameInList(list, entry),
                         .number = n,
                         .allowed = CanBeChosen(entry),
                         .current = n == files.selectFile,
                         .detail = entry.IsFile() ? list.GetEntryDate(n) : "",
                         .opens = !entry.IsFile() && entry.type != cFsDirList::eEntry::thisFolder});
    }
    return lines;
}

namespace {

std::vector<tListLine> Files() {
    return LinesOf(GetFileBrowser());
}

// Goes into a folder; a file stays chosen.
void OpenEntry(const Binding&) {
    const tFileBrowser& files = GetFileBrowser();
    const int entry = saveRecallSelectFile;
    if (files.list.GetEntry(entry).IsFile()) return;
    // The target is worked out while the path is still the old one, since the entry's number has
    // its meaning only in the present list.
    const std::string folder = files.list.GetTargetFolder(entry);
    // Recalling just moves the browser. Anywhere else the folder is a choice for the present
    // format, so ChooseFolder gets both.
    if (menu == eMenuId::recall)
        saveRecallPath.Set(folder);
    else
        ChooseFolder(folder, saveFormat);
    // Comes after the new path is set; ShowFolderOfTarget keeps the same order.
    saveRecallActiveDir.Set();
}

// Where nobody has chosen a folder, it may go to a storage device.
std::string SaveFolder(const cCtrl&) {
    // Shows the folder into which the file will really go, which may differ from the one listed.
    // With a file chosen, or without a target, the text is empty.
    const cFsDirList::tEntry& chosen = GetFileBrowser().list.GetEntry(saveRecallSelectFile);
    const std::string target = BuildSavePath().path;
    return chosen.IsFile() || target.empty() ? std::string() : NameOfFolderOf(target);
}

// Shared by saving and recalling, which differ only in the label and in the text of the value.
// Recalling passes no function for the text.
tSoftkey FileSoftkey(const tMenuText& name, std::string (*valueText)(const cCtrl&) = nullptr) {
    return {.position = 1,
            .kind = choice,
            .target = &saveRecallSelectFile,
            .label = name,
            .valueText = valueText,
            .lines = Files,
            .choose = OpenEntry,
            .reads = {&saveRecallReadDir, &newFile, &saveFormat}};
}

// --- Menus

std::string SaveTarget() {
    return ShownPath(BuildSavePath().path);
}

// The summary is the full path that a save would use now, so each control that can change the
// format, name or folder is listed with it. Positions come from the number and not from the order
// in the table.
const cMenu save({.id = eMenuId::save,
                  .title = "Save Menu",
                  .summary = SaveTarget,
                  .summaryReads = {&saveFormat, &newFile, &autoIncrement, &saveRecallPath, &saveRecallReadDir}},
                 {{0, choice, &saveFormat, "Format"},
                  FileSoftkey("Save to", SaveFolder),
                  {5, action, OnSaveFile, "Press to", nullptr, {"Save", "Press to"}},
                  {2, submenu, eMenuId::saveDetails, label::settings, &hasDetails},
                  {3, onOff, &autoIncrement, "Auto Increment"},
                  {4, submenu, eMenuId::saveFileName, "File Name"}});

// Positions 1 to 3 are shared between formats. Images and waveforms can't meet there, as a format
// has one kind. A format of one signal must be neither, or two softkeys would claim position 1;
// likewise, an image format must not take segments, because of position 3.
const cMenu saveDetails(
    {.id = eMenuId::saveDetails, .title = "Save Settings Menu", .rule = &hasDetails, .fallback = eMenuId::save},
    {{0, onOff, &saveFactors, "Setup Info"},
     {1, onOff, &saveInvertGrat, "Invert Grid", &savesImage},
     {2, choice, &savePalette, "Palette", &savesImage},
     {3, choice, OnlyPossible(&saveArea), {"Area", "of the screen"}, &savesImage},
     {1, onOff, &dataLengthMax, "Max Length", &savesData},
     {2, number, &dataLength, "Length", &savesData},
     {3, choice, &saveSegmentMode, "Segments", &savesSegments},
     {1, choice, &wfmMemFileSaveSrc, label::source, &savesOneSignal}});

const cMenu recall({.id = eMenuId::recall, .title = "Recall Menu"},
                   {{0, choice, &selectRecallType, "Recall"},
                    FileSoftkey("Load from"),
                    {2, choice, &wfmMemLoadFileMemSel, "To", &recallsSignal},
                    {5, action, OnRecallFile, "Press to", nullptr, {"Recall", "Press to"}}});

const cRule canUndo = When([] { return IsUndoAvailable(undoDefaultSetup); }, {&undoDefaultSetup});

// The first two act at once, as the default setup has its undo. The other two go through a
// question.
const cMenu defaultOrErase({.id = eMenuId::defaultOrErase, .title = "Default/Erase Menu"},
                           {{0, action, &defaultSetup, "Default", nullptr, {"Setup", "Default"}},
                            {1, action, &undoDefaultSetup, "Undo", nullptr, "Default Setup", &canUndo},
                            {2, action, OnFactoryDefault, "Factory", nullptr, {"Default", "Factory"}},
                            {3, action, OnSecureErase, "Secure", nullptr, "Erase"}});

}  // namespace

void OnSaveFile(const Binding&) {
    const std::string path = BuildSavePath().path;
    // Without a path nothing can be overwritten, so no question is asked, but the request is still
    // sent below.
    const bool replaces = !path.empty() && ReplacesFiles(path);
    const tMessage question{
        .id = eMessage::askOverwrite, .type = MessageType::panelStays, .texts = {ShownName(GetFileName(path))}};
    if (replaces && !hooks::askUser(eDialog::question, question)) return;
    // Kept now, because ShowMenu may change the present menu before the end.
    const eMenuId shown = menu;
    const bool isInSaveMenu = shown == eMenuId::save || shown == eMenuId::saveDetails;  // not by the Quick Action key
    // An image takes in the screen, so the menu from before the file menus comes back first;
    // otherwise the picture would show the save menu. This has to happen before the request.
    if (isInSaveMenu && FormatOf(saveFormat).kind == eFileKind::image) ShowMenu(MenuBeforeFiles());
    SendSaveRequest();
    // Returns to where the user was, unless the menu was closed in the meantime.
    if (menu != eMenuId::cancel) ShowMenu(shown);
}

// Does one of three things with the chosen entry: a file is recalled, the line for the present
// folder asks for a file, and any other entry is opened as if chosen in the list.
void OnRecallFile(const Binding&) {
    const tFileBrowser& files = GetFileBrowser();
    const cFsDirList::tEntry& chosen = files.list.GetEntry(saveRecallSelectFile);
    if (chosen.IsFile()) {
        RecallFile(selectRecallType, files.SelectedPath());
    } else if (chosen.type == cFsDirList::eEntry::thisFolder) {
        hooks::showMessage({eMessage::chooseFile});
    } else {
        // An empty binding will do, as OpenEntry takes the entry from saveRecallSelectFile.
        OpenEntry({});
    }
}

// The folder of the setups takes nothing else: the list then goes to where the file will be.
void ShowFolderOfTarget() {
    const std::string folder = ParentFolder(BuildSavePath().path);
    // Without a target there is nowhere to go, and in the right folder already the list can stay
    // as it is.
    if (folder.empty() || IsSamePath(folder, saveRecallPath.Get())) return;
    // The path is set before the active directory, as in OpenEntry, but both quietly, since this
    // runs for a menu that opens and not for a choice of the user.
    saveRecallPath.Set(JoinPath(folder, ""), quiet);
    saveRecallActiveDir.Set(quiet);
}

// Whatever has come into the folder meanwhile is in the list of a menu that opens.
void ApplyMenuFileTypes(eMenuId menu) {
    // The parameter hides the global menu of the same name: what counts is the menu passed in. The
    // explorer and the log have lists of their own and need no file types.
    if (menu == eMenuId::fileExplorer) return void(fileExplorerReadDir.Set(quiet));
    if (menu == eMenuId::remoteLogFileName) return void(remoteLogReadDir.Set(quiet));
    const bool saves = menu == eMenuId::save || menu == eMenuId::saveDetails;
    if (!saves && menu != eMenuId::recall) return;
    // Stands before the comparison of types, so that the folder is read again even when the same
    // menu opens twice with nothing changed.
    saveRecallReadDir.Set(quiet);
    // When recalling, the chosen type is first turned into its format, since FileTypeOf works on
    // formats.
    const std::uint32_t types = FileTypeOf(saves ? saveFormat : FormatOf(selectRecallType).id);
    if (saveRecallFileType == types) return;
    saveRecallFileType.Set(types, quiet);
    // Reached only when the types have changed, so a folder that the user opened stays when the
    // menu opens again for the same types. Setups keep the present folder.
    if (saves && saveFormat != eSaveFormatId::setup) ShowFolderOfTarget();
}

}  // namespace orvista
