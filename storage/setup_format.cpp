// Setups: all settings at once.

#include "controls/engine.h"
#include "runtime/file_system.h"
#include "runtime/path_names.h"
#include "storage/file_format.h"

namespace orvista {
namespace {

using namespace ctrl;

// Leaves the reason in the thread's last file error, where the callers of save and recall look for
// it, and clears that on success.
bool TellResult(eSetupResult result) {
    switch (result) {
        case eSetupResult::done:
            SetLastFileError(eFileError::none);
            return true;
        case eSetupResult::missing:
            SetLastFileError(eFileError::notFound);
            return false;
        case eSetupResult::unreadable:
            SetLastFileError(eFileError::readFailed);
            return false;
        case eSetupResult::notWritten:
            // Writing may have left a more exact reason, which is kept; the general one just fills
            // the gap.
            if (LastFileError() == eFileError::none) SetLastFileError(eFileError::writeFailed);
            return false;
        // These three end in the same error, so a caller can't tell a damaged file from one of
        // another product.
        case eSetupResult::damaged:
        case eSetupResult::otherProduct:
        case eSetupResult::newerFormat:
            SetLastFileError(eFileError::badFile);
            return false;
        case eSetupResult::busy:
            SetLastFileError(eFileError::illegalOperation);
            return false;
    }
    // Reached by a value outside the enumeration alone.
    return false;
}

const cFileFormat format({
    .id = eSaveFormatId::setup,
    .extension = "scp",
    .save = [](const std::string& path) { return TellResult(cCtrlEngineOperator::Get().SaveSetup(path)); },
    .recalledAs = eRecallType::setup,
    .recall = [](const std::string& path) { return TellResult(cCtrlEngineOperator::Get().RecallSetup(path)); },
    .folder = setupsFolder,
    .slots = 10,
    .slotPath = MakeSetupPath,
});

}  // namespace
}  // namespace orvista
