// What numeric settings name: `.limits = {500e-12, 50.0, 500e-12}`, `.format = secondsPerDivision`.
#pragma once

#include "runtime/units.h"

namespace orvista::ctrl {

using namespace units;  // voltsPerDivision, secondsPerDivision, samplesPerSecond ...

inline constexpr tUnit plainNumber{};
inline constexpr tUnit volts{eBaseUnits::volt};
inline constexpr tUnit voltsPeakToPeak{eBaseUnits::voltPeakToPeak};
inline constexpr tUnit seconds{eBaseUnits::second};
inline constexpr tUnit hertz{eBaseUnits::hertz};
inline constexpr tUnit ohms{eBaseUnits::ohm};
inline constexpr tUnit amperes{eBaseUnits::ampere};
inline constexpr tUnit watts{eBaseUnits::watt};
inline constexpr tUnit percents{eBaseUnits::percent};
inline constexpr tUnit ratios{eBaseUnits::ratio};
inline constexpr tUnit decibels{eBaseUnits::decibel};
inline constexpr tUnit degrees{eBaseUnits::degree};
inline constexpr tUnit divisions{eBaseUnits::division};
inline constexpr tUnit points{eBaseUnits::point};
inline constexpr tUnit bits{eBaseUnits::bit};
inline constexpr tUnit samples{eBaseUnits::sample};
inline constexpr tUnit tvFields{eBaseUnits::fields};
inline constexpr tUnit blankUnit{eBaseUnits::blank};

// Minimum, maximum, what a value is rounded to, and what a turn of the knob adds. A step of 0 takes the resolution.
struct Limits {
    double min = 0, max = 0, resolution = 0, step = 0;

    constexpr double Step() const { return step == 0 ? resolution : step; }
    constexpr bool operator==(const Limits&) const = default;
};

}  // namespace orvista::ctrl
