// The file browsers: one to save and recall, one to explore, one for the log of remote commands.
#include <algorithm>
#include <cstring>

#include "runtime/path_names.h"
#include "runtime/storage_table.h"
#include "runtime/text_utilities.h"
#include "settings/mask/mask_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "storage/file_format.h"
#include "storage/requests/file_browser.h"
#include "storage/requests/request_attributes.h"

namespace orvista::ctrl {

namespace {

constexpr Limits typeBits{0, 0xFFFFFFFF, 1};
constexpr std::uint32_t foldersAndSetups = 7;
constexpr std::uint32_t foldersAndTexts = 0x8006;
constexpr Limits listPlaces{0, 0, 1};  // as many as the folder has entries

void IniSelectRecallType(cCtrl&) {
    selectRecallType.OfferOnly(RecalledTypes());
    selectRecallType.AllowOnly(AvailableRecallTypes());
}
void AdjSelectRecallType(cCtrl&) {
    selectRecallType.AllowOnly(AvailableRecallTypes());
}

void EffSelectRecallType(cCtrl&) {
    EnterFolderOf(FormatOf(selectRecallType));
}

// A chosen file's name is the next one's, so that it can be replaced. The instrument's own files have fixed names,
// which no other file should get: after them the name before returns.
void TakeName(const std::string& folder, const std::string* chosen) {
    static std::string nameBefore, ownName;
    const bool isOwn = !IsSupportedVolume(folder);
    if (!ownName.empty() && !(isOwn && chosen)) {
        if (newFile.Get() == ownName) newFile.Set(nameBefore);
        ownName.clear();
    }
    if (!chosen) return;
    if (isOwn && ownName.empty()) nameBefore = newFile.Get();
    if (isOwn) ownName = *chosen;
    newFile.Set(*chosen);
}

// What can't be entered is replaced.
std::string EnteredName(const cFsDirList::tEntry& file) {
    constexpr std::size_t longestName = 20;
    std::string name = ForScreen(GetBaseName(file.name)).substr(0, longestName);
    std::ranges::replace_if(
        name, [](char sign) { return !std::strchr(newFile.Characters(), sign); }, '_');
    return name;
}

// Files of other kinds are passed over.
void SkipOthers(const cFsDirList& list) {
    const int before = saveRecallSelectFile, wanted = saveRecallSelectFile.Requested(), step = wanted < before ? -1 : 1;
    int next = wanted;
    while (next >= 0 && next < list.GetCount() && !CanBeChosen(list.GetEntry(next))) next += step;
    saveRecallSelectFile.Request(next >= 0 && next < list.GetCount() ? next : before);
}

eCheck ChkSaveRecallSelectFile(cCtrl&) {
    const bool isChosen = saveRecallSelectFile.WasSet();
    const cFsDirList& list = GetFileBrowser().list;
    if (isChosen) SkipOthers(list);
    const eCheck outcome = saveRecallSelectFile.StandardCheck();
    const cFsDirList::tEntry& entry = list.GetEntry(saveRecallSelectFile);
    const std::string name = EnteredName(entry);
    if (isChosen || !entry.IsFile()) TakeName(list.GetFolder(), entry.IsFile() ? &name : nullptr);
    return outcome;
}

void EffSaveRecallActiveDir(cCtrl&) {
    const cFsDirList& list = GetFileBrowser().list;
    for (int n = 0; n < list.GetCount(); ++n)
        if (list.GetEntry(n).type == cFsDirList::eEntry::thisFolder) saveRecallSelectFile.Set(n, quiet);
}

}  // namespace

// clang-format off
cEnumCtrl<eRecallType> selectRecallType({
    .group = Group::sys, .index = 8, .name = "selectRecallType", .label = "Select Recall Type",
    .attributes = userChoice, .dependsOn = {&maskTestAllowOnError, &timeMode},
    .initialise = IniSelectRecallType, .adjustLimits = AdjSelectRecallType,
    .onChange = EffSelectRecallType,
});
cStringCtrl saveRecallPath({
    .group = Group::sys, .index = 34, .name = "saveRecallPath", .label = "Save/Recall Path",
    .initial = "\\Corvane Flash\\setups\\", .length = 260, .attributes = userChoice,
    .check = ChkBrowserPath,
});
cUi32Ctrl saveRecallFileType({
    .group = Group::sys, .index = 10, .name = "saveRecallFileType", .label = "Save/Recall File Type",
    .initial = foldersAndSetups, .limits = typeBits, .digits = 10, .attributes = userChoice,
});
cMntCtrl saveRecallReadDir({
    .group = Group::sys, .index = 11, .name = "saveRecallReadDir", .label = "Save/Recall Read Dir",
    .dependsOn = {&saveRecallPath, &saveRecallFileType},
    .onChange = EffReadDir,
});
cI32Ctrl saveRecallSelectFile({
    .group = Group::sys, .index = 13, .name = "saveRecallSelectFile", .label = "Save/Recall Select File",
    .limits = listPlaces, .digits = 10, .attributes = userChoice | noLimitMessage, .dependsOn = {&saveRecallReadDir},
    .adjustLimits = AdjSelectFile, .check = ChkSaveRecallSelectFile,
});
cMntCtrl saveRecallActiveDir({  // selects the folder's own entry
    .group = Group::sys, .index = 50, .name = "saveRecallActiveDir", .label = "Save Recall Active Dir",
    .dependsOn = {&saveRecallPath}, .onChange = EffSaveRecallActiveDir,
});

cStringCtrl fileExplorerPath({
    .group = Group::sys, .index = 35, .name = "fileExplorerPath", .label = "File Explorer Path",
    .initial = "\\usb\\", .length = 260, .attributes = userChoice,
    .check = ChkBrowserPath,
});
cUi32Ctrl fileExplorerFileType({
    .group = Group::sys, .index = 36, .name = "fileExplorerFileType", .label = "File Explorer File Type",
    .initial = foldersAndSetups, .limits = typeBits, .digits = 10, .attributes = userChoice,
});
cMntCtrl fileExplorerReadDir({
    .group = Group::sys, .index = 12, .name = "fileExplorerReadDir", .label = "File Explorer Read Dir",
    .dependsOn = {&fileExplorerPath, &fileExplorerFileType},
    .onChange = EffReadDir,
});
cI32Ctrl fileExplorerSelectFile({
    .group = Group::sys, .index = 14, .name = "fileExplorerSelectFile", .label = "File Explorer Select File",
    .limits = listPlaces, .digits = 10, .attributes = userChoice | noLimitMessage,
    .dependsOn = {&fileExplorerReadDir},
    .adjustLimits = AdjSelectFile,
});

cStringCtrl remoteLogFilePath({
    .group = Group::sys, .index = 72, .name = "remoteLogFilePath", .label = "Remote Log File Path",
    .initial = "\\usb\\", .length = 260,
    .attributes = notRecalled | factoryDefaultOnly,
});
cUi32Ctrl remoteLogFileType({
    .group = Group::sys, .index = 71, .name = "remoteLogFileType", .label = "Remote Log File Type",
    .initial = foldersAndTexts, .limits = typeBits, .digits = 10, .attributes = notRecalled,
});
cMntCtrl remoteLogReadDir({
    .group = Group::sys, .index = 74, .name = "remoteLogReadDir", .label = "Remote Log Read Dir",
    .dependsOn = {&remoteLogFilePath, &remoteLogFileType},
    .onChange = EffReadDir,
});
cI32Ctrl remoteLogSelectFile({
    .group = Group::sys, .index = 75, .name = "remoteLogSelectFile", .label = "Remote Log Select File",
    .limits = listPlaces, .digits = 10, .attributes = notRecalled | factoryDefaultOnly | noLimitMessage,
    .dependsOn = {&remoteLogReadDir},
    .adjustLimits = AdjSelectFile,
});
// clang-format on

}  // namespace orvista::ctrl

namespace orvista {

std::string NameToSave() {
    const cFsDirList::tEntry& chosen = GetFileBrowser().list.GetEntry(ctrl::saveRecallSelectFile);
    const std::string entered = ctrl::newFile;
    const bool isReplaced = chosen.IsFile() && entered == ctrl::EnteredName(chosen);
    return isReplaced ? std::string(GetBaseName(chosen.name)) : entered;
}

}  // namespace orvista
