// Values of the power analyses' settings.
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
enum class ePwrAnls { harmonics, efficiency, gainPhase, inrush, ripple, modulation, quality, psrr, slewRate,
    safeOperatingArea, switchingLoss, transient, turnOnOff };
inline constexpr tEnumEntry pwrAnlsValues[] = {
    Heading("Input Measurements"),
    {ePwrAnls::quality, "Power Quality", "quality"},
    {ePwrAnls::harmonics, "Current Harmonics", "currentHarmonics", "HARMonics"},
    {ePwrAnls::inrush, "Inrush Current", "inrush", "INRush"},
    Heading("Switching Measurements"),
    {ePwrAnls::switchingLoss, "Switching Loss", "switchingLoss", "SWITch"},
    {ePwrAnls::slewRate, "Slew Rate", "slew"},
    {ePwrAnls::modulation, "Modulation", "modulation"},
    Heading("Output Measurements"),
    {ePwrAnls::ripple, "Output Ripple", "output", "RIPPle"},
    {ePwrAnls::turnOnOff, "Turn on/off", "onOff", "ONOFf"},
    {ePwrAnls::transient, "Transient Response", "transient"},
    {ePwrAnls::psrr, "PSRR", "psrr"},
    {ePwrAnls::efficiency, "Efficiency", "efficiency"},
    {ePwrAnls::gainPhase, "Gain Phase Meter", "gainPhaseMeter"},
    {ePwrAnls::safeOperatingArea, "Safe Operating Area", "soa"},
};
constexpr tEnumTable Values(ePwrAnls) {
    return pwrAnlsValues;
}

enum class ePwrLineFreq { hertz50, hertz60, hertz400 };
inline constexpr tEnumEntry pwrLineFreqValues[] = {
    {ePwrLineFreq::hertz50, "50 Hz", "hertz50"},
    {ePwrLineFreq::hertz60, "60 Hz", "hertz60"},
    {ePwrLineFreq::hertz400, "400 Hz", "hertz400"},
};
constexpr tEnumTable Values(ePwrLineFreq) {
    return pwrLineFreqValues;
}

// Classes of equipment, each with its own limits for the harmonics.
enum class ePwrHarmonicsStd { classA, classB, classC, classD };
inline constexpr tEnumEntry pwrHarmonicsStdValues[] = {
    {ePwrHarmonicsStd::classA, "Class A", "classA", "A"},
    {ePwrHarmonicsStd::classB, "Class B", "classB", "B"},
    {ePwrHarmonicsStd::classC, "Class C", "classC", "C"},
    {ePwrHarmonicsStd::classD, "Class D", "classD", "D"},
};
constexpr tEnumTable Values(ePwrHarmonicsStd) {
    return pwrHarmonicsStdValues;
}

enum class ePwrHarmonicsDisp { off, bar, table };
inline constexpr tEnumEntry pwrHarmonicsDispValues[] = {
    {ePwrHarmonicsDisp::off, text::off, "off"},
    {ePwrHarmonicsDisp::bar, "Bar Chart", "bar"},
    {ePwrHarmonicsDisp::table, "Table", "table"},
};
constexpr tEnumTable Values(ePwrHarmonicsDisp) {
    return pwrHarmonicsDispValues;
}

// Which of the two signals an analysis takes its edges or slopes from.
enum class ePwrXSrc : int { none = -1, voltage, current };
inline constexpr tEnumEntry pwrXSrcValues[] = {
    {ePwrXSrc::voltage, "Voltage", "voltage", "V"},
    {ePwrXSrc::current, "Current", "current", "I"},
};
constexpr tEnumTable Values(ePwrXSrc) {
    return pwrXSrcValues;
}

// Where the voltage across a switch that conducts comes from: too low to be read from the waveform, it can be computed
// from the resistance or be given.
enum class ePwrCond { waveform, rdsOn, vceSaturation };
inline constexpr tEnumEntry pwrCondValues[] = {
    {ePwrCond::waveform, "Voltage Waveform", "voltage", "WAVeform"},
    {ePwrCond::rdsOn, "Rds(on)", "rds", "RDS"},
    {ePwrCond::vceSaturation, "Vce(sat)", "vce", "VCE"},
};
constexpr tEnumTable Values(ePwrCond) {
    return pwrCondValues;
}

// The step of an analysis that leads the user.
enum class ePwrUserPrompt { first, second, third, completed, interrupted };
inline constexpr tEnumEntry pwrUserPromptValues[] = {
    {ePwrUserPrompt::first, "1", "1", "FIRSt"},
    {ePwrUserPrompt::second, "2", "2", "SECond"},
    {ePwrUserPrompt::third, "3", "3", "THIRd"},
    {ePwrUserPrompt::completed, "Completed", "completed"},
    {ePwrUserPrompt::interrupted, "Interrupted", "interrupted"},
};
constexpr tEnumTable Values(ePwrUserPrompt) {
    return pwrUserPromptValues;
}

enum class ePwrTurnOnOff { off, on };
inline constexpr tEnumEntry pwrTurnOnOffValues[] = {
    {ePwrTurnOnOff::on, "Turn On", "on"},
    {ePwrTurnOnOff::off, "Turn Off", "off"},
};
constexpr tEnumTable Values(ePwrTurnOnOff) {
    return pwrTurnOnOffValues;
}

// Input and output of the supply whose efficiency is measured.
enum class ePwrIo { dcToDc, dcToAc, acToDc, acToAc };
inline constexpr tEnumEntry pwrIoValues[] = {
    {ePwrIo::acToDc, "AC to DC", "acToDc", "ACDC"},
    {ePwrIo::acToAc, "AC to AC", "acToAc", "ACAC"},
    {ePwrIo::dcToAc, "DC to AC", "dcToAc", "DCAC"},
    {ePwrIo::dcToDc, "DC to DC", "dcToDc", "DCDC"},
};
constexpr tEnumTable Values(ePwrIo) {
    return pwrIoValues;
}
// clang-format on

}  // namespace orvista
