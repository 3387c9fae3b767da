#include "settings/wfmmem/wfmmem_controls.h"

#include <limits>

#include "settings/channel/channel_controls.h"
#include "settings/math/math_controls.h"
#include "settings/timebase/timebase_controls.h"

namespace orvista::ctrl {

namespace {

constexpr Limits anyNumber{std::numeric_limits<double>::lowest(), std::numeric_limits<double>::max()};

void AdjWfmMemYRange(cCtrl& control) {
    constexpr int screenDivisions = 8;
    wfmMemYRange[control.Unit()].Pin(screenDivisions * wfmMemYScale[control.Unit()]);
}

}  // namespace

// clang-format off
cEnumCtrl<eState> wfmMemMasterState({
    .group = Group::wfmMemSystem, .index = 0, .name = "wfmMemMasterState", .label = "Wfm Mem Master State",
    .dependsOn = {&timeMode},
});
cEnumCtrl<eWfmMemSel> wfmMemSel({
    .group = Group::wfmMemSystem, .index = 1, .name = "wfmMemSel", .label = "Wfm Mem Sel", .initial = eWfmMemSel::r1,
    .mayBeEmpty = true,
});
cEnumCtrl<eChanId> wfmMemSrc({
    .group = Group::wfmMemSystem, .index = 2, .name = "wfmMemSrc", .label = "Wfm Mem Src", .initial = eChanId::ch1,
    .allowed = kAnalogSources | cSourceSet{eChanId::f1}, .mayBeEmpty = true,
    .dependsOn = {&chanOn, {&funcOn, 0}, &wfmMemLoaded, {&funcOp, 0}},
});
cEnumCtrl<eChanId> wfmMemFileSaveSrc({
    .group = Group::wfmMemSystem, .index = 3, .name = "wfmMemFileSaveSrc", .label = "Wfm Mem File Save Src",
    .initial = eChanId::ch1, .allowed = kAnalogSources | kReferences | cSourceSet{eChanId::f1}, .mayBeEmpty = true,
    .dependsOn = {&chanOn, {&funcOn, 0}, &wfmMemLoaded, {&funcOp, 0}},
});
cMntCtrl wfmMemLoadMem({
    .group = Group::wfmMemSystem, .index = 4, .name = "wfmMemLoadMem", .label = "Wfm Mem Load Mem",
});
cEnumCtrl<eWfmMemSel> wfmMemLoadFileMemSel({
    .group = Group::wfmMemSystem, .index = 5, .name = "wfmMemLoadFileMemSel", .label = "Wfm Mem Load File Mem Sel",
    .initial = eWfmMemSel::r1, .mayBeEmpty = true,
});
cEnumCtrl<eState> wfmMemInfoEnable({
    .group = Group::wfmMemSystem, .index = 6, .name = "wfmMemInfoEnable", .label = "Wfm Mem Info Enable",
    .initial = eState::on,
});
cMntCtrl wfmMemClearAll({
    .group = Group::wfmMemSystem, .index = 7, .name = "wfmMemClearAll", .label = "Wfm Mem Clear All",
});
PerMemory<cEnumCtrl<eState>> wfmMemState({
    .group = Group::wfmMem1, .index = 0, .name = "wfmMem#State", .label = "Wfm Mem # State",
    .dependsOn = {&wfmMemMasterState},
});
PerMemory<cMntCtrl> wfmMemClear({
    .group = Group::wfmMem1, .index = 1, .name = "wfmMem#Clear", .label = "Wfm Mem # Clear",
});
PerMemory<cEnumCtrl<eState>> wfmMemLoaded({
    .group = Group::wfmMem1, .index = 2, .name = "wfmMem#Loaded", .label = "Wfm Mem # Loaded", .values = yesNoValues,
    .attributes = notRecalled | recalledAtPowerOn,
});
PerMemory<cStringCtrl> wfmMemLabel({
    .group = Group::wfmMem1, .index = 3, .name = "wfmMem#Label", .label = "Wfm Mem # Label",
    .initial = {"REF1", "REF2", "REF3", "REF4"}, .length = 10,
});
PerMemory<cEnumCtrl<eBaseUnits>> wfmMemYUnits({
    .group = Group::wfmMem1, .index = 4, .name = "wfmMem#YUnits", .label = "Wfm Mem # Y Units",
    .initial = eBaseUnits::volt,
});
PerMemory<cEnumCtrl<eState>> wfmMemYVernier({
    .group = Group::wfmMem1, .index = 5, .name = "wfmMem#YVernier", .label = "Wfm Mem # Y Vernier",
});
PerMemory<cF64Ctrl> wfmMemYScale({
    .group = Group::wfmMem1, .index = 6, .name = "wfmMem#YScale", .label = "Wfm Mem # Y Scale", .initial = 5.0,
    .limits = {0.001, 5, 0.001}, .digits = 3, .format = volts,
    .dependsOn = {&wfmMemLoadMem, &wfmMemState, &wfmMemYUnits},
});
PerMemory<cF64Ctrl> wfmMemYRange({
    .group = Group::wfmMem1, .index = 7, .name = "wfmMem#YRange", .label = "Wfm Mem # Y Range", .initial = 40.0,
    .limits = {0.008, 40, 0.001}, .digits = 3, .format = volts, .attributes = notRecalled,
    .dependsOn = {&wfmMemYScale, &wfmMemYUnits},
    .adjustLimits = AdjWfmMemYRange,
});
PerMemory<cF64Ctrl> wfmMemYOffset({
    .group = Group::wfmMem1, .index = 8, .name = "wfmMem#YOffset", .label = "Wfm Mem # Y Offset",
    .limits = {-75, 75, 0.0001}, .digits = 6, .format = volts,
    .dependsOn = {&wfmMemYScale, &wfmMemYUnits, &configTimeMode},
});
PerMemory<cMntCtrl> wfmMemYConfig({
    .group = Group::wfmMem1, .index = 9, .name = "wfmMem#YConfig", .label = "Wfm Mem # Y Config",
    .dependsOn = {&wfmMemMasterState, &wfmMemState, &wfmMemYRange, &wfmMemYScale, &wfmMemYOffset},
});
PerMemory<cEnumCtrl<eBaseUnits>> wfmMemXUnits({
    .group = Group::wfmMem1, .index = 10, .name = "wfmMem#XUnits", .label = "Wfm Mem # X Units",
    .initial = eBaseUnits::second,
});
PerMemory<cF64Ctrl> wfmMemXScale({
    .group = Group::wfmMem1, .index = 11, .name = "wfmMem#XScale", .label = "Wfm Mem # X Scale", .initial = 1e-4,
    .limits = {5e-10, 50.0, 2.5e-10}, .digits = 4, .format = seconds,
    .dependsOn = {&configTimeMode, &mainScale, &wfmMemLockTime, &wfmMemXUnits},
});
PerMemory<cF64Ctrl> wfmMemXRange({
    .group = Group::wfmMem1, .index = 12, .name = "wfmMem#XRange", .label = "Wfm Mem # X Range", .initial = 0.001,
    .limits = anyNumber, .digits = 4, .format = seconds, .attributes = notRecalled,
    .dependsOn = {&wfmMemXUnits},
});
PerMemory<cF64Ctrl> wfmMemXPosition({
    .group = Group::wfmMem1, .index = 13, .name = "wfmMem#XPosition", .label = "Wfm Mem # X Position",
    .limits = {-1.25e-4, 500.0, 2e-11, 1e-7}, .digits = 15, .format = seconds,
    .dependsOn = {&configTimeMode, &mainScale, &mainDelay, &wfmMemLockTime, &wfmMemXUnits},
});
PerMemory<cF64Ctrl> wfmMemXSkew({
    .group = Group::wfmMem1, .index = 14, .name = "wfmMem#XSkew", .label = "Wfm Mem # X Skew",
    .limits = {-1.25e-4, 500, 2e-11, 1e-7}, .digits = 15, .format = seconds,
    .dependsOn = {&wfmMemXRange, &wfmMemXScale, &wfmMemXPosition, &wfmMemXUnits, &zoomMode, &dlydScale},
});
PerMemory<cMntCtrl> wfmMemXConfig({
    .group = Group::wfmMem1, .index = 15, .name = "wfmMem#XConfig", .label = "Wfm Mem # X Config",
    .dependsOn = {&wfmMemMasterState, &wfmMemState, &wfmMemXRange, &wfmMemXScale, &wfmMemXPosition, &wfmMemXSkew,
                  &calcDlyd, &configTimeMode, &timeRef},
});
// clang-format on

}  // namespace orvista::ctrl
