// Masks, with the settings that they belong to.

#include "applications/mask_test/mask_store.h"
#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "settings/mask/mask_controls.h"
#include "storage/file_error_messages.h"
#include "storage/file_format.h"

namespace orvista {
namespace {

// 1 << 20 is 1,048,576 bytes. A file of just that size passes, one byte more is too large.
constexpr std::size_t largestFile = 1 << 20;

// Gives false in every case, so that a caller can note the reason and return in one expression.
bool Fails(eFileError error) {
    SetLastFileError(error);
    return false;
}

bool Save(const std::string& path) {
    const std::string text = MaskAsText();
    // Without a mask the text is empty, and no file is begun.
    return text.empty() ? Fails(eFileError::noData) : WriteWholeFile(path, text);
}

bool Recall(const std::string& path) {
    // Asked before reading, so that the user gets the true reason and the file isn't taken into
    // memory first.
    if (GetFileSize(path) > largestFile) return Fails(eFileError::tooLarge);
    const std::optional<std::string> text = ReadWholeFile(path, largestFile);
    if (!text) return false;
    const tMaskLoad load = LoadMask(*text);
    // A load can succeed and still have something to tell, so the message doesn't decide the
    // result.
    if (load.fault.id != eMessage::none) TellInstead(load.fault);
    return load.isLoaded;
}

const cFileFormat format({
    .id = eSaveFormatId::mask,
    .extension = "msk",
    .save = Save,
    .recalledAs = eRecallType::mask,
    .recall = Recall,
    .isRecallable = [] { return ctrl::maskTestAllowOnError == eState::on; },
    .folder = masksFolder,
    .slots = 4,
    .slotPath = MakeMaskPath,
});

}  // namespace
}  // namespace orvista
