// The list of decoded packets as a table, the same as programs get.

#include "analysis/decode/lister_store.h"
#include "runtime/file_system.h"
#include "settings/display/display_controls.h"
#include "settings/display/lister.h"
#include "storage/file_error_messages.h"
#include "storage/file_format.h"

namespace orvista {
namespace {

// A missing bus only brings a message: the table is written all the same, and the result is that
// of the write alone.
bool Save(const std::string& path) {
    if (ctrl::IsListedBusMissing()) TellInstead({eMessage::busNotInRecord});
    return WriteWholeFile(path, ListerResults().Text());
}

// Of the display's settings only off makes the format unavailable; the reason in whyNot belongs to
// that case.
const cFileFormat format({.id = eSaveFormatId::lister,
                          .kind = eFileKind::list,
                          .extension = "csv",
                          .save = Save,
                          .await = [] { return ctrl::AwaitList(ctrl::eNextRecord::ifItComes); },
                          .isAvailable = [] { return ctrl::listerDisplay != eListerDisp::off; },
                          .whyNot = "The list isn't shown"});

}  // namespace
}  // namespace orvista
