// The file browsers: one to save and recall, one to explore, one for the log of remote commands.
#include "runtime/path_names.h"
#include "settings/mask/mask_controls.h"
#include "settings/system/system_controls.h"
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

// A chosen file's name is the next one's, so that it can be replaced.
eCheck ChkSaveRecallSelectFile(cCtrl&) {
    constexpr std::size_t longestName = 20;
    const bool isChosen = saveRecallSelectFile.WasSet();
    const eCheck outcome = saveRecallSelectFile.StandardCheck();
    const cFsDirList::tEntry& entry = GetFileBrowser().list.getEntry(saveRecallSelectFile);
    if (isChosen && entry.IsFile()) newFile.Set(std::string(getBaseName(entry.name).substr(0, longestName)));
    return outcome;
}

void EffSaveRecallActiveDir(cCtrl&) {
    const cFsDirList& list = GetFileBrowser().list;
    for (int n = 0; n < list.getCount(); ++n)
        if (list.getEntry(n).type == cFsDirList::eEntry::thisFolder) saveRecallSelectFile.Set(n, quiet);
}

}  // namespace

// clang-format off
cEnumCtrl<eRecallType> selectRecallType({
    .group = Group::sys, .index = 8, .name = "selectRecallType", .label = "Select Recall Type",
    .attributes = userChoice, .dependsOn = {&maskTestAllowOnError},
    .initialise = IniSelectRecallType, .adjustLimits = AdjSelectRecallType,
});
cStringCtrl saveRecallPath({
    .group = Group::sys, .index = 34, .name = "saveRecallPath", .label = "Save/Recall Path",
    .initial = "\\Corvane Flash\\setups\\", .characters = pathCharacters, .length = 260, .attributes = userChoice,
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
    .initial = "\\usb\\", .characters = pathCharacters, .length = 260, .attributes = userChoice,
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
cMntCtrl fileSysUpdateComplete({
    .group = Group::sys, .index = 37, .name = "fileSysUpdateComplete", .label = "File Sys Update Complete",
});

cStringCtrl remoteLogFilePath({
    .group = Group::sys, .index = 72, .name = "remoteLogFilePath", .label = "Remote Log File Path",
    .initial = "\\usb\\", .characters = pathCharacters, .length = 260,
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
