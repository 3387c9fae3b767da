// The harmonics of a current as a table, the same as programs get.

#include "analysis/power/harmonics_table.h"
#include "runtime/file_system.h"
#include "settings/acquisition/apply_and_wait.h"
#include "settings/power/power_controls.h"
#include "storage/file_format.h"

namespace orvista {
namespace {

const cFileFormat format(
    {.id = eSaveFormatId::powerHarmonics,
     .kind = eFileKind::list,
     .extension = "csv",
     .save = [](const std::string& path) { return WriteWholeFile(path, ListerPwrResults().Table()->Text()); },
     .await = [] { return ctrl::HoldPresentRecord(ctrl::eNextRecord::ifItComes); },
     .isAvailable = [] { return ctrl::pwrState && ctrl::pwrAnalysisMode == ePwrAnls::harmonics; },
     .whyNot = "No harmonics are analysed"});

}  // namespace
}  // namespace orvista
