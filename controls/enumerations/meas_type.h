// Types of measurements.
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// "Cycles": over whole periods, "screen": over all that is shown. Dual ones take the two sides of a current probe with
// two ranges.
enum class eMeasType : int {
    // Being -1, it stands outside the range that starts with frequency as 0, yet it has a row of
    // its own in the table, so looking it up gives "None".
    none = -1,
    // The position makes the number, and setups hold the types of power analyses by number alone.
    // Inserting or moving a type ahead of those would change what a stored number means.
    frequency, period, positiveWidth, negativeWidth, bitRate, dutyCycle, valueAtTime, extinctionRatio, timeAtEdge,
    counter, maximum, top, base, minimum, amplitude, peakToPeak, completeness, averageCycles, averageScreen,
    // DC forms keep the mean and AC forms take it out. For the samples 1 and 3 the mean is 2, so
    // the DC value is the root of (1 + 9) / 2, about 2.24, and the AC value is 1. The latter is
    // the standard deviation, which is why the table calls rmsAcScreen "Std Dev".
    average, areaCycles, areaScreen, area, rmsDcCycles, rmsDcScreen, rmsDc, rmsAcCycles, rmsAcScreen, rmsAc,
    riseTime, fallTime, overshoot, preshoot, timeAtValue, effectiveBits, timeOfMaximum, timeOfMinimum, delay, phase,
    ratioCycles, ratioScreen, ratio, risingEdges, fallingEdges, positivePulses, negativePulses, burstWidth,
    // From powerFactor (49) to switchingCyclePower (65) run the seventeen types of the power
    // analyses. Their rows are in powerMeasTypeValues, not in the table of the menu.
    snapshotAll, callback, powerFactor, realPower, apparentPower, reactivePower, crestFactor, phaseAngle,
    outputRipple, inputPower, outputPower, efficiency, peakCurrent, settlingTime, turnOnTime, turnOffTime,
    // With areaDualCycles (66) begin the dual types, which are ordinary entries of the menu again.
    // The power types thus lie in the middle of the numbers, and "greater than callback" isn't a
    // test for them.
    switchingPower, switchingEnergy, switchingCyclePower, areaDualCycles, areaDualScreen, areaDual, peakToPeakDual,
    amplitudeDual, rmsDcDualCycles, rmsDcDualScreen, rmsDcDual, rmsAcDualCycles, rmsAcDualScreen, rmsAcDual,
    averageDualCycles, averageDualScreen, averageDual, baseDual
};
// Rows are ordered and grouped for the menu, so areaDual (68) comes long before peakToPeak (15),
// and headings take up places between them. Find a row by its value, never by its index. The third
// text is the name in setups and needn't resemble the enumerator: rmsAcScreen is "stdDev" and
// timeOfMinimum is "xAtMinY". It has to stay as it is when an enumerator or a displayed text is
// changed.
inline constexpr tEnumEntry measTypeValues[] = {
    {eMeasType::snapshotAll, "Snapshot All", "snapshotAll"},
    separator,
    Heading("Dual-channel (K7714R Probe)*"),
    {eMeasType::areaDual, "Area Dual", "areaDual", "DARea"},
    {eMeasType::areaDualCycles, "Area Dual - N Cycles", "areaDualCyc", "DARCycle"},
    {eMeasType::areaDualScreen, "Area Dual - Full Screen", "areaDualFs", "DARScreen"},
    {eMeasType::peakToPeakDual, "Pk-Pk Dual", "pkpkDual", "DVPP"},
    {eMeasType::amplitudeDual, "Amplitude Dual", "amplitudeDual", "DVAMplitude"},
    {eMeasType::rmsDcDual, "RMS Dual", "rmsDcDual", "DVRMs"},
    {eMeasType::rmsDcDualCycles, "RMS Dual - N cycles", "rmsDcDualCyc", "DRMCycle"},
    {eMeasType::rmsDcDualScreen, "RMS Dual- Full Screen", "rmsDcDualFs", "DRMScreen"},
    {eMeasType::rmsAcDual, "RMS Dual - AC", "rmsAcDual", "DACRms"},
    {eMeasType::rmsAcDualCycles, "RMS Dual - N Cycles AC", "rmsAcDualCyc", "DACCycle"},
    {eMeasType::rmsAcDualScreen, "Std Dev Dual", "stdDevDual", "DSDeviation"},
    {eMeasType::averageDual, "Average Dual", "avgDual", "DVAVerage"},
    {eMeasType::averageDualCycles, "Average Dual - N Cycles", "avgDualCyc", "DAVCycle"},
    {eMeasType::averageDualScreen, "Average Dual - Full Screen", "avgDualFs", "DAVScreen"},
    {eMeasType::baseDual, "Base Dual", "baseDual", "DVBase"},
    Heading("Voltage"),
    {eMeasType::peakToPeak, "Pk-Pk", "pkpk", "VPP"},
    {eMeasType::maximum, "Maximum", "max", "VMAX"},
    {eMeasType::minimum, "Minimum", "min", "VMIN"},
    {eMeasType::amplitude, "Amplitude", "amplitude", "VAMPlitude"},
    {eMeasType::top, "Top", "top", "VTOP"},
    {eMeasType::base, "Base", "base", "VBASe"},
    {eMeasType::overshoot, "Overshoot", "overshoot", "OVERshoot"},
    {eMeasType::preshoot, "Preshoot", "preshoot", "PREShoot"},
    {eMeasType::average, "Average", "avg", "VAVerage"},
    {eMeasType::averageCycles, "Average - N Cycles", "avgCyc", "AVGCycle"},
    {eMeasType::averageScreen, "Average - Full Screen", "avgFs", "AVGScreen"},
    {eMeasType::rmsDc, "RMS", "rmsDc", "VRMS"},
    {eMeasType::rmsDcCycles, "RMS - N cycles", "rmsDcCyc", "RMSCycle"},
    {eMeasType::rmsDcScreen, "RMS - Full Screen", "rmsDcFs", "RMSScreen"},
    {eMeasType::rmsAc, "RMS - AC", "rmsAc", "ACRms"},
    {eMeasType::rmsAcCycles, "RMS - N Cycles AC", "rmsAcCyc", "ACRCycle"},
    {eMeasType::rmsAcScreen, "Std Dev", "stdDev", "SDEViation"},
    {eMeasType::ratioCycles, "Ratio - N Cycles", "ratCyc", "RATCycle"},
    {eMeasType::ratioScreen, "Ratio - Full Screen", "ratFs", "RATScreen"},
    {eMeasType::ratio, "Ratio", "ratio", "VRATio"},
    Heading("Time"),
    {eMeasType::period, "Period", "period", "PERiod"},
    {eMeasType::frequency, "Frequency", "freq", "FREQuency"},
    {eMeasType::counter, "Counter", "counter", "COUNter"},
    {eMeasType::positiveWidth, "+ Width", "posWidth", "PWIDth"},
    {eMeasType::negativeWidth, "- Width", "negWidth", "NWIDth"},
    {eMeasType::bitRate, "Bit Rate", "bitRate", "BRATe"},
    {eMeasType::burstWidth, "Burst Width", "burstWidth", "BWIDth"},
    {eMeasType::dutyCycle, "Duty", "duty", "DUTYcycle"},
    {eMeasType::riseTime, "Rise Time", "riseTime", "RISetime"},
    {eMeasType::fallTime, "Fall Time", "fallTime", "FALLtime"},
    {eMeasType::delay, "Delay", "delay", "DELay"},
    {eMeasType::phase, "Phase", "phase", "PHASe"},
    {eMeasType::timeOfMinimum, "X at Min Y", "xAtMinY", "XMIN"},
    {eMeasType::timeOfMaximum, "X at Max Y", "xAtMaxY", "XMAX"},
    Heading("Count"),
    {eMeasType::positivePulses, "Num Pos Pulses", "nPosPulses", "PPULses"},
    {eMeasType::negativePulses, "Num Neg Pulses", "nNegPulses", "NPULses"},
    {eMeasType::risingEdges, "Num Rising", "nRise", "PEDGes"},
    {eMeasType::fallingEdges, "Num Falling", "nFall", "NEDGes"},
    Heading("Mixed"),
    {eMeasType::area, "Area", "area", "AREa"},
    {eMeasType::areaCycles, "Area - N Cycles", "areaCyc", "ARECycle"},
    {eMeasType::areaScreen, "Area - Full Screen", "areaFs", "AREScreen"},
    {eMeasType::completeness, "Complete", "complete"},
    {eMeasType::effectiveBits, "Eff Bits", "effBits", "EFBits"},
    {eMeasType::extinctionRatio, "Extinction Ratio", "extinct"},
    {eMeasType::valueAtTime, "Volts@Time", "voltsAtTime", "VTIMe"},
    {eMeasType::timeAtEdge, "Time@Edge", "timeAtEdge", "TEDGe"},
    {eMeasType::timeAtValue, "TValue", "timeOfVal", "TVALue"},
    {eMeasType::callback, "Callback", "callback"},
    {eMeasType::none, "None", "none"},
};
// Gives the table of the menu only, which has a row for every type except those of the power
// analyses. Code that may meet one of these has to use FindMeasType instead.
constexpr tEnumTable Values(eMeasType) {
    return measTypeValues;
}

// What power analyses measure: in no menu of measurements, in setups by number alone.
inline constexpr tEnumEntry powerMeasTypeValues[] = {
    {eMeasType::powerFactor, "Power Factor", "", "FACTor"},
    {eMeasType::realPower, "Real Power", "", "REAL"},
    {eMeasType::apparentPower, "Apparent Power", "", "APParent"},
    {eMeasType::reactivePower, "Reactive Power", "", "REACtive"},
    {eMeasType::crestFactor, "Crest Factor", "", "CRESt"},
    {eMeasType::phaseAngle, "Phase Angle", "", "ANGLe"},
    {eMeasType::outputRipple, "Output Ripple", "", "RIPPle"},
    {eMeasType::inputPower, "Input Power", "", "IPOWer"},
    {eMeasType::outputPower, "Output Power", "", "OPOWer"},
    {eMeasType::efficiency, "Efficiency", "", "EFFiciency"},
    {eMeasType::peakCurrent, "Peak Current", "", "PCURrent"},
    {eMeasType::settlingTime, "Transient settling time", "", "TRESponse"},
    {eMeasType::turnOnTime, "Turn on time", "", "ONTime"},
    {eMeasType::turnOffTime, "Turn off time", "", "OFFTime"},
    {eMeasType::switchingPower, "Switching Loss power", "", "PLOSs"},
    {eMeasType::switchingEnergy, "Switching Loss energy", "", "ELOSs"},
    {eMeasType::switchingCyclePower, "Switching Loss power over cycle", "", "CPLoss"},
};
// clang-format on

// The row of any type.
constexpr const tEnumEntry* FindMeasType(eMeasType type) {
    // The menu's table is searched first. The two tables share no type, so the order doesn't
    // affect which row is found.
    const tEnumEntry* entry = FindEntry(measTypeValues, int(type));
    // For realPower (50) the first search yields null and the second finds "Real Power"; for
    // frequency (0) the second isn't needed. A number that neither table names gives what the
    // second search returns for a miss, so a caller with a number from elsewhere must check for
    // null. The row belongs to one of the constant tables and must not be freed.
    return entry ? entry : FindEntry(powerMeasTypeValues, int(type));
}

}  // namespace orvista
