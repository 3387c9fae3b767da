#include "storage/requests/save_and_recall.h"

#include <algorithm>
#include <cctype>

#include "hardware/display/signal_path.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/path_names.h"
#include "runtime/storage_table.h"
#include "runtime/text_utilities.h"
#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/system/system_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/ui/ui_controls.h"
#include "settings/engine.h"
#include "storage/file_error_messages.h"
#include "storage/requests/save_formats.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr std::size_t longestName = 20;
// Messages.
constexpr int invalidName = 319, noDevice = 327, saved = 367, recalling = 388, chooseFormat = 475, recalled = 575,
              isFolder = 1384;

void SetFileErrorOf(eSetupResult result) {
    switch (result) {
        case eSetupResult::done:
            return SetLastFileError(eFileError::none);
        case eSetupResult::missing:
            return SetLastFileError(eFileError::notFound);
        case eSetupResult::unreadable:
            return SetLastFileError(eFileError::readFailed);
        case eSetupResult::notWritten:
            if (LastFileError() == eFileError::none) SetLastFileError(eFileError::writeFailed);
            return;
        case eSetupResult::damaged:
        case eSetupResult::otherProduct:
        case eSetupResult::newerFormat:
            return SetLastFileError(eFileError::badFile);
        case eSetupResult::busy:
        case eSetupResult::disabled:
            return SetLastFileError(eFileError::illegalOperation);
    }
}

eJobResult SaveSetupFile(const std::string& path) {
    SetLastFileError(eFileError::none);
    SetFileErrorOf(cCtrlEngineOperator::Get().SaveSetup(path));
    if (ReportFileError()) return eJobResult::failed;
    hooks::showMessage({.number = saved});
    spoolDone.Set();
    return eJobResult::done;
}

tPrintRequest RequestOf(eSaveFormatId format) {
    return {.driver = saveFormatToDriverId(format),
            .palette = savePalette,
            .invertGrat = saveInvertGrat == eState::on,
            .factors = saveFactors == eState::on,
            .allSegments = segmentedState != eSegmentedMode::off && saveSegmentMode == eSaveSegment::all,
            .points = dataLength};
}

// The digits at the end of a name.
std::string_view NumberOf(std::string_view name) {
    const std::size_t last = name.find_last_not_of("0123456789");
    return last == name.npos ? name : name.substr(last + 1);
}

bool RecallSetupFile(const std::string& path) {
    doDisableSigPath();
    hooks::startProgress({.number = recalling, .texts = {std::string(getFileName(path))}});
    SetLastFileError(eFileError::none);
    SetFileErrorOf(cCtrlEngineOperator::Get().RecallSetup(path));
    const bool isRecalled = LastFileError() == eFileError::none;
    hooks::endProgress({.number = isRecalled ? recalled : 0});
    ReportFileError();
    return isRecalled;
}

}  // namespace

tSavePath buildSavePath(std::string_view name) {
    const std::string_view extension = saveFormatExtension(saveFormat);
    if (extension.empty()) return {.problem = chooseFormat};
    const tPathParts given = splitPath(name);
    const std::string base = name.empty() ? newFile.Get() : std::string(given.base);
    const std::string file = base + "." + std::string(extension);
    const bool isOther = !given.extension.empty() && StrCaseCmp(given.extension, extension) != 0;
    if (base.empty() || isOther || base.find_first_of("\\/") != base.npos || !isValidPath("\\" + file))
        return {.problem = invalidName};
    const auto isPlace = [&](std::string_view folder) { return isWritableUserPath(joinPath(folder, file)); };
    if (!given.folder.empty()) {
        if (!isPlace(given.folder)) return {.problem = invalidName};
        return {.path = joinPath(given.folder, file)};
    }
    if (isPlace(saveRecallPath.Get())) return {.path = joinPath(saveRecallPath.Get(), file)};
    for (const tVolume& volume : ListVolumes())
        if (isPlace(volume.path)) return {.path = joinPath(volume.path, file)};
    return {.problem = noDevice};
}

eJobResult SaveFile(const std::string& path, eWaitForFile wait) {
    if (directoryExists(path)) {
        hooks::showMessage({.number = isFolder});
        return eJobResult::failed;
    }
    const eSaveFormatId format = saveFormat;
    if (format == eSaveFormatId::setup) return SaveSetupFile(path);
    tPrintJob job{.request = RequestOf(format),
                  .port = std::make_unique<cPrintFileIo>(path),
                  .name = std::string(getFileName(path))};
    return wait == eWaitForFile::yes ? RunPrintJob(std::move(job)) : StartPrintJob(std::move(job));
}

bool sendSaveRequest() {
    if (newFile.Get().empty()) newFile.SetToDefault(), ResolveCtrlSys();
    tSavePath target = buildSavePath();
    if (autoIncrement == eState::on && fileExists(target.path)) {
        newFile.Set(nextAutoIncrementName(std::string(splitPath(target.path).folder), newFile));
        ResolveCtrlSys();
        target = buildSavePath();
    }
    if (target.problem == 0) return SaveFile(target.path, eWaitForFile::no) == eJobResult::done;
    hooks::showMessage({.number = target.problem});
    return false;
}

std::string FindFile(const std::string& name) {
    const std::string path = joinPath(saveRecallPath.Get(), name);
    if (fileExists(path)) return path;
    for (const tVolume& volume : ListVolumes())
        if (isUserVolume(volume.path) && fileExists(joinPath(volume.path, name))) return joinPath(volume.path, name);
    return path;
}

bool recallFile(eRecallType type, const std::string& path) {
    if (type == eRecallType::setup) return RecallSetupFile(path);
    SetLastFileError(eFileError::illegalOperation);
    ReportFileError();
    return false;
}

std::string nextAutoIncrementName(const std::string& folder, const std::string& name) {
    const std::string_view oldNumber = NumberOf(name);
    std::string prefix = name.substr(0, name.size() - oldNumber.size());
    unsigned long highest = 0;
    bool isFound = false;
    for (const tFolderEntry& entry : ReadFolder(folder).value_or(std::vector<tFolderEntry>())) {
        const std::string_view base = getBaseName(entry.name), number = NumberOf(base);
        if (entry.folder || number.empty() || number.size() > 9) continue;
        if (StrCaseCmp(base.substr(0, base.size() - number.size()), prefix) != 0) continue;
        highest = std::max(highest, std::stoul(std::string(number)));
        isFound = true;
    }
    if (!isFound && !oldNumber.empty()) return name;  // its number is free
    std::string number = std::to_string(highest + 1);
    if (number.size() > 9) number = "0";
    if (number.size() < oldNumber.size()) number.insert(0, oldNumber.size() - number.size(), '0');
    if (number.size() > longestName) number.erase(0, number.size() - longestName);
    prefix.resize(std::min(prefix.size(), longestName - number.size()));
    return prefix + number;
}

}  // namespace orvista
