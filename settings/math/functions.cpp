#include <cfloat>

#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/digital/digital_controls.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"

namespace orvista::ctrl {

namespace {

constexpr Limits computed{-DBL_MAX, DBL_MAX};  // the operator and the sources decide

void AdjFuncRange(cCtrl& control) {
    constexpr int screenDivisions = 8;
    funcRange[control.Unit()].Pin(screenDivisions * funcScale[control.Unit()]);
}

}  // namespace

// clang-format off
PerFunction<cEnumCtrl<eState>> funcOn({
    .group = Group::func1, .index = 0, .name = "func#On", .label = "Function # On", .dependsOn = {&timeMode},
});
PerFunction<cEnumCtrl<eFiltType>> funcOp({
    .group = Group::func1, .index = 1, .name = "func#Op", .label = "Function # Operator",
    .dependsOn = {&pwrState, &pwrSweepIsRunning, &pwrSweepCompleted, &pwrAnalysisMode, &menu},
});
PerFunction<cEnumCtrl<eChanId>> funcSrc1({
    .group = Group::func1, .index = 2, .name = "func#Src1", .label = "Function # Source 1", .initial = eChanId::ch1,
    .dependsOn = {&funcOp},
});
PerFunction<cEnumCtrl<eChanId>> funcSrc2({
    .group = Group::func1, .index = 3, .name = "func#Src2", .label = "Function # Source 2", .initial = eChanId::ch2,
    .mayBeEmpty = true, .dependsOn = {&funcOp, &funcMeasTrend},
});
PerFunction<cF64Ctrl> funcScale({
    .group = Group::func1, .index = 4, .name = "func#Scale", .label = "Function # Scale",
    .initial = 1.0, .limits = computed, .digits = 3, .format = voltsPerDivision,
    .dependsOn = {&funcOn, &funcOp, &funcSrc1, &funcSrc2, &funcAutoscaleDone, &funcMeasTrend, &funcFftVertType,
                  &funcPlotBusYinc, &funcPlotBusYUnits, &mainScale, &digitalBus1BitState, &digitalBus2BitState},
});
PerFunction<cF64Ctrl> funcOffset({
    .group = Group::func1, .index = 5, .name = "func#Offset", .label = "Function # Offset",
    .limits = computed, .digits = 6, .format = volts,
    .dependsOn = {&funcOn, &funcOp, &funcSrc1, &funcSrc2, &funcScale, &funcAutoscaleDone, &funcMeasTrend,
                  &funcPlotBusYUnits, &configTimeMode, {&chanOffset, everyUnit}, &mainScale},
});
PerFunction<cF64Ctrl> funcRange({
    .group = Group::func1, .index = 28, .name = "func#Range", .label = "Function # Range",
    .initial = 8.0, .limits = computed, .digits = 3, .format = volts,
    .attributes = notRecalled | adjustOnly | noLimitMessage, .dependsOn = {&funcScale},
    .adjustLimits = AdjFuncRange,
});
PerFunction<cEnumCtrl<eState>> funcVernier({
    .group = Group::func1, .index = 31, .name = "func#Vernier", .label = "Function # Vernier",
});
PerFunction<cStringCtrl> funcLabel({
    .group = Group::func1, .index = 27, .name = "func#Label", .label = "Function # Label",
    .initial = {"F1", "F2", "F3", "F4"},
    .characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_~!#-+:./\\ ", .length = 11,
});

PerFunction<cMntCtrl> funcInstall({
    .group = Group::func1, .index = 6, .name = "func#Install", .label = "Function # Install",
    .dependsOn = {&funcOn, &funcOp, &funcSrc1, &funcSrc2, &funcScale, &funcOffset, &funcPreset, &funcFftWindow,
                  &funcFftSpan, &funcFftCenter, &funcFftVertType, &funcLowPassBw, &funcHighPassBw, &funcLinearGain,
                  &funcLinearOffset, &funcMeasTrend, &funcOffsetCorrect, &funcMlogMaxLength, &funcMlogMinTime,
                  &funcPlotBusYOrg, &funcPlotBusYinc, &funcPlotBusClock, &funcPlotBusSlope,
                  {&chanPClampVolt, everyUnit}, {&chanNClampVolt, everyUnit}, {&chanProbeAtten, everyUnit},
                  {&chanTesselClampState, everyUnit}},
});
PerFunction<cMntCtrl> funcConfigX({
    .group = Group::func1, .index = 32, .name = "func#ConfigX", .label = "Function # Config X",
    .dependsOn = {&configTimeMode, &calcMain, &calcDlyd, &funcInstall},
});
PerFunction<cMntCtrl> funcPreset({
    .group = Group::func1, .index = 30, .name = "func#Preset", .label = "Function # Preset",
});
PerFunction<cMntCtrl> funcAutoscaleDone({
    .group = Group::func1, .index = 12, .name = "func#AutoscaleDone", .label = "Function # Autoscale Done",
});
PerFunction<cEnumCtrl<eMathErrorMsg>> funcErrorMsg({
    .group = Group::func1, .index = 33, .name = "func#ErrorMsg", .label = "Function # Error Message",
    .attributes = notRecalled,
});
// clang-format on

}  // namespace orvista::ctrl
