/*
 * Holds a constant table with a row for each measurement type up to baseDual: its name, which of
 * the four markers it places, and whether it needs a second source, samples and levels. Info
 * builds the rows while compiling, from a short marker list and a combination of flags, and
 * GetMeasTypeInfo finds a row by using the type's number as its index. That works only as long as
 * the rows stand in the order of eMeasType. Nothing here changes at run time, so lookups need no
 * lock and no set-up call.
 */
#include "analysis/core/measurement_catalogue.h"

#include <iterator>

namespace orvista {
namespace {

// What a row needs beside its markers.
enum : unsigned { levels = 1, samples = 2, twoSources = 4 };

// A plain search for the two characters: it works because no marker name is part of another and
// blanks separate the names. In "x1 y1 x2" it finds x1 at 0, y1 at 3 and x2 at 6, while y2 gives
// npos and so false. A misspelt marker in a row isn't noticed, it only reads as absent; the order
// within the list doesn't matter.
constexpr bool Has(std::string_view markers, std::string_view marker) {
    return markers.find(marker) != std::string_view::npos;
}
// Fills tMeasTypeInfo by position, so the order here must follow the struct's: type, name, the
// markers as x1, y1, x2, y2, then second source, samples and levels, the reverse of the order in
// which the flags are declared. Each flag is a bit of its own, so they combine with |, and
// comparing with 0 makes a bool of the bit. For phase, twoSources | levels is 5: 5 & 4 is 4 and
// gives true, 5 & 2 is 0 and gives false, 5 & 1 is 1 and gives true.
constexpr tMeasTypeInfo Info(eMeasType type, std::string_view name, std::string_view markers, unsigned needs) {
    return {type,
            name,
            {Has(markers, "x1"), Has(markers, "y1"), Has(markers, "x2"), Has(markers, "y2")},
            (needs & twoSources) != 0,
            (needs & samples) != 0,
            (needs & levels) != 0};
}

// clang-format off
constexpr tMeasTypeInfo catalogue[] = {
    Info(eMeasType::frequency, "Frequency", "x1 y1 x2", levels),
    Info(eMeasType::period, "Period", "x1 y1 x2", levels),
    Info(eMeasType::positiveWidth, "+ Pulse Width", "x1 y1 x2", levels),
    Info(eMeasType::negativeWidth, "- Pulse Width", "x1 y1 x2", levels),
    Info(eMeasType::bitRate, "Bit Rate", "x1 y1 x2", levels),
    Info(eMeasType::dutyCycle, "Duty Cycle", "x1 y1 x2", levels),
    Info(eMeasType::valueAtTime, "Value of Time", "x1 y1", samples | levels),
    Info(eMeasType::extinctionRatio, "Extinction Ratio", "x1 y1 x2 y2", samples | levels),
    Info(eMeasType::timeAtEdge, "Time of Edge", "x1 y1", samples | levels),
    Info(eMeasType::counter, "Counter", "y1", 0),
    Info(eMeasType::maximum, "Max", "y2", levels),
    Info(eMeasType::top, "Top", "y2", levels),
    Info(eMeasType::base, "Base", "y1", levels),
    Info(eMeasType::minimum, "Min", "y1", levels),
    Info(eMeasType::amplitude, "Amplitude", "y1 y2", levels),
    Info(eMeasType::peakToPeak, "Peak to Peak", "y1 y2", levels),
    Info(eMeasType::completeness, "Completeness", "", samples),
    Info(eMeasType::averageCycles, "Average N Cycles", "x1 y1 x2", samples | levels),
    Info(eMeasType::averageScreen, "Average Full Screen", "x1 y1 x2", samples | levels),
    Info(eMeasType::average, "Average", "x1 y1 x2", samples | levels),
    Info(eMeasType::areaCycles, "Area N Cycles", "x1 y1 x2", samples | levels),
    Info(eMeasType::areaScreen, "Area Full Screen", "x1 y1 x2", samples | levels),
    Info(eMeasType::area, "Area", "x1 y1 x2", samples | levels),
    Info(eMeasType::rmsDcCycles, "DC RMS N Cycles", "x1 y1 x2", samples | levels),
    Info(eMeasType::rmsDcScreen, "DC RMS Full Screen", "x1 y1 x2", samples | levels),
    Info(eMeasType::rmsDc, "DC RMS", "x1 y1 x2", samples | levels),
    Info(eMeasType::rmsAcCycles, "AC RMS N Cycles", "x1 y1 x2 y2", samples | levels),
    Info(eMeasType::rmsAcScreen, "AC RMS Full Screen", "x1 y1 x2 y2", samples | levels),
    Info(eMeasType::rmsAc, "AC RMS", "x1 y1 x2 y2", samples | levels),
    Info(eMeasType::riseTime, "Rise Time", "x1 y1 x2 y2", levels),
    Info(eMeasType::fallTime, "Fall Time", "x1 y1 x2 y2", levels),
    Info(eMeasType::overshoot, "Overshoot", "x1 y1 x2 y2", samples | levels),
    Info(eMeasType::preshoot, "Preshoot", "x1 y1 x2 y2", samples | levels),
    Info(eMeasType::timeAtValue, "Time of Value", "x1 y1", samples | levels),
    Info(eMeasType::effectiveBits, "Effective Bits", "", samples | levels),
    Info(eMeasType::timeOfMaximum, "Time of Max", "x1 y2", levels),
    Info(eMeasType::timeOfMinimum, "Time of Min", "x1 y1", levels),
    Info(eMeasType::delay, "Delay", "x1 y1 x2 y2", twoSources | samples | levels),
    Info(eMeasType::phase, "Phase", "x1 y1 x2 y2", twoSources | levels),
    Info(eMeasType::ratioCycles, "Ratio N Cycles", "x1 y1 x2 y2", twoSources | samples | levels),
    Info(eMeasType::ratioScreen, "Ratio Full Screen", "x1 y1 x2 y2", twoSources | samples | levels),
    Info(eMeasType::ratio, "Ratio", "x1 y1 x2 y2", twoSources | samples | levels),
    Info(eMeasType::risingEdges, "# Rising", "x1 y1 x2", levels),
    Info(eMeasType::fallingEdges, "# Falling", "x1 y1 x2", levels),
    Info(eMeasType::positivePulses, "# Pos Pulses", "x1 y1 x2", levels),
    Info(eMeasType::negativePulses, "# Neg Pulses", "x1 y1 x2", levels),
    Info(eMeasType::burstWidth, "Burst width", "x1 y1 x2", levels),
    Info(eMeasType::snapshotAll, "Snapshot All", "", 0),
    Info(eMeasType::callback, "Callback", "x1 y1 x2 y2", 0),
    Info(eMeasType::powerFactor, "Power Factor", "", twoSources | samples | levels),
    Info(eMeasType::realPower, "Real Power", "x1 y1 x2", samples | levels),
    Info(eMeasType::apparentPower, "Apparent Power", "x1 y1 x2", twoSources | samples | levels),
    Info(eMeasType::reactivePower, "Reactive Power", "", twoSources | samples | levels),
    Info(eMeasType::crestFactor, "Crest Factor", "", samples | levels),
    Info(eMeasType::phaseAngle, "Phase Angle", "", twoSources | samples | levels),
    Info(eMeasType::outputRipple, "Output Ripple", "y1 y2", levels),
    Info(eMeasType::inputPower, "Input Power", "x1 y1 x2", twoSources | samples | levels),
    Info(eMeasType::outputPower, "Output Power", "", twoSources | samples | levels),
    Info(eMeasType::efficiency, "Efficiency", "", samples | levels),
    Info(eMeasType::peakCurrent, "Peak Current", "x1 y1", samples | levels),
    Info(eMeasType::settlingTime, "Transient settling time", "x1 y1 x2 y2", samples | levels),
    Info(eMeasType::turnOnTime, "Turn on time", "x1 y1 x2 y2", twoSources | samples | levels),
    Info(eMeasType::turnOffTime, "Turn off time", "x1 y1 x2 y2", twoSources | samples | levels),
    Info(eMeasType::switchingPower, "Switching Loss power", "x1 x2", samples | levels),
    Info(eMeasType::switchingEnergy, "Switching Loss energy", "x1 x2", samples | levels),
    Info(eMeasType::switchingCyclePower, "Switching Loss power over cycle", "x1 x2", twoSources | samples | levels),
    Info(eMeasType::areaDualCycles, "Area Dual N Cycles", "x1 y1 x2", twoSources | samples | levels),
    Info(eMeasType::areaDualScreen, "Area Dual Full Screen", "x1 y1 x2", twoSources | samples | levels),
    Info(eMeasType::areaDual, "Area Dual", "x1 y1 x2", twoSources | samples | levels),
    Info(eMeasType::peakToPeakDual, "Peak to Peak Dual", "y1 y2", twoSources | levels),
    Info(eMeasType::amplitudeDual, "Amplitude Dual", "y1 y2", twoSources | levels),
    Info(eMeasType::rmsDcDualCycles, "DC RMS Dual N Cycles", "x1 y1 x2", twoSources | samples | levels),
    Info(eMeasType::rmsDcDualScreen, "DC RMS Dual Full Screen", "x1 y1 x2", twoSources | samples | levels),
    Info(eMeasType::rmsDcDual, "DC RMS Dual", "x1 y1 x2", twoSources | samples | levels),
    Info(eMeasType::rmsAcDualCycles, "AC RMS Dual N Cycles", "x1 y1 x2 y2", twoSources | samples | levels),
    Info(eMeasType::rmsAcDualScreen, "AC RMS Dual Full Screen", "x1 y1 x2 y2", twoSources | samples | levels),
    Info(eMeasType::rmsAcDual, "AC RMS Dual", "x1 y1 x2 y2", twoSources | samples | levels),
    Info(eMeasType::averageDualCycles, "Average Dual N Cycles", "x1 y1 x2", twoSources | samples | levels),
    Info(eMeasType::averageDualScreen, "Average Dual Full Screen", "x1 y1 x2", twoSources | samples | levels),
    Info(eMeasType::averageDual, "AverageDual", "x1 y1 x2", twoSources | samples | levels),
    Info(eMeasType::baseDual, "BaseDual", "y1", twoSources | levels),
};
// clang-format on
static_assert(std::size(catalogue) == static_cast<std::size_t>(eMeasType::baseDual) + 1);

}  // namespace

// Returns a pointer into the table, which lasts as long as the program; the caller doesn't own it.
// Null means that the type has no row, so test it before reading. A type added to eMeasType needs
// its row at the same place: the assertion above compares only the number of rows, so two swapped
// rows would compile and give each type the other's data.
const tMeasTypeInfo* GetMeasTypeInfo(eMeasType type) {
    const int index = static_cast<int>(type);
    // Both ends are tested, since the enum can hold numbers that have no row. baseDual has the
    // last index, one less than the size, and gets the last row; the next number equals the size
    // and gets null, as does a negative one. The size is cast to int so that both sides of the
    // comparison are signed.
    return index >= 0 && index < static_cast<int>(std::size(catalogue)) ? &catalogue[index] : nullptr;
}

}  // namespace orvista
