// The automatic mask, and the polygons of the mask in use: so it is saved with the setup.
#include <array>
#include <atomic>
#include <cfloat>
#include <functional>
#include <utility>

#include "applications/mask_test/mask_settings.h"
#include "applications/mask_test/mask_test.h"
#include "controls/engine.h"
#include "hardware/records/signal_path.h"
#include "runtime/action_turn.h"
#include "runtime/hooks/hooks.h"
#include "runtime/os_threads.h"
#include "settings/channel/channel_controls.h"
#include "settings/display/display_controls.h"
#include "settings/mask/mask_controls.h"
#include "settings/power/power_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

struct tVertices {
    cF64Ctrl &x, &y;
};
// The region must lie between 0 and kMaskRegions - 1, as the table is read unchecked.
tVertices VerticesOf(int region) {
    const tVertices vertices[kMaskRegions] = {
        {MaskRegion0XVertices, MaskRegion0YVertices}, {MaskRegion1XVertices, MaskRegion1YVertices},
        {MaskRegion2XVertices, MaskRegion2YVertices}, {MaskRegion3XVertices, MaskRegion3YVertices},
        {MaskRegion4XVertices, MaskRegion4YVertices}, {MaskRegion5XVertices, MaskRegion5YVertices},
        {MaskRegion6XVertices, MaskRegion6YVertices}, {MaskRegion7XVertices, MaskRegion7YVertices},
    };
    return vertices[region];
}

// Only the vertices in use stand in setups.
void EffMaskRegionNumVertices(cCtrl& control) {
    // Both axes save the same number of entries, so each x keeps its y when a setup is read back.
    const tVertices vertices = VerticesOf(control.CurrentMux());
    vertices.x.SetSavedEntries(MaskRegionNumVertices);
    vertices.y.SetSavedEntries(MaskRegionNumVertices);
}

std::vector<tMaskRegion> RegionsInSettings() {
    std::vector<tMaskRegion> regions;
    // An empty region 0 means that there is no mask, whatever the others hold. Later gaps are
    // passed over and the rest keep their numbers: counts of 4, 0 and 3 give regions 0 and 2.
    if (MaskRegionNumVertices.Get(0) == 0) return regions;
    for (int number = 0; number < kMaskRegions; ++number) {
        const int count = MaskRegionNumVertices.Get(number);
        if (count == 0) continue;
        tMaskRegion region{number, {}, {}};
        const tVertices vertices = VerticesOf(number);
        for (int i = 0; i < count; ++i) {
            region.x.push_back(vertices.x.Get(i));
            region.y.push_back(vertices.y.Get(i));
        }
        regions.push_back(std::move(region));
    }
    return regions;
}

// The mask is being made: until it is there, the settings hold the one before.
std::atomic<bool> isAwaited = false;
std::function<void(const tMessage&)> tellWhoWantsIt;

void CancelAutoMask() {
    if (!isAwaited) return;
    // The path halts first, so no mask is finished while the request is withdrawn. With isAwaited
    // cleared, a maskTestAutoCreateDone that is already posted does nothing. The closing event is
    // sent as after a success, so that programs waiting for it go on.
    HaltSigPath();
    isAwaited = false;
    MaskTest().CancelAutoMask();
    tellWhoWantsIt({eMessage::automaskCanceled});
    hooks::remoteEvent(Happening::automaskDone);
}

// A setup, or the defaults, say what is tested.
void RclMaskTestAutoCreate(cCtrl&) {
    // Pressing the control is left to EffMaskTestAutoCreate; only a recall withdraws the request
    // here.
    if (CtrlSys().recalling) CancelAutoMask();
}

// The settings have another mask: by a setup, or by a default.
void EffMaskRegion(cCtrl&) {
    EndAcquisition();
    if (isAwaited) return;
    const std::vector<tMaskRegion> regions = RegionsInSettings();
    regions.empty() ? MaskTest().Clear() : void(MaskTest().SetRegions(regions));
    MaskTest().SetTitle(maskTitle);
    // Counts of the mask before say nothing of this one, so a test that is on starts them anew.
    if (maskTestState) maskTestResetStats.Set(quiet);
}

// --- Automatic mask

std::optional<ePersistMode> persistenceBefore;

// At 0.5 V per division the tolerance runs from 0 to 2 V in steps of 5 mV. An empty source takes
// the scale of the first channel.
void AdjMaskTestAutoVertVolt(cCtrl&) {
    const int channel = maskTestSrc.IsEmpty() ? 0 : IndexInKind(maskTestSrc);
    const double scale = chanScale[channel];
    maskTestAutoVertVolt.SetFormat(chanUnits[channel].Get());
    maskTestAutoVertVolt.SetLimits({0, 4 * scale, 0.01 * scale, 0.01 * scale});
}
void AdjMaskTestAutoHorzTime(cCtrl&) {
    maskTestAutoHorzTime.SetLimits({0, 4 * mainScale, 0.01 * mainScale, 0.01 * mainScale});
}

// The tolerances stay what they are.
void EffMaskTestAutoUnits(cCtrl&) {
    // A recall brings its own values, which a conversion would overwrite.
    if (CtrlSys().recalling || maskTestSrc.IsEmpty()) return;
    const double scale = chanScale[IndexInKind(maskTestSrc)];
    // The pair that comes into use is computed from the other: 1.25 V at 5 V per division become
    // 0.25 divisions.
    if (maskTestAutoUnits == eAutoUnits::divisions) {
        maskTestAutoVertDiv.Set(maskTestAutoVertVolt / scale);
        maskTestAutoHorzDiv.Set(maskTestAutoHorzTime / mainScale);
    } else {
        maskTestAutoVertVolt.Set(maskTestAutoVertDiv * scale);
        maskTestAutoHorzTime.Set(maskTestAutoHorzDiv * mainScale);
    }
}

// Four divisions each way, around the middle of the screen.
void PrepareAutoMaskWindow(int channel) {
    // With 1 V per division, an offset of 0.5 V, 1 us per division and no delay, the window goes
    // from -1.5 V to 2.5 V and from -2 us to 2 us.
    const double scale = chanScale[channel], offset = chanOffset[channel];
    maskTestBindY.Set(eState::off);
    maskTestX.Set(mainDelay - 2 * mainScale);
    maskTestDeltaX.Set(4 * mainScale);
    maskTestY1.Set(offset - 2 * scale);
    maskTestY2.Set(offset + 2 * scale);
}

void EffMaskTestAutoCreate(cCtrl&) {
    if (isAwaited) return hooks::showMessage({eMessage::automaskRuns});
    if (!CanTestMasks()) return;
    HaltSigPath();
    if (timeMode != eTimeMode::normal) {
        timeMode.Set(eTimeMode::normal);
        ResolveCtrlSys();  // the scales that it has now
    }
    if (maskTestSrc.IsEmpty() || timeMode != eTimeMode::normal) return hooks::showMessage({eMessage::notPossibleNow});

    const int channel = IndexInKind(maskTestSrc);
    PrepareAutoMaskWindow(channel);
    ResolveCtrlSys();  // the mask is made in this window, perhaps at once: a record may be complete already
    const bool inDivisions = maskTestAutoUnits == eAutoUnits::divisions;
    // RequestAutoMask takes seconds and volts, so divisions are converted with the present scales:
    // 0.25 divisions at 100 us become 25 us.
    MaskTest().RequestAutoMask(inDivisions ? maskTestAutoHorzDiv * mainScale : maskTestAutoHorzTime.Get(),
                               inDivisions ? maskTestAutoVertDiv * chanScale[channel] : maskTestAutoVertVolt.Get());
    // This is set before isAwaited, since whoever finds isAwaited set may call it.
    tellWhoWantsIt = hooks::messageLater();
    isAwaited = true;
    // A persistence that is already on stays, and persistenceBefore is left alone, so
    // RestorePersistence takes back only what was changed here.
    if (persistMode != ePersistMode::off) return;
    persistenceBefore = persistMode;
    persistMode.Set(ePersistMode::infinite);
}

void EffMaskTestAutoCreateDone(cCtrl&) {
    if (!isAwaited) return;  // it was cancelled meanwhile
    HaltSigPath();
    // The copy is made while isAwaited is still set, so EffMaskRegion leaves polygons alone that
    // are half copied. The flag is cleared before ClearMask below, which would otherwise report a
    // cancelled mask and send the closing event a second time.
    const bool hasMask = TakeMaskIntoSettings();
    isAwaited = false;
    if (hasMask) {
        maskTestState.Set(eState::on);
    } else {
        ClearMask();
        tellWhoWantsIt({eMessage::noAcquisition});
    }
    hooks::remoteEvent(Happening::automaskDone);
}

void EffMaskTestAutoCreateCancel(cCtrl&) {
    // ClearMask withdraws the request, but also ends the test and empties the mask, so the one
    // from before is not kept.
    if (isAwaited) ClearMask();
}

// clang-format off
cF64Ctrl::Definition Vertices(int index, const char* name, const char* label, const tUnit& format) {
    // The control itself stands for the region and one axis, and its mux index for the vertex.
    // DBL_MAX and DBL_MIN leave the coordinates practically unbounded, and 15 decimal digits are
    // what a double surely keeps.
    return {.group = Group::maskTest, .index = index, .name = name, .label = label,
            .limits = {-DBL_MAX, DBL_MAX, DBL_MIN, DBL_MIN}, .digits = 15, .format = format, .muxCount = kMaskVertices,
            .attributes = factoryDefaultOnly};
}

}  // namespace

cEnumCtrl<eAutoUnits> maskTestAutoUnits({
    .group = Group::maskTest, .index = 21, .name = "maskTestAutoUnits", .label = "Mask Test Auto Units",
    .onChange = EffMaskTestAutoUnits,
});
cF64Ctrl maskTestAutoVertDiv({
    .group = Group::maskTest, .index = 22, .name = "maskTestAutoVertDiv", .label = "Mask Test Auto Vert Div",
    .initial = 0.25, .limits = {0, 4, 0.01, 0.05}, .digits = 3, .format = divisions,
});
cF64Ctrl maskTestAutoHorzDiv({
    .group = Group::maskTest, .index = 23, .name = "maskTestAutoHorzDiv", .label = "Mask Test Auto Horz Div",
    .initial = 0.25, .limits = {0, 4, 0.01, 0.05}, .digits = 3, .format = divisions,
});
// The numbers fit 5 V per division: 20 V are 4 divisions and 1.25 V are 0.25.
// AdjMaskTestAutoVertVolt sets the limits from the scale of the channel.
cF64Ctrl maskTestAutoVertVolt({
    .group = Group::maskTest, .index = 24, .name = "maskTestAutoVertVolt", .label = "Mask Test Auto Vert Volt",
    .initial = 1.25, .limits = {0, 20, 0.001, 0.001}, .digits = 6, .format = volts,
    .dependsOn = {&maskTestSrc, &chanScale},
    .adjustLimits = AdjMaskTestAutoVertVolt,
});
cF64Ctrl maskTestAutoHorzTime({
    .group = Group::maskTest, .index = 25, .name = "maskTestAutoHorzTime", .label = "Mask Test Auto Horizontal Time",
    .initial = 25e-6, .limits = {0, 400e-6, 25e-6, 25e-6}, .digits = 6, .format = seconds, .dependsOn = {&mainScale},
    .adjustLimits = AdjMaskTestAutoHorzTime,
});
cMntCtrl maskTestAutoCreate({
    .group = Group::maskTest, .index = 26, .name = "maskTestAutoCreate", .label = "AutoMask",
    .recall = RclMaskTestAutoCreate, .onChange = EffMaskTestAutoCreate,
});
cMntCtrl maskTestAutoCreateDone({
    .group = Group::maskTest, .index = 27, .name = "maskTestAutoCreateDone", .label = "AutoMask Done",
    .onChange = EffMaskTestAutoCreateDone,
});
cMntCtrl maskTestAutoCreateCancel({
    .group = Group::maskTest, .index = 28, .name = "maskTestAutoCreateCancel",
    .label = "Mask Test Auto Create Cancel", .dependsOn = {&mainScale, &mainDelay},
    .onChange = EffMaskTestAutoCreateCancel,
});

cStringCtrl maskTitle({
    .group = Group::maskTest, .index = 36, .name = "maskTitle", .label = "Mask Title", .length = 46,
});
cEnumCtrl<int> MaskRegionSel({
    .group = Group::maskTest, .index = 35, .name = "MaskRegionSel", .label = "Mask Region", .count = kMaskRegions,
    .attributes = immediate,
});
// One count for each region; 0 leaves the region out of the mask. It says how many entries of the
// vertex controls below are valid, whatever the others still hold.
cI32Ctrl MaskRegionNumVertices({
    .group = Group::maskTest, .index = 37, .name = "MaskRegionNumVertices", .label = "Mask Region Vertices",
    .limits = {0, kMaskVertices, 1}, .digits = 4, .muxedBy = &MaskRegionSel, .muxCount = kMaskRegions,
    .attributes = noLimitMessage | muxedLimits, .onChange = EffMaskRegionNumVertices,
});
// The indices go in pairs, 38 + 2n for the x and 39 + 2n for the y of region n: region 3 has 44
// and 45.
cF64Ctrl MaskRegion0XVertices(Vertices(38, "MaskRegion0XVertices", "Mask Region 0 X-Vertices", seconds));
cF64Ctrl MaskRegion0YVertices(Vertices(39, "MaskRegion0YVertices", "Mask Region 0 Y-Vertices", volts));
cF64Ctrl MaskRegion1XVertices(Vertices(40, "MaskRegion1XVertices", "Mask Region 1 X-Vertices", seconds));
cF64Ctrl MaskRegion1YVertices(Vertices(41, "MaskRegion1YVertices", "Mask Region 1 Y-Vertices", volts));
cF64Ctrl MaskRegion2XVertices(Vertices(42, "MaskRegion2XVertices", "Mask Region 2 X-Vertices", seconds));
cF64Ctrl MaskRegion2YVertices(Vertices(43, "MaskRegion2YVertices", "Mask Region 2 Y-Vertices", volts));
cF64Ctrl MaskRegion3XVertices(Vertices(44, "MaskRegion3XVertices", "Mask Region 3 X-Vertices", seconds));
cF64Ctrl MaskRegion3YVertices(Vertices(45, "MaskRegion3YVertices", "Mask Region 3 Y-Vertices", volts));
cF64Ctrl MaskRegion4XVertices(Vertices(46, "MaskRegion4XVertices", "Mask Region 4 X-Vertices", seconds));
cF64Ctrl MaskRegion4YVertices(Vertices(47, "MaskRegion4YVertices", "Mask Region 4 Y-Vertices", volts));
cF64Ctrl MaskRegion5XVertices(Vertices(48, "MaskRegion5XVertices", "Mask Region 5 X-Vertices", seconds));
cF64Ctrl MaskRegion5YVertices(Vertices(49, "MaskRegion5YVertices", "Mask Region 5 Y-Vertices", volts));
cF64Ctrl MaskRegion6XVertices(Vertices(50, "MaskRegion6XVertices", "Mask Region 6 X-Vertices", seconds));
cF64Ctrl MaskRegion6YVertices(Vertices(51, "MaskRegion6YVertices", "Mask Region 6 Y-Vertices", volts));
cF64Ctrl MaskRegion7XVertices(Vertices(52, "MaskRegion7XVertices", "Mask Region 7 X-Vertices", seconds));
cF64Ctrl MaskRegion7YVertices(Vertices(53, "MaskRegion7YVertices", "Mask Region 7 Y-Vertices", volts));
// A single control stands behind all polygons, so that EffMaskRegion takes them as one mask
// instead of vertex by vertex.
cMntCtrl maskRegion({
    .group = Group::maskTest, .index = 54, .name = "maskRegion", .label = "Mask Region",
    .dependsOn = {&maskTestState, &MaskRegionNumVertices,
                  &MaskRegion0XVertices, &MaskRegion0YVertices, &MaskRegion1XVertices, &MaskRegion1YVertices,
                  &MaskRegion2XVertices, &MaskRegion2YVertices, &MaskRegion3XVertices, &MaskRegion3YVertices,
                  &MaskRegion4XVertices, &MaskRegion4YVertices, &MaskRegion5XVertices, &MaskRegion5YVertices,
                  &MaskRegion6XVertices, &MaskRegion6YVertices, &MaskRegion7XVertices, &MaskRegion7YVertices},
    .onChange = EffMaskRegion,
});
// clang-format on

bool IsAutoMaskAwaited() {
    return isAwaited;
}

void AwaitAutoMask() {
    // The mask arrives through another action, EffMaskTestAutoCreateDone, which needs its turn
    // while this one waits.
    const Os::cLetOthersAct others;
    // The wait also ends when no turn could be given, when it is in vain or when the sleep is
    // broken off, so a caller has to ask IsAutoMaskAwaited afterwards.
    while (others && isAwaited && !others.IsInVain())
        if (!Os::Sleep(std::chrono::milliseconds(2))) return;
}

// Regions fill the controls from 0 on by their place in the list, not by their own number, so
// region 0 is in use whenever there is a mask, as RegionsInSettings requires. Numbers 0 and 2 land
// in 0 and 1.
bool TakeMaskIntoSettings() {
    const std::vector<tMaskRegion> regions = MaskTest().Regions();
    maskTitle.Set(MaskTest().Title());
    for (int number = 0; number < kMaskRegions; ++number) {
        const bool isUsed = number < int(regions.size());
        MaskRegionNumVertices.Set(isUsed ? int(regions[number].x.size()) : 0, number);
        if (!isUsed) continue;
        const tVertices vertices = VerticesOf(number);
        for (int i = 0; i < int(regions[number].x.size()); ++i) {
            vertices.x.Set(regions[number].x[i], i);
            vertices.y.Set(regions[number].y[i], i);
        }
    }
    return !regions.empty();
}

void ClearMask() {
    // The request is withdrawn first; otherwise an automatic mask could still arrive after the
    // clearing.
    CancelAutoMask();
    EndAcquisition();
    MaskTest().Clear();
    maskTestState.Set(eState::off);
    maskTitle.SetToDefault();
    for (int region = 0; region < kMaskRegions; ++region) MaskRegionNumVertices.SetToDefault(region);
}

bool CanTestMasks() {
    if (pwrState) hooks::showMessage({eMessage::powerAnalysisRuns});
    return !pwrState;
}

void RestorePersistence() {
    // The exchange empties what was kept: a second call does nothing, and a mode chosen after the
    // first is not overwritten.
    if (persistenceBefore) persistMode.Set(*std::exchange(persistenceBefore, std::nullopt));
}

}  // namespace orvista::ctrl
