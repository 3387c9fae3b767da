#include "storage/requests/file_browser.h"

#include <algorithm>
#include <array>

#include "runtime/path_names.h"
#include "runtime/storage_table.h"
#include "storage/file_format.h"

namespace orvista {
namespace {

using namespace ctrl;

std::array<tFileBrowser, 3>& Browsers() {
    static std::array<tFileBrowser, 3> browsers{{
        {saveRecallPath, saveRecallFileType, saveRecallReadDir, saveRecallSelectFile},
        {fileExplorerPath, fileExplorerFileType, fileExplorerReadDir, fileExplorerSelectFile},
        {remoteLogFilePath, remoteLogFileType, remoteLogReadDir, remoteLogSelectFile},
    }};
    return browsers;
}

constexpr std::uint32_t filtered = 1, folders = 6;
constexpr int firstFormat = 3;

cFsDirList::tFilter FilterOf(std::uint32_t types) {
    if ((types & filtered) == 0) return {};
    for (const eSaveFormatId format : cSet<eSaveFormatId>::All())
        if ((types >> (firstFormat + int(format)) & 1) != 0)
            return {.extensions = {std::string(FormatOf(format).extension)}};
    return {};
}

// Another place when files have come or gone; the folder itself when this one has gone, or is of another kind than the
// wanted ones.
int PlaceOf(const cFsDirList::tEntry& wanted, const cFsDirList& list) {
    int folder = 0;
    for (int n = 0; n < list.GetCount(); ++n) {
        const cFsDirList::tEntry& entry = list.GetEntry(n);
        if (entry.type == wanted.type && entry.name == wanted.name && CanBeChosen(entry)) return n;
        if (entry.type == cFsDirList::eEntry::thisFolder) folder = n;
    }
    return folder;
}

bool IsFolder(const std::string& path) {
    return IsVisibleVolume(path) && DirectoryExists(path);
}

struct tChosenFolder {
    std::string path;
    std::optional<eSaveFormatId> only;
} chosen;

}  // namespace

std::uint32_t FileTypeOf(eSaveFormatId format) {
    return filtered | folders | std::uint32_t{1} << (firstFormat + int(format));
}

bool CanBeChosen(const cFsDirList::tEntry& entry) {
    return entry.selectable || entry.IsVolume();
}

tFileBrowser& GetFileBrowser(const cCtrl& control) {
    const auto isPartOf = [&](const tFileBrowser& browser) {
        const std::array<const cCtrl*, 4> parts{&browser.path, &browser.fileType, &browser.readDir,
                                                &browser.selectFile};
        return std::ranges::find(parts, &control) != parts.end();
    };
    const auto browser = std::ranges::find_if(Browsers(), isPartOf);
    return browser == Browsers().end() ? Browsers().front() : *browser;
}

bool ChooseFolder(const std::string& folder, std::optional<eSaveFormatId> only) {
    if (!IsFolder(folder)) return false;
    chosen = {folder, only};
    saveRecallPath.Set(folder);
    return true;
}

bool IsFolderChosenFor(eSaveFormatId format) {
    return IsSamePath(chosen.path, saveRecallPath.Get()) && chosen.only.value_or(format) == format;
}

void EnterFolderOf(const tFileFormat& format) {
    if (format.folder.empty() || !IsSamePath(saveRecallPath.Get(), flashFolder)) return;
    if (IsSamePath(chosen.path, flashFolder)) chosen.path = format.folder;
    saveRecallPath.Set(std::string(format.folder));
}

void RefreshBrowsers(std::string_view folder) {
    for (tFileBrowser& browser : Browsers())
        if (IsSamePath(browser.path.Get(), folder)) browser.readDir.Set();
}

void EffReadDir(cCtrl& control) {
    tFileBrowser& browser = GetFileBrowser(control);
    const bool wasRead = browser.list.IsRead() && IsSamePath(browser.list.GetFolder(), browser.path.Get());
    const auto chosen = wasRead ? browser.list.GetEntry(browser.selectFile.Requested()) : cFsDirList::tEntry();
    browser.list.Fill(browser.path.Get(), FilterOf(browser.fileType));
    browser.selectFile.Request(PlaceOf(chosen, browser.list));
    control.GuiMark();  // who shows the list, or what follows from it
}

void AdjSelectFile(cCtrl& control) {
    tFileBrowser& browser = GetFileBrowser(control);
    browser.selectFile.SetRange(0, std::max(browser.list.GetCount() - 1, 0));
}

// A folder that isn't there is refused for the one before, or else the default one, which may come with a stick.
eCheck ChkBrowserPath(cCtrl& control) {
    cStringCtrl& path = GetFileBrowser(control).path;
    const std::string wanted = path.Requested(), before = path.Get();
    path.Request(IsFolder(wanted) ? JoinPath(wanted, "") : IsFolder(before) ? before : path.Initial());
    return path.StandardCheck();
}

}  // namespace orvista
