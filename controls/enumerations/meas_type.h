// Types of measurements.
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
/// "Cycles": over whole periods, "screen": over all that is shown. Dual ones take the two sides of a current probe with
/// two ranges.
enum class eMeasType : int {
    none = -1,
    frequency, period, positiveWidth, negativeWidth, bitRate, dutyCycle, valueAtTime, extinctionRatio, timeAtEdge,
    counter, maximum, top, base, minimum, amplitude, peakToPeak, completeness, averageCycles, averageScreen,
    average, areaCycles, areaScreen, area, rmsDcCycles, rmsDcScreen, rmsDc, rmsAcCycles, rmsAcScreen, rmsAc,
    riseTime, fallTime, overshoot, preshoot, timeAtValue, effectiveBits, timeOfMaximum, timeOfMinimum, delay, phase,
    ratioCycles, ratioScreen, ratio, risingEdges, fallingEdges, positivePulses, negativePulses, burstWidth,
    snapshotAll, callback, powerFactor, realPower, apparentPower, reactivePower, crestFactor, phaseAngle,
    outputRipple, inputPower, outputPower, efficiency, peakCurrent, settlingTime, turnOnTime, turnOffTime,
    switchingPower, switchingEnergy, switchingCyclePower, areaDualCycles, areaDualScreen, areaDual, peakToPeakDual,
    amplitudeDual, rmsDcDualCycles, rmsDcDualScreen, rmsDcDual, rmsAcDualCycles, rmsAcDualScreen, rmsAcDual,
    averageDualCycles, averageDualScreen, averageDual, baseDual
};
inline constexpr tEnumEntry measTypeValues[] = {
    {eMeasType::snapshotAll, {7000, "Snapshot All"}, "snapshotAll"},
    separator,
    Heading({7001, "Dual-channel (K7714R Probe)*"}),
    {eMeasType::areaDual, {7002, "Area Dual"}, "areaDual", "DARea"},
    {eMeasType::areaDualCycles, {7003, "Area Dual - N Cycles"}, "areaDualCyc", "DARCycle"},
    {eMeasType::areaDualScreen, {7004, "Area Dual - Full Screen"}, "areaDualFs", "DARScreen"},
    {eMeasType::peakToPeakDual, {7005, "Pk-Pk Dual"}, "pkpkDual", "DVPP"},
    {eMeasType::amplitudeDual, {7006, "Amplitude Dual"}, "amplitudeDual", "DVAMplitude"},
    {eMeasType::rmsDcDual, {7007, "RMS Dual"}, "rmsDcDual", "DVRMs"},
    {eMeasType::rmsDcDualCycles, {7008, "RMS Dual - N cycles"}, "rmsDcDualCyc", "DRMCycle"},
    {eMeasType::rmsDcDualScreen, {7009, "RMS Dual- Full Screen"}, "rmsDcDualFs", "DRMScreen"},
    {eMeasType::rmsAcDual, {7010, "RMS Dual - AC"}, "rmsAcDual", "DACRms"},
    {eMeasType::rmsAcDualCycles, {7011, "RMS Dual - N Cycles AC"}, "rmsAcDualCyc", "DACCycle"},
    {eMeasType::rmsAcDualScreen, {7012, "Std Dev Dual"}, "stdDevDual", "DSDeviation"},
    {eMeasType::averageDual, {7013, "Average Dual"}, "avgDual", "DVAVerage"},
    {eMeasType::averageDualCycles, {7014, "Average Dual - N Cycles"}, "avgDualCyc", "DAVCycle"},
    {eMeasType::averageDualScreen, {7015, "Average Dual - Full Screen"}, "avgDualFs", "DAVScreen"},
    {eMeasType::baseDual, {7016, "Base Dual"}, "baseDual", "DVBase"},
    Heading({7017, "Voltage"}),
    {eMeasType::peakToPeak, {7018, "Pk-Pk"}, "pkpk", "VPP"},
    {eMeasType::maximum, {7019, "Maximum"}, "max", "VMAX"},
    {eMeasType::minimum, {7020, "Minimum"}, "min", "VMIN"},
    {eMeasType::amplitude, {7021, "Amplitude"}, "amplitude", "VAMPlitude"},
    {eMeasType::top, {7022, "Top"}, "top", "VTOP"},
    {eMeasType::base, {7023, "Base"}, "base", "VBASe"},
    {eMeasType::overshoot, {7024, "Overshoot"}, "overshoot", "OVERshoot"},
    {eMeasType::preshoot, {7025, "Preshoot"}, "preshoot", "PREShoot"},
    {eMeasType::average, {7026, "Average"}, "avg", "VAVerage"},
    {eMeasType::averageCycles, {7027, "Average - N Cycles"}, "avgCyc", "AVGCycle"},
    {eMeasType::averageScreen, {7028, "Average - Full Screen"}, "avgFs", "AVGScreen"},
    {eMeasType::rmsDc, {7029, "RMS"}, "rmsDc", "VRMS"},
    {eMeasType::rmsDcCycles, {7030, "RMS - N cycles"}, "rmsDcCyc", "RMSCycle"},
    {eMeasType::rmsDcScreen, {7031, "RMS - Full Screen"}, "rmsDcFs", "RMSScreen"},
    {eMeasType::rmsAc, {7032, "RMS - AC"}, "rmsAc", "ACRms"},
    {eMeasType::rmsAcCycles, {7033, "RMS - N Cycles AC"}, "rmsAcCyc", "ACRCycle"},
    {eMeasType::rmsAcScreen, {7034, "Std Dev"}, "stdDev", "SDEViation"},
    {eMeasType::ratioCycles, {7035, "Ratio - N Cycles"}, "ratCyc", "RATCycle"},
    {eMeasType::ratioScreen, {7036, "Ratio - Full Screen"}, "ratFs", "RATScreen"},
    {eMeasType::ratio, {7037, "Ratio"}, "ratio", "VRATio"},
    Heading({7038, "Time"}),
    {eMeasType::period, {7039, "Period"}, "period", "PERiod"},
    {eMeasType::frequency, {7040, "Frequency"}, "freq", "FREQuency"},
    {eMeasType::counter, {7041, "Counter"}, "counter", "COUNter"},
    {eMeasType::positiveWidth, {7042, "+ Width"}, "posWidth", "PWIDth"},
    {eMeasType::negativeWidth, {7043, "- Width"}, "negWidth", "NWIDth"},
    {eMeasType::bitRate, {7044, "Bit Rate"}, "bitRate", "BRATe"},
    {eMeasType::burstWidth, {7045, "Burst Width"}, "burstWidth", "BWIDth"},
    {eMeasType::dutyCycle, {7046, "Duty"}, "duty", "DUTYcycle"},
    {eMeasType::riseTime, {7047, "Rise Time"}, "riseTime", "RISetime"},
    {eMeasType::fallTime, {7048, "Fall Time"}, "fallTime", "FALLtime"},
    {eMeasType::delay, {7049, "Delay"}, "delay", "DELay"},
    {eMeasType::phase, {7050, "Phase"}, "phase", "PHASe"},
    {eMeasType::timeOfMinimum, {7051, "X at Min Y"}, "xAtMinY", "XMIN"},
    {eMeasType::timeOfMaximum, {7052, "X at Max Y"}, "xAtMaxY", "XMAX"},
    Heading({7053, "Count"}),
    {eMeasType::positivePulses, {7054, "Num Pos Pulses"}, "nPosPulses", "PPULses"},
    {eMeasType::negativePulses, {7055, "Num Neg Pulses"}, "nNegPulses", "NPULses"},
    {eMeasType::risingEdges, {7056, "Num Rising"}, "nRise", "PEDGes"},
    {eMeasType::fallingEdges, {7057, "Num Falling"}, "nFall", "NEDGes"},
    Heading({7058, "Mixed"}),
    {eMeasType::area, {7059, "Area"}, "area", "AREa"},
    {eMeasType::areaCycles, {7060, "Area - N Cycles"}, "areaCyc", "ARECycle"},
    {eMeasType::areaScreen, {7061, "Area - Full Screen"}, "areaFs", "AREScreen"},
    {eMeasType::completeness, {7062, "Complete"}, "complete"},
    {eMeasType::effectiveBits, {7063, "Eff Bits"}, "effBits", "EFBits"},
    {eMeasType::extinctionRatio, {7064, "Extinction Ratio"}, "extinct"},
    {eMeasType::valueAtTime, {7065, "Volts@Time"}, "voltsAtTime", "VTIMe"},
    {eMeasType::timeAtEdge, {7066, "Time@Edge"}, "timeAtEdge", "TEDGe"},
    {eMeasType::timeAtValue, {7067, "TValue"}, "timeOfVal", "TVALue"},
    {eMeasType::callback, {7068, "Callback"}, "callback"},
    {eMeasType::none, {7069, "None"}, "none"},
};
constexpr tEnumTable Values(eMeasType) {
    return measTypeValues;
}

/// What power analyses measure: in no menu of measurements, in setups by number alone.
inline constexpr tEnumEntry powerMeasTypeValues[] = {
    {eMeasType::powerFactor, {7070, "Power Factor"}, "", "FACTor"},
    {eMeasType::realPower, {7071, "Real Power"}, "", "REAL"},
    {eMeasType::apparentPower, {7072, "Apparent Power"}, "", "APParent"},
    {eMeasType::reactivePower, {7073, "Reactive Power"}, "", "REACtive"},
    {eMeasType::crestFactor, {7074, "Crest Factor"}, "", "CRESt"},
    {eMeasType::phaseAngle, {7075, "Phase Angle"}, "", "ANGLe"},
    {eMeasType::outputRipple, {7076, "Output Ripple"}, "", "RIPPle"},
    {eMeasType::inputPower, {7077, "Input Power"}, "", "IPOWer"},
    {eMeasType::outputPower, {7078, "Output Power"}, "", "OPOWer"},
    {eMeasType::efficiency, {7079, "Efficiency"}, "", "EFFiciency"},
    {eMeasType::peakCurrent, {7080, "Peak Current"}, "", "PCURrent"},
    {eMeasType::settlingTime, {7081, "Transient settling time"}, "", "TRESponse"},
    {eMeasType::turnOnTime, {7082, "Turn on time"}, "", "ONTime"},
    {eMeasType::turnOffTime, {7083, "Turn off time"}, "", "OFFTime"},
    {eMeasType::switchingPower, {7084, "Switching Loss power"}, "", "PLOSs"},
    {eMeasType::switchingEnergy, {7085, "Switching Loss energy"}, "", "ELOSs"},
    {eMeasType::switchingCyclePower, {7086, "Switching Loss power over cycle"}, "", "CPLoss"},
};
// clang-format on

/// The row of any type.
constexpr const tEnumEntry* FindMeasType(eMeasType type) {
    const tEnumEntry* entry = FindEntry(measTypeValues, int(type));
    return entry ? entry : FindEntry(powerMeasTypeValues, int(type));
}

}  // namespace orvista
