// Slew rate, modulation and losses of the switching device.
#include "controls/engine.h"
#include "settings/math/math_controls.h"
#include "settings/power/power_controls.h"

namespace orvista::ctrl {

namespace {

// The initial value of pwrModulationType has to be in this set. The chosen type goes to
// funcMeasTrend[0] unchanged, so a type added here must suit that control as well.
constexpr cSet<eMeasType> trendTypes{
    eMeasType::frequency, eMeasType::period, eMeasType::positiveWidth, eMeasType::negativeWidth, eMeasType::dutyCycle,
    eMeasType::average,   eMeasType::rmsAc,  eMeasType::riseTime,      eMeasType::fallTime,      eMeasType::ratio};

void EffPwrModulationType(cCtrl&) {
    // Choosing the period, for example, makes function 1 chart the period. During a recall nothing
    // is passed on, or the order in which the settings arrive would decide whether function 1
    // keeps the trend that the setup holds for it.
    if (!CtrlSys().recalling) funcMeasTrend[0].Set(pwrModulationType, quiet);
}

}  // namespace

// clang-format off
cF64Ctrl pwrModulationDuration({
    .group = Group::power, .index = 35, .name = "pwrModulationDuration", .label = "Power Modulation Duration",
    .initial = 0.01, .limits = {5e-9, 20, 1e-9, 1e-9}, .digits = 3, .format = seconds,
});
cEnumCtrl<eMeasType> pwrModulationType({  // what the set-up lets function 1 chart
    .group = Group::power, .index = 56, .name = "pwrModulationType", .label = "Power Modulation Type",
    .initial = eMeasType::dutyCycle, .allowed = trendTypes, .onChange = EffPwrModulationType,
});
cI32Ctrl pwrSwLossVoltRef({
    .group = Group::power, .index = 20, .name = "pwrSwLossVoltRef", .label = "Power Switching Loss Voltage Ref",
    .initial = 5, .limits = {1, 100, 1, 1}, .digits = 4, .format = percents,
});
// Unlike the reference for the voltage, this one may go down to 0 %.
cI32Ctrl pwrSwLossCurrRef({
    .group = Group::power, .index = 21, .name = "pwrSwLossCurrRef", .label = "Power Switching Loss Current Ref",
    .initial = 5, .limits = {0, 100, 1, 1}, .digits = 4, .format = percents,
});
// Decides whether the waveform, pwrSwLossRds or pwrSwLossVce gives the voltage while the switch
// conducts.
cEnumCtrl<ePwrCond> pwrSwLossConduct({
    .group = Group::power, .index = 22, .name = "pwrSwLossConduct", .label = "Power Switching Loss Conduction",
});
// By Ohm's law the initial 0.01 ohm makes 0.1 V of a current of 10 A.
cF64Ctrl pwrSwLossRds({
    .group = Group::power, .index = 23, .name = "pwrSwLossRds", .label = "Power Switching Loss RDS",
    .initial = 0.01, .limits = {0.001, 2, 0.001, 0.001}, .digits = 3, .format = ohms,
});
cF64Ctrl pwrSwLossVce({
    .group = Group::power, .index = 24, .name = "pwrSwLossVce", .label = "Power Switching Loss Vce",
    .initial = 0.05, .limits = {0.05, 2.5, 0.01, 0.01}, .digits = 3, .format = volts,
});
// Both limits are 1, so the number of cycles can't be changed.
cI32Ctrl pwrSwLossCycles({
    .group = Group::power, .index = 25, .name = "pwrSwLossCycles", .label = "Power Switching Loss Cycles",
    .initial = 1, .limits = {1, 1, 1, 1},
});
// clang-format on

}  // namespace orvista::ctrl
