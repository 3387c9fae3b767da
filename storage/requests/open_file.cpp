#include "storage/requests/open_file.h"

#include "controls/engine.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/hooks/own_commands.h"
#include "runtime/os_threads.h"
#include "runtime/path_names.h"
#include "runtime/platform_profile.h"
#include "runtime/services.h"
#include "runtime/storage_table.h"
#include "runtime/text_utilities.h"
#include "storage/file_error_messages.h"
#include "storage/label_list.h"
#include "storage/requests/file_browser.h"
#include "storage/requests/save_and_recall.h"
#include "storage/requests/update_package.h"
#include "storage/start_picture.h"

namespace orvista {
namespace {

using namespace ctrl;

void Tell(bool isLoaded) {
    hooks::showMessage({isLoaded ? eMessage::fileLoaded : eMessage::fileNotLoaded});
}

// --- Remote commands

constexpr std::size_t longestCommandFile = 16 << 20;

Os::cThread tCommandFile("tCommandFile");

// "3 - Undefined header" of the first line that failed; empty when none did.
std::string RunLines(const std::vector<std::string>& lines) {
    const std::unique_ptr<cStrDrv> driver = hooks::openStringDriver(true);
    std::string failed;
    for (std::size_t n = 0; n < lines.size() && !Os::StopRequested(); ++n) {
        if (lines[n].empty() || (driver && driver->ParseStr(lines[n]))) continue;
        if (failed.empty()) failed = std::to_string(n + 1) + " - " + (driver ? driver->GetErrorText() : "");
    }
    return failed;
}

void DeleteFile(const std::string& path) {
    if (DeletePath(path)) RefreshBrowsers(SplitPath(path).folder);
}

void RunCommandFile(const std::vector<std::string>& lines, const std::string& path, bool deletes) {
    const std::string failed = RunLines(lines);
    if (Os::StopRequested()) return;
    const auto end = [=] {
        if (deletes) DeleteFile(path);
        failed.empty() ? hooks::showMessage({eMessage::done})
                       : hooks::showMessage({.id = eMessage::lineFailed, .texts = {failed}});
    };
    hooks::postCall(end, {.resolve = true});
}

const cServiceEntry service({.place = eService::spooler,
                             .name = "tCommandFile",
                             .start = [](std::string&) { return true; },
                             .stop = [] { tCommandFile.Stop(); }});

// --- By type

bool IsLabelList(const std::string& path) {
    return StrCaseCmp(GetFileName(path), "labelList.txt") == 0;
}

// The probe accessory's own hardware starts with such an image.
bool IsAccessoryImage(std::string_view name) {
    return StrCaseCmp(name, "K7736R.bin") == 0 || StrCaseCmp(name, "K7714R.bin") == 0;
}
bool InstallAccessoryImage(const std::string& path) {
    constexpr std::uint64_t largestImage = 16 << 20;
    const std::uint64_t size = GetFileSize(path);
    if (size == 0 || size > largestImage) return false;
    const std::string folder = "\\Secure\\orvista\\fpga\\";
    CreateFolder(folder);
    const std::string target = folder + std::string(GetFileName(path));
    if (FileExists(target)) ClearReadOnly(target);
    return CopyFile(path, target);
}

bool LoadLabelList(const std::string& path) {
    constexpr std::size_t longestList = 1 << 16;
    const auto file = ReadWholeFile(path, longestList);
    return file && LabelMgr().Replace(*file);
}

void Update(const std::string& path) {
    if (!hooks::askUser(eDialog::question, {.id = eMessage::askInstall, .type = MessageType::panelStays})) return;
    const cLockFrontPanel lock;
    if (ShowInstallMessages(path)) InstallUpdatePackage(path);
}

void OpenByType(const std::string& path) {
    if (IsUpdatePackage(path)) return Update(path);
    if (HasExtension(path, "scp")) return void(RecallFile(eRecallType::setup, path));
    if (HasExtension(path, "msk")) return void(RecallFile(eRecallType::mask, path));
    if (HasExtension(path, "csv") && PlatformProfile().waveGenerator)
        return void(RecallFile(eRecallType::arbitrary, path));
    if (IsAccessoryImage(GetFileName(path))) return Tell(InstallAccessoryImage(path));
    if (IsStartPicture(path)) return Tell(TakeStartPicture(path));
    if (IsLabelList(path)) return Tell(LoadLabelList(path));
    hooks::showMessage({eMessage::unknownFileType});
}

}  // namespace

void OpenFileByType(const std::string& path) {
    const bool deletes = GetVolumeKind(path) == eVolumeKind::temp;
    if (HasExtension(path, "gpb")) return RunCommandFile(path, deletes);
    OpenByType(path);
    ResolveCtrlSys();
    if (deletes) DeleteFile(path);
}

void RunCommandFile(const std::string& path, bool deletes) {
    auto file = ReadWholeFile(path, longestCommandFile);
    if (!file) return void(ReportFileError());
    std::erase(*file, '\r');
    if (file->find_first_not_of('\n') == file->npos) return Tell(false);
    const std::vector<std::string> lines = SplitFields(*file, "\n");
    if (!tCommandFile.Start([=] { RunCommandFile(lines, path, deletes); })) hooks::showMessage({eMessage::pleaseWait});
}

void DeleteAfterQuestion(const std::string& path) {
    const bool mayGo = IsWritableUserPath(path) || GetVolumeKind(path) == eVolumeKind::temp;
    if (!mayGo) return hooks::showMessage({eMessage::storageProtected});
    const std::string name = ShownName(GetFileName(path));
    const tMessage question{.id = eMessage::askDelete, .type = MessageType::panelStays, .texts = {name}};
    if (!hooks::askUser(eDialog::question, question)) return;
    DeletePath(path) ? RefreshBrowsers(SplitPath(path).folder) : hooks::showMessage({eMessage::notDeleted});
}

}  // namespace orvista
