// What is saved, and how.
#include "settings/areas/acquisition/acquisition_controls.h"
#include "settings/areas/channel/channel_controls.h"
#include "settings/areas/digital/digital_controls.h"
#include "settings/areas/math/math_controls.h"
#include "settings/areas/power/power_controls.h"
#include "settings/areas/system/system_controls.h"
#include "settings/areas/timebase/timebase_controls.h"
#include "settings/areas/wfmmem/wfmmem_controls.h"
#include "storage/requests/request_attributes.h"

namespace orvista::ctrl {

// clang-format off
cEnumCtrl<eSaveFormatId> saveFormat({
    .group = Group::sys, .index = 39, .name = "saveFormat", .label = "Save Format",
    .allowed = {eSaveFormatId::setup, eSaveFormatId::bitmap8, eSaveFormatId::bitmap24, eSaveFormatId::png,
                eSaveFormatId::csv, eSaveFormatId::asciiXy, eSaveFormatId::multiChannel, eSaveFormatId::binary},
    .attributes = factoryDefaultOnly, .dependsOn = {&pwrState, &pwrAnalysisMode},
});
cEnumCtrl<eKivFormatId> kivFormat({
    .group = Group::sys, .index = 46, .name = "kivFormat", .label = "Kiv Format", .attributes = userChoice,
    .dependsOn = {&saveFormat, &chanOn, &digitalPod0State, &digitalPod1State},
});
cEnumCtrl<eSaveSegment> saveSegmentMode({
    .group = Group::sys, .index = 48, .name = "saveSegmentMode", .label = "Save Segment Mode",
    .attributes = userChoice, .dependsOn = {&segmentedState, &acqSegments},
});
cEnumCtrl<eState> autoIncrement({
    .group = Group::sys, .index = 40, .name = "autoIncrement", .label = "Auto Increment", .initial = eState::on,
    .attributes = userChoice, .dependsOn = {&saveRecallPath, &saveRecallReadDir, &saveRecallSelectFile},
});
cEnumCtrl<eDisplayArea> saveArea({
    .group = Group::sys, .index = 44, .name = "saveArea", .label = "Save Area", .attributes = userChoice,
    .dependsOn = {&saveFormat},
});
cEnumCtrl<ePalette> savePalette({
    .group = Group::sys, .index = 41, .name = "savePalette", .label = "Save Palette",
    .allowed = {ePalette::colour, ePalette::grey}, .attributes = userChoice, .dependsOn = {&saveFormat},
});
cEnumCtrl<eState> saveFactors({  // with a file that lists the instrument's settings
    .group = Group::sys, .index = 42, .name = "saveFactors", .label = "Save Factors", .attributes = userChoice,
    .dependsOn = {&saveFormat},
});
cEnumCtrl<eState> saveInvertGrat({
    .group = Group::sys, .index = 43, .name = "saveInvertGrat", .label = "Save Invert Grat", .attributes = userChoice,
    .dependsOn = {&saveFormat},
});
cEnumCtrl<eState> dataLengthMax({
    .group = Group::sys, .index = 24, .name = "dataLengthMax", .label = "Data Length Max",
});
cI32Ctrl dataLength({
    .group = Group::sys, .index = 25, .name = "dataLength", .label = "Data Length",
    .initial = 2000, .limits = {1, 2147483647, 1}, .digits = 8, .attributes = notRecalled | alwaysAdjustLimits,
    .dependsOn = {&dataLengthMax, &saveFormat, &acqPoints, &chanOn, &digitalYScale, {&funcOn, 0}, &wfmMemMasterState,
                  &wfmMemState, &runMode, &timeMode, &zoomMode},
});
cMntCtrl spoolDone({
    .group = Group::sys, .index = 20, .name = "spoolDone", .label = "Spool Done",
});
// clang-format on

}  // namespace orvista::ctrl
