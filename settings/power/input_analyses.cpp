// Power quality, harmonics, efficiency and inrush current: what a supply takes from the line.
#include "analysis/power/harmonics_table.h"
#include "settings/power/power_controls.h"

namespace orvista::ctrl {

// clang-format off
cI32Ctrl pwrQualityCycles({
    .group = Group::power, .index = 6, .name = "pwrQualityCycles", .label = "Power Quality Cycles",
    .initial = 2, .limits = {1, 100, 1, 1},
});
// The range goes by the order of eMeasType, so a type inserted between the two ends becomes a
// choice here as well.
cEnumCtrl<eMeasType> pwrQualityMeas({
    .group = Group::power, .index = 14, .name = "pwrQualityMeas", .label = "Power Quality Meas",
    .initial = eMeasType::powerFactor, .values = powerMeasTypeValues,
    .allowed = cSet<eMeasType>::Range(eMeasType::powerFactor, eMeasType::phaseAngle),
});
// The time needed follows from the line: 20 cycles last 0.4 s at 50 Hz, but 0.05 s at 400 Hz.
cI32Ctrl pwrHarmonicsCycles({
    .group = Group::power, .index = 7, .name = "pwrHarmonicsCycles", .label = "Power Harmonics Cycles",
    .initial = 20, .limits = {5, 100, 1, 1},
});
cEnumCtrl<ePwrLineFreq> pwrLineFreq({
    .group = Group::power, .index = 15, .name = "pwrLineFreq", .label = "Power Line Frequency",
});
cEnumCtrl<ePwrHarmonicsStd> pwrHarmonicsStd({
    .group = Group::power, .index = 16, .name = "pwrHarmonicsStd", .label = "Power Harmonics Standard",
});
cEnumCtrl<ePwrHarmonicsDisp> pwrHarmonicsDisp({
    .group = Group::power, .index = 17, .name = "pwrHarmonicsDisp", .label = "Power Harmonics Display",
    .initial = ePwrHarmonicsDisp::table,
});
// The selection is passed on to the results, so that the table's row follows the setting.
// noLimitMessage, since running into the first or last row while scrolling is nothing to report.
cI32Ctrl pwrHarmonicsIndex({
    .group = Group::power, .index = 53, .name = "pwrHarmonicsIndex", .label = "Power Harmonics Index",
    .initial = 1, .limits = {1, 40, 1, 1}, .digits = 2, .attributes = noLimitMessage,
    .onChange = [](cCtrl&) { ListerPwrResults().SetSelectedRow(pwrHarmonicsIndex); },
});
cI32Ctrl pwrEffCycles({
    .group = Group::power, .index = 8, .name = "pwrEffCycles", .label = "Power Efficiency Cycles",
    .initial = 2, .limits = {1, 100, 1, 1},
});
// In seconds: from 5 ns to 20 s, at first 100 ms.
cF64Ctrl pwrEffDuration({
    .group = Group::power, .index = 9, .name = "pwrEffDuration", .label = "Power Eff Duration",
    .initial = 0.1, .limits = {5e-9, 20, 1e-9, 1e-9}, .digits = 3, .format = seconds,
});
// FillPowerParameters turns this into two flags, whether the input and whether the output is DC.
// The initial acToDc means an AC input and a DC output.
cEnumCtrl<ePwrIo> pwrEffIo({
    .group = Group::power, .index = 10, .name = "pwrEffIo", .label = "Power Efficiency Input/Output",
    .initial = ePwrIo::acToDc,
});
cF64Ctrl pwrInrushExp({
    .group = Group::power, .index = 26, .name = "pwrInrushExp", .label = "Power Inrush Expected Current",
    .initial = 35, .limits = {0.1, 500, 0.01, 0.01}, .digits = 3, .format = amperes,
});
// Peak to peak, not RMS: a sine of 230 V RMS needs about 650 V here, well within the upper limit
// of 2000.
cF64Ctrl pwrInrushMaxVolt({
    .group = Group::power, .index = 27, .name = "pwrInrushMaxVolt", .label = "Power Inrush Maximum Voltage",
    .initial = 40, .limits = {1, 2000, 0.1, 0.1}, .digits = 3, .format = eBaseUnits::voltPeakToPeak,
});
// clang-format on

}  // namespace orvista::ctrl
