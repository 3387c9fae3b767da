// What single operators of the math functions need: spectrum, filters, trend, bus plots, Ax + B.
#include <cfloat>

#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"

namespace orvista::ctrl {

// clang-format off
PerFunction<cEnumCtrl<eFftWinType>> funcFftWindow({
    .group = Group::func1, .index = 7, .name = "func#FftWindow", .label = "Function # FFT Window",
    .initial = eFftWinType::hanning,
});
PerFunction<cF64Ctrl> funcFftSpan({
    .group = Group::func1, .index = 8, .name = "func#FftSpan", .label = "Function # FFT Span",
    .initial = 100e3, .limits = {1, 1e11, 1, 1}, .digits = 3, .format = hertz,
    .dependsOn = {&funcOn, &funcAutoscaleDone, &funcPreset, &funcLockFreq, &measSampleRate},
});
PerFunction<cF64Ctrl> funcFftCenter({
    .group = Group::func1, .index = 9, .name = "func#FftCenter", .label = "Function # FFT Center",
    .initial = 50e3, .limits = {0, 25e9}, .digits = 5, .format = hertz,
    .dependsOn = {&funcFftSpan, &funcAutoscaleDone, &funcPreset, &funcLockFreq},
});
PerFunction<cEnumCtrl<eFftVertType>> funcFftVertType({
    .group = Group::func1, .index = 10, .name = "func#FftVertType", .label = "Function # FFT Vert Type",
});
PerFunction<cF64Ctrl> funcFftResolution({
    .group = Group::func1, .index = 11, .name = "func#FftResolution", .label = "Function # FFT Resolution",
    .limits = {0, DBL_MAX, 1e-6}, .digits = 3, .format = hertz, .attributes = notRecalled | adjustOnly,
});
PerFunction<cEnumCtrl<eState>> funcLockFreq({  // span and center follow the sample rate
    .group = Group::func1, .index = 29, .name = "func#LockFreq", .label = "Function # Lock Freq",
    .initial = eState::on,
});

PerFunction<cF64Ctrl> funcLowPassBw({
    .group = Group::func1, .index = 13, .name = "func#LowPassBw", .label = "Function # Low Pass Bw",
    .initial = 1.0, .limits = {1, 1e9, 1, 1}, .digits = 2, .format = hertz,
});
PerFunction<cF64Ctrl> funcHighPassBw({
    .group = Group::func1, .index = 14, .name = "func#HighPassBw", .label = "Function # High Pass Bw",
    .initial = 1.0, .limits = {1, 1e9, 1, 1}, .digits = 2, .format = hertz,
});
PerFunction<cF64Ctrl> funcOffsetCorrect({
    .group = Group::func1, .index = 16, .name = "func#OffsetCorrect", .label = "Function # Offset Correct",
    .limits = {-DBL_MAX, DBL_MAX}, .digits = 6, .format = volts, .dependsOn = {&funcSrc1, {&chanOffset, everyUnit}},
});

PerFunction<cEnumCtrl<eMeasType>> funcMeasTrend({
    .group = Group::func1, .index = 15, .name = "func#MeasTrend", .label = "Function # Meas Trend",
    .initial = eMeasType::frequency, .dependsOn = {&pwrSweepIsRunning, &pwrSweepCompleted},
});
PerFunction<cMntCtrl> funcMlogClear({
    .group = Group::func1, .index = 17, .name = "func#MlogClear", .label = "Function # Mlog Clear",
});
PerFunction<cUi32Ctrl> funcMlogMaxLength({
    .group = Group::func1, .index = 18, .name = "func#MlogMaxLength", .label = "Function # Mlog Max Length",
    .initial = 640, .limits = {1, 10000, 1}, .digits = 5,
});
PerFunction<cF64Ctrl> funcMlogMinTime({
    .group = Group::func1, .index = 19, .name = "func#MlogMinTime", .label = "Function # Mlog Min Time",
    .limits = {0, 100, 0.1}, .digits = 3, .format = seconds,
});

PerFunction<cF64Ctrl> funcPlotBusYOrg({
    .group = Group::func1, .index = 20, .name = "func#PlotBusYOrg", .label = "Function # Plot Bus Y-Org",
    .limits = {-1000, 1000, 0.001}, .digits = 3, .format = volts, .dependsOn = {&funcPlotBusYUnits},
});
PerFunction<cF64Ctrl> funcPlotBusYinc({
    .group = Group::func1, .index = 21, .name = "func#PlotBusYinc", .label = "Function # Plot Bus Y-Inc",
    .initial = 0.001, .limits = {0.0001, 1000, 0.0001}, .digits = 3, .format = volts,
    .dependsOn = {&funcPlotBusYUnits},
});
PerFunction<cEnumCtrl<eBaseUnits>> funcPlotBusYUnits({
    .group = Group::func1, .index = 22, .name = "func#PlotBusYUnits", .label = "Function # Plot Bus Y-Units",
    .initial = eBaseUnits::volt,
});
PerFunction<cEnumCtrl<eChanId>> funcPlotBusClock({
    .group = Group::func1, .index = 23, .name = "func#PlotBusClock", .label = "Function # Plot Bus Clock",
    .initial = eChanId::d0, .mayBeEmpty = true,
});
PerFunction<cEnumCtrl<eSlope>> funcPlotBusSlope({
    .group = Group::func1, .index = 24, .name = "func#PlotBusSlope", .label = "Function # Plot Bus Slope",
    .initial = eSlope::positive,
});

PerFunction<cF64Ctrl> funcLinearGain({
    .group = Group::func1, .index = 25, .name = "func#LinearGain", .label = "Function # Linear Gain",
    .initial = 1.0, .limits = {0.0001, 1000, 0.0001}, .digits = 3,
});
PerFunction<cF64Ctrl> funcLinearOffset({
    .group = Group::func1, .index = 26, .name = "func#LinearOffset", .label = "Function # Linear Offset",
    .limits = {-1000, 1000, 0.001}, .digits = 3,
});
// clang-format on

}  // namespace orvista::ctrl
