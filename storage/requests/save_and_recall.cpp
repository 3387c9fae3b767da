#include "storage/requests/save_and_recall.h"

#include <algorithm>
#include <set>

#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "runtime/file_system.h"
#include "runtime/hooks/hooks.h"
#include "runtime/path_names.h"
#include "runtime/storage_table.h"
#include "runtime/text_utilities.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "storage/file_error_messages.h"
#include "storage/file_format.h"
#include "storage/requests/file_browser.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr std::size_t longestName = 20, mostDigits = 9;
constexpr unsigned long highestNumber = 999'999'999;
constexpr const char* digitCharacters = "0123456789";

eJobResult SaveAtOnce(const tFileFormat& format, const std::string& path, eWaitForFile wait) {
    const bool isThere = wait == eWaitForFile::no || !format.await || format.await();
    SetLastFileError(isThere ? eFileError::none : eFileError::noData);
    TakeOtherMessage();
    if (isThere && !format.save(path) && LastFileError() == eFileError::none) SetLastFileError(eFileError::writeFailed);
    if (ReportFileError()) return eJobResult::failed;
    const tMessage saved{.id = eMessage::fileSaved, .texts = {ShownName(GetFileName(path))}};
    hooks::showMessage(TakeOtherMessage().value_or(saved));
    spoolDone.Set();
    return eJobResult::done;
}

std::string_view WithoutNumber(std::string_view name) {
    return name.substr(0, name.find_last_not_of(digitCharacters) + 1);
}

// Empty: the folder isn't that of the instrument's own files of this kind, or all are there.
std::string FreeSlot(const tFileFormat& format, std::string_view folder) {
    if (!format.slotPath || !IsSamePath(format.folder, folder)) return {};
    for (unsigned slot = 0; slot < format.slots; ++slot)
        if (const std::string path = format.slotPath(slot); GetFileSize(path) <= 0) return path;
    return {};
}

tPrintRequest RequestOf(const tFileFormat& format) {
    const int points = std::max(dataLength.Get(), dataLength.Requested());  // the next record may be longer
    return {.createWriter = format.createWriter,
            .isLong = format.kind != eFileKind::image,
            .palette = savePalette,
            .invertGrat = saveInvertGrat.Requested() == eState::on,  // other formats forbid it for a while
            .factors = saveFactors == eState::on,
            .allSegments = format.takesSegments && segmentedState != eSegmentedMode::off &&
                           saveSegmentMode == eSaveSegment::all,
            .points = dataLengthMax == eState::on ? 0 : points};
}

eSaveFormatId pictureFormat = eSaveFormatId::png;

tSavePath BuildPath(const tFileFormat& format, std::string_view name, bool isCounted, bool isSent = false) {
    const std::string_view extension = format.extension;
    if (extension.empty()) return {.problem = eMessage::chooseFormat};
    const tPathParts given = SplitPath(name);
    const std::string base = !name.empty() ? std::string(given.base) : isCounted ? newFile.Get() : NameToSave();
    const bool isOther = !given.extension.empty() && StrCaseCmp(given.extension, extension) != 0;
    if (base.empty() || isOther || base.find_first_of("\\/") != base.npos || !IsValidPath("\\" + base))
        return {.problem = eMessage::invalidFileName};

    const auto fileIn = [&](std::string_view folder, const std::string& file) {
        const std::string path = JoinPath(folder, file) + "." + std::string(extension);
        return IsWritableUserPath(path) ? path : std::string();
    };
    // The instrument's own folders have files with fixed names: those are replaced, or a free one is taken. What
    // somebody has named keeps its name, elsewhere.
    const bool mayBeRenamed = name.empty() && WithoutNumber(base) == WithoutNumber(newFile.Initial());
    const auto pathIn = [&](std::string_view folder) {
        std::string path = isCounted ? fileIn(folder, NextAutoIncrementName(std::string(folder), base)) : "";
        if (path.empty()) path = fileIn(folder, base);
        return path.empty() && mayBeRenamed ? FreeSlot(format, folder) : path;
    };
    if (!given.folder.empty()) {
        const std::string path = pathIn(given.folder);
        return {.path = path, .problem = path.empty() ? eMessage::invalidFileName : eMessage::none};
    }
    if (const std::string path = pathIn(saveRecallPath.Get()); !path.empty()) return {.path = path};
    if (isSent) return {.problem = eMessage::notInThisFolder};
    for (const tVolume& volume : ListVolumes())
        if (const std::string path = pathIn(volume.path); !path.empty()) return {.path = path};
    return {.problem = eMessage::noStorageDevice};
}

eJobResult Save(const tFileFormat& format, const std::string& path, eWaitForFile wait) {
    if (DirectoryExists(path)) {
        hooks::showMessage({eMessage::isFolder});
        return eJobResult::failed;
    }
    if (format.save) return SaveAtOnce(format, path, wait);
    tPrintJob job{.request = RequestOf(format),
                  .port = std::make_unique<cPrintFileIo>(path),
                  .name = ShownName(GetFileName(path))};
    return wait == eWaitForFile::yes ? RunPrintJob(std::move(job)) : StartPrintJob(std::move(job));
}

bool SaveOrTell(const tFileFormat& format, const tSavePath& target) {
    if (target.problem == eMessage::none) return Save(format, target.path, eWaitForFile::no) == eJobResult::done;
    hooks::showMessage({target.problem});
    return false;
}

void ChooseName() {
    if (newFile.Get().empty()) newFile.SetToDefault(), ResolveCtrlSys();
}

}  // namespace

tSavePath BuildSavePath(std::string_view name) {
    return BuildPath(FormatOf(saveFormat), name, name.empty() && autoIncrement == eState::on,
                     IsFolderChosenFor(saveFormat));
}

bool ReplacesFiles(const std::string& path) {
    if (!FormatOf(saveFormat).hasFilePerSignal) return GetFileSize(path) > 0;
    // One for each signal, with its name behind the file's.
    const tPathParts target = SplitPath(path);
    const std::string start = std::string(target.base) + "_";
    return std::ranges::any_of(ReadFolder(target.folder).value_or(std::vector<tFolderEntry>()),
                               [&](const tFolderEntry& entry) {
                                   return !entry.folder && StrNCaseCmp(entry.name, start, start.size()) == 0 &&
                                          StrCaseCmp(SplitPath(entry.name).extension, target.extension) == 0;
                               });
}

eJobResult SaveFile(const std::string& path, eWaitForFile wait) {
    return Save(FormatOf(saveFormat), path, wait);
}

bool SendSaveRequest() {
    ChooseName();
    return SaveOrTell(FormatOf(saveFormat), BuildSavePath());
}

void NotePictureFormat() {
    if (FormatOf(saveFormat).kind == eFileKind::image) pictureFormat = saveFormat;
}
bool CanSavePicture() {
    return BuildPath(FormatOf(pictureFormat), {}, true).problem == eMessage::none;
}
bool SavePicture() {
    return SaveNewFile(pictureFormat);
}
eSaveFormatId FormatOfLog() {
    return FormatOf(saveFormat).kind == eFileKind::waveforms ? saveFormat.Get() : pictureFormat;
}
bool SaveNewFile(eSaveFormatId format) {
    ChooseName();
    return SaveOrTell(FormatOf(format), BuildPath(FormatOf(format), {}, true));
}

std::string FindFile(eSaveFormatId format, const std::string& name) {
    const std::string path = JoinPath(saveRecallPath.Get(), name);
    if (IsFolderChosenFor(format) || FileExists(path)) return path;
    for (const tVolume& volume : ListVolumes())
        if (IsUserVolume(volume.path) && FileExists(JoinPath(volume.path, name))) return JoinPath(volume.path, name);
    return path;
}

bool RecallFile(eRecallType type, const std::string& path) {
    const tFileFormat& format = FormatOf(type);
    HaltSigPath();
    hooks::startProgress({.id = eMessage::recallingFile, .texts = {ShownName(GetFileName(path))}});
    SetLastFileError(eFileError::none);
    TakeOtherMessage();
    const bool isRecalled = format.recall && format.recall(path);
    if (!isRecalled && LastFileError() == eFileError::none) SetLastFileError(eFileError::illegalOperation);
    const std::optional<tMessage> other = TakeOtherMessage();
    hooks::endProgress({isRecalled && !other ? eMessage::recalled : eMessage::none});
    other ? hooks::showMessage(*other) : void(ReportFileError());
    return isRecalled;
}

std::string NextAutoIncrementName(const std::string& folder, const std::string& name) {
    const std::size_t digits = name.size() - (name.find_last_not_of(digitCharacters) + 1);
    const std::string prefix = name.substr(0, name.size() - digits);
    const bool isNumbered = digits > 0 && digits <= mostDigits;
    unsigned long number = isNumbered ? std::stoul(name.substr(prefix.size())) : digits == 0;
    std::set<unsigned long> taken;
    for (const tFolderEntry& entry : ReadFolder(folder).value_or(std::vector<tFolderEntry>())) {
        if (entry.folder || StrNCaseCmp(entry.name, prefix, prefix.size()) != 0) continue;
        const std::string rest = entry.name.substr(prefix.size());
        const std::size_t count = std::min(rest.find_first_not_of(digitCharacters), rest.size());
        if (count > 0 && count <= mostDigits) taken.insert(std::stoul(rest.substr(0, count)));
    }
    if (!taken.empty()) number = std::max(number, *taken.rbegin() + 1);
    if (number > highestNumber)
        for (number = 0; taken.contains(number);) ++number;
    std::string text = std::to_string(number);
    if (isNumbered && text.size() < digits) text.insert(0, digits - text.size(), '0');
    if (prefix.size() + text.size() <= longestName) return prefix + text;
    // Cut to fit, it may be the name of another row of files.
    return NextAutoIncrementName(folder, prefix.substr(0, longestName - text.size()) + text);
}

}  // namespace orvista
