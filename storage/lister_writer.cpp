// The list of decoded packets as a table, the same as programs get.

#include "analysis/decode/lister_store.h"
#include "runtime/file_system.h"
#include "settings/display/display_controls.h"
#include "storage/file_format.h"

namespace orvista {
namespace {

const cFileFormat format({.id = eSaveFormatId::lister,
                          .kind = eFileKind::list,
                          .extension = "csv",
                          .save = [](const std::string& path) { return writeWholeFile(path, ListerResults().Text()); },
                          .isAvailable = [] { return ctrl::listerDisplay != eListerDisp::off; },
                          .whyNot = "The list isn't shown"});

}  // namespace
}  // namespace orvista
