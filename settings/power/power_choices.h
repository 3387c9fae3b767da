// Values of the power analyses' settings.
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
enum class ePwrAnls { harmonics, efficiency, gainPhase, inrush, ripple, modulation, quality, psrr, slewRate,
    safeOperatingArea, switchingLoss, transient, turnOnOff };
inline constexpr tEnumEntry pwrAnlsValues[] = {
    Heading({9800, "Input Measurements"}),
    {ePwrAnls::quality, {9801, "Power Quality"}, "quality"},
    {ePwrAnls::harmonics, {9802, "Current Harmonics"}, "currentHarmonics", "HARMonics"},
    {ePwrAnls::inrush, {9803, "Inrush Current"}, "inrush", "INRush"},
    Heading({9804, "Switching Measurements"}),
    {ePwrAnls::switchingLoss, {9805, "Switching Loss"}, "switchingLoss", "SWITch"},
    {ePwrAnls::slewRate, {9806, "Slew Rate"}, "slew"},
    {ePwrAnls::modulation, {9807, "Modulation"}, "modulation"},
    Heading({9808, "Output Measurements"}),
    {ePwrAnls::ripple, {9809, "Output Ripple"}, "output", "RIPPle"},
    {ePwrAnls::turnOnOff, {9810, "Turn on/off"}, "onOff", "ONOFf"},
    {ePwrAnls::transient, {9811, "Transient Response"}, "transient"},
    {ePwrAnls::psrr, {9812, "PSRR"}, "psrr"},
    {ePwrAnls::efficiency, {9813, "Efficiency"}, "efficiency"},
    {ePwrAnls::gainPhase, {9814, "Gain Phase Meter"}, "gainPhaseMeter"},
    {ePwrAnls::safeOperatingArea, {9815, "Safe Operating Area"}, "soa"},
};
constexpr tEnumTable Values(ePwrAnls) {
    return pwrAnlsValues;
}

enum class ePwrLineFreq { hertz50, hertz60, hertz400 };
inline constexpr tEnumEntry pwrLineFreqValues[] = {
    {ePwrLineFreq::hertz50, {9816, "50 Hz"}, "hertz50"},
    {ePwrLineFreq::hertz60, {9817, "60 Hz"}, "hertz60"},
    {ePwrLineFreq::hertz400, {9818, "400 Hz"}, "hertz400"},
};
constexpr tEnumTable Values(ePwrLineFreq) {
    return pwrLineFreqValues;
}

/// Classes of equipment, each with its own limits for the harmonics.
enum class ePwrHarmonicsStd { classA, classB, classC, classD };
inline constexpr tEnumEntry pwrHarmonicsStdValues[] = {
    {ePwrHarmonicsStd::classA, {9819, "Class A"}, "classA", "A"},
    {ePwrHarmonicsStd::classB, {9820, "Class B"}, "classB", "B"},
    {ePwrHarmonicsStd::classC, {9821, "Class C"}, "classC", "C"},
    {ePwrHarmonicsStd::classD, {9822, "Class D"}, "classD", "D"},
};
constexpr tEnumTable Values(ePwrHarmonicsStd) {
    return pwrHarmonicsStdValues;
}

enum class ePwrHarmonicsDisp { off, bar, table };
inline constexpr tEnumEntry pwrHarmonicsDispValues[] = {
    {ePwrHarmonicsDisp::off, text::off, "off"},
    {ePwrHarmonicsDisp::bar, {9823, "Bar Chart"}, "bar"},
    {ePwrHarmonicsDisp::table, {9824, "Table"}, "table"},
};
constexpr tEnumTable Values(ePwrHarmonicsDisp) {
    return pwrHarmonicsDispValues;
}

/// Which of the two signals an analysis takes its edges or slopes from.
enum class ePwrXSrc : int { none = -1, voltage, current };
inline constexpr tEnumEntry pwrXSrcValues[] = {
    {ePwrXSrc::voltage, {9825, "Voltage"}, "voltage", "V"},
    {ePwrXSrc::current, {9826, "Current"}, "current", "I"},
};
constexpr tEnumTable Values(ePwrXSrc) {
    return pwrXSrcValues;
}

/// Where the voltage across a switch that conducts comes from: too low to be read from the waveform, it can be computed
/// from the resistance or be given.
enum class ePwrCond { waveform, rdsOn, vceSaturation };
inline constexpr tEnumEntry pwrCondValues[] = {
    {ePwrCond::waveform, {9827, "Voltage Waveform"}, "voltage", "WAVeform"},
    {ePwrCond::rdsOn, {9828, "Rds(on)"}, "rds", "RDS"},
    {ePwrCond::vceSaturation, {9829, "Vce(sat)"}, "vce", "VCE"},
};
constexpr tEnumTable Values(ePwrCond) {
    return pwrCondValues;
}

/// The step of an analysis that leads the user.
enum class ePwrUserPrompt { first, second, third, completed, interrupted };
inline constexpr tEnumEntry pwrUserPromptValues[] = {
    {ePwrUserPrompt::first, {9830, "1"}, "1", "FIRSt"},
    {ePwrUserPrompt::second, {9831, "2"}, "2", "SECond"},
    {ePwrUserPrompt::third, {9832, "3"}, "3", "THIRd"},
    {ePwrUserPrompt::completed, {9833, "Completed"}, "completed"},
    {ePwrUserPrompt::interrupted, {9834, "Interrupted"}, "interrupted"},
};
constexpr tEnumTable Values(ePwrUserPrompt) {
    return pwrUserPromptValues;
}

enum class ePwrTurnOnOff { off, on };
inline constexpr tEnumEntry pwrTurnOnOffValues[] = {
    {ePwrTurnOnOff::on, {9835, "Turn On"}, "on"},
    {ePwrTurnOnOff::off, {9836, "Turn Off"}, "off"},
};
constexpr tEnumTable Values(ePwrTurnOnOff) {
    return pwrTurnOnOffValues;
}

/// Input and output of the supply whose efficiency is measured.
enum class ePwrIo { dcToDc, dcToAc, acToDc, acToAc };
inline constexpr tEnumEntry pwrIoValues[] = {
    {ePwrIo::acToDc, {9837, "AC to DC"}, "acToDc", "ACDC"},
    {ePwrIo::acToAc, {9838, "AC to AC"}, "acToAc", "ACAC"},
    {ePwrIo::dcToAc, {9839, "DC to AC"}, "dcToAc", "DCAC"},
    {ePwrIo::dcToDc, {9840, "DC to DC"}, "dcToDc", "DCDC"},
};
constexpr tEnumTable Values(ePwrIo) {
    return pwrIoValues;
}
// clang-format on

}  // namespace orvista
