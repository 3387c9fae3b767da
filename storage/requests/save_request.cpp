// What is saved, and how.
#include <algorithm>

#include "applications/mask_test/mask_test.h"
#include "hardware/records/waveform_buffers.h"
#include "hardware/records/waveform_fill.h"
#include "runtime/hooks/hooks.h"
#include "runtime/path_names.h"
#include "runtime/storage_table.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/display/display_controls.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"
#include "settings/system/system_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "storage/file_format.h"
#include "storage/requests/file_browser.h"
#include "storage/requests/request_attributes.h"
#include "storage/requests/save_and_recall.h"
#include "storage/saved_waveforms.h"

namespace orvista::ctrl {

namespace {

void IniSaveFormat(cCtrl&) {
    saveFormat.OfferOnly(SavedFormats());
    saveFormat.AllowOnly(AvailableFormats());
}
void AdjSaveFormat(cCtrl&) {
    saveFormat.AllowOnly(AvailableFormats());
}

void EffSaveFormat(cCtrl&) {
    NotePictureFormat();
    EnterFolderOf(FormatOf(saveFormat));
}

eFileKind SavedKind() {
    return FormatOf(saveFormat).kind;
}

// A file that was chosen is replaced.
void AdjAutoIncrement(cCtrl&) {
    autoIncrement.AllowAll();
    if (GetFileBrowser().list.GetEntry(saveRecallSelectFile).IsFile()) autoIncrement.Forbid(eState::on);
}

void AdjSaveSegmentMode(cCtrl&) {
    const bool hasSegments = segmentedState != eSegmentedMode::off && acqSegments >= 1;
    saveSegmentMode.AllowOnly(hasSegments ? cSet<eSaveSegment>{eSaveSegment::current, eSaveSegment::all}
                                          : cSet<eSaveSegment>{eSaveSegment::current});
}

void AdjSaveArea(cCtrl&) {
    saveArea.AllowOnly({SavedKind() == eFileKind::image ? eDisplayArea::screen : eDisplayArea::graticule});
}

void AdjSaveFactors(cCtrl&) {
    saveFactors.AllowAll();
    if (SavedKind() == eFileKind::whole) saveFactors.Forbid(eState::on);
}

void AdjSaveInvertGrat(cCtrl&) {
    saveInvertGrat.AllowAll();
    if (SavedKind() != eFileKind::image) saveInvertGrat.Forbid(eState::on);
}

// As many points as the longest shown signal has; those of a stopped record, where the format takes them. While a
// new record is awaited, the last one's count.
void AdjDataLength(cCtrl&) {
    constexpr int fewest = 100;
    int most = 0;
    const bool isDeep = IsStoppedRecordViewable() && FormatOf(saveFormat).isDeep;
    for (const eChanId source : SignalSources().displayed.Get())
        most = std::max({most, GetShownPoints(source), isDeep ? GetMeasRecordLength(source, eWindow::main) : 0});
    if (most == 0) return;
    most = std::max(most, fewest);
    dataLength.SetRange(dataLengthMax ? most : fewest, most);
}

void AdjKivFormat(cCtrl&) {
    kivFormat.AllowOnly(saveFormat == eSaveFormatId::kiv ? KivFormatsOfShown() : cSet{eKivFormatId::standard});
}

// After a job: its file is in the lists, and the next one gets a new name.
void EffSpoolDone(cCtrl&) {
    hooks::showCancelMenu(false);
    MaskTest().FileIsWritten();
    const std::string next = BuildSavePath().path;
    if (next.empty()) return;
    RefreshBrowsers(SplitPath(next).folder);
    if (autoIncrement == eState::on && IsUserVolume(next)) newFile.Set(std::string(GetBaseName(next)));
}

}  // namespace

// clang-format off
cEnumCtrl<eSaveFormatId> saveFormat({
    .group = Group::sys, .index = 39, .name = "saveFormat", .label = "Save Format",
    .attributes = factoryDefaultOnly, .dependsOn = {&pwrState, &pwrAnalysisMode, &listerDisplay, &timeMode},
    .initialise = IniSaveFormat, .adjustLimits = AdjSaveFormat,
    .onChange = EffSaveFormat,
});
cEnumCtrl<eKivFormatId> kivFormat({
    .group = Group::sys, .index = 46, .name = "kivFormat", .label = "Kiv Format", .attributes = userChoice,
    .dependsOn = {&saveFormat, &chanOn, &digitalPod0State, &digitalPod1State},
    .adjustLimits = AdjKivFormat,
});
cEnumCtrl<eSaveSegment> saveSegmentMode({
    .group = Group::sys, .index = 48, .name = "saveSegmentMode", .label = "Save Segment Mode",
    .attributes = userChoice, .dependsOn = {&segmentedState, &acqSegments},
    .adjustLimits = AdjSaveSegmentMode,
});
cEnumCtrl<eState> autoIncrement({
    .group = Group::sys, .index = 40, .name = "autoIncrement", .label = "Auto Increment", .initial = eState::on,
    .attributes = userChoice, .dependsOn = {&saveRecallPath, &saveRecallReadDir, &saveRecallSelectFile},
    .adjustLimits = AdjAutoIncrement,
});
cEnumCtrl<eDisplayArea> saveArea({
    .group = Group::sys, .index = 44, .name = "saveArea", .label = "Save Area", .attributes = userChoice,
    .dependsOn = {&saveFormat},
    .adjustLimits = AdjSaveArea,
});
cEnumCtrl<ePalette> savePalette({
    .group = Group::sys, .index = 41, .name = "savePalette", .label = "Save Palette",
    .allowed = {ePalette::colour, ePalette::grey}, .attributes = userChoice, .dependsOn = {&saveFormat},
});
cEnumCtrl<eState> saveFactors({  // with a file that lists the instrument's settings
    .group = Group::sys, .index = 42, .name = "saveFactors", .label = "Save Factors", .attributes = userChoice,
    .dependsOn = {&saveFormat},
    .adjustLimits = AdjSaveFactors,
});
cEnumCtrl<eState> saveInvertGrat({
    .group = Group::sys, .index = 43, .name = "saveInvertGrat", .label = "Save Invert Grat", .attributes = userChoice,
    .dependsOn = {&saveFormat},
    .adjustLimits = AdjSaveInvertGrat,
});
cEnumCtrl<eState> dataLengthMax({
    .group = Group::sys, .index = 24, .name = "dataLengthMax", .label = "Data Length Max",
});
cI32Ctrl dataLength({
    .group = Group::sys, .index = 25, .name = "dataLength", .label = "Data Length",
    .initial = 2000, .limits = {1, 2147483647, 1}, .digits = 8, .attributes = notRecalled | alwaysAdjustLimits,
    .dependsOn = {&dataLengthMax, &saveFormat, &acqPoints, &chanOn, &digitalYScale, {&funcOn, 0}, &wfmMemMasterState,
                  &wfmMemState, &runMode, &timeMode, &zoomMode},
    .adjustLimits = AdjDataLength,
});
cMntCtrl spoolDone({
    .group = Group::sys, .index = 20, .name = "spoolDone", .label = "Spool Done",
    .onlyWhenSet = true, .onChange = EffSpoolDone,
});
// clang-format on

}  // namespace orvista::ctrl
