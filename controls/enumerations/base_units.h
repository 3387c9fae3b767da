// Values of settings that choose a unit; the type itself stands in runtime/units.h.
#pragma once

#include "controls/enumeration.h"
#include "runtime/units.h"

namespace orvista {

// clang-format off
inline constexpr tEnumEntry baseUnitValues[] = {
    {eBaseUnits::unknown, "?", "unknown"},
    {eBaseUnits::volt, "Volt", "volt"},
    {eBaseUnits::voltPeakToPeak, "Vpp", "vpp"},
    {eBaseUnits::second, "Second", "second"},
    {eBaseUnits::secondPer, "Second/", "secPerDiv"},
    {eBaseUnits::minute, "Minute", "minute"},
    {eBaseUnits::meter, "Meter", "meter"},
    {eBaseUnits::inch, "Inch", "inch"},
    {eBaseUnits::ohm, "Ohm", "ohm"},
    {eBaseUnits::siemens, "Siemens", "siemens"},
    {eBaseUnits::decibel, "Decibel", "db"},
    {eBaseUnits::hertz, "Hertz", "hz"},
    {eBaseUnits::ampere, "Amp", "amp", "AMPere"},
    {eBaseUnits::watt, "Watt", "watt"},
    {eBaseUnits::celsius, "Celsius", "celcius", "CELSius"},  // files spell it so
    {eBaseUnits::percent, "Percent", "percent"},
    {eBaseUnits::ratio, "Ratio", "ratio"},
    {eBaseUnits::constant, "Constant", "const"},
    {eBaseUnits::sample, "Sample", "sample"},
    {eBaseUnits::point, "Point", "point"},
    {eBaseUnits::division, "Division", "div"},
    {eBaseUnits::dBm, "dBm", "dbm"},
    {eBaseUnits::hour, "Hour", "hour"},
    {eBaseUnits::waveform, "Waveform", "wfm"},
    {eBaseUnits::hits, "Hits", "hits"},
    {eBaseUnits::bit, "Bit", "bit"},
    {eBaseUnits::bitsPerSecond, "Bits/s", "bps"},
    {eBaseUnits::fields, "Fields", "fields"},
    {eBaseUnits::gain, "Gain", "gain"},
    {eBaseUnits::feet, "Feet", "feet"},
    {eBaseUnits::henry, "Henry", "inductance"},
    {eBaseUnits::farad, "Farad", "capacitance"},
    {eBaseUnits::degree, "Degree", "degree"},
    {eBaseUnits::blank, "None", "none"},
    {eBaseUnits::dBV, "DecibelV", "dbv"},
    {eBaseUnits::ire, "IRE", "ire"},
    {eBaseUnits::voltAmpere, "VA", "va"},
    {eBaseUnits::voltAmpereReactive, "VAR", "var"},
    {eBaseUnits::joule, "Joule", "joule"},
    {eBaseUnits::voltsPerSecond, "Volt/s", "voltPerSec", "VPERsec"},
    {eBaseUnits::amperesPerSecond, "Amp/s", "ampPerSec"},
    {eBaseUnits::coulomb, "Coulomb", "coulomb"},
    {eBaseUnits::percentReflection, "Percent Reflection", "percentRefl", "PREFlection"},
    {eBaseUnits::blank2, "None", "none2"},
    {eBaseUnits::unitInterval, "Unit Interval", "ui"},
    {eBaseUnits::verticalDivision, "Vertical Division", "vertDiv"},
    {eBaseUnits::dBj, "dBj", "dbj"},
    {eBaseUnits::same, "Same", "same"},
    {eBaseUnits::day, "Day", "day"},
    {eBaseUnits::radian, "Radian", "radian"},
    {eBaseUnits::dBc, "dBc", "dbc"},
    {eBaseUnits::timeConstants, "Time Constants", "timeConst"},
};
// clang-format on
constexpr tEnumTable Values(eBaseUnits) {
    // TableOf finds this function through the namespace of the enumeration, and only where this
    // header is included. Code that includes runtime/units.h alone knows the type but gets an
    // empty table without any compile error, and its setting then has no menu rows and no
    // keywords. Settings keep a span and menus keep pointers into the array, which therefore has
    // to live as long as the program. Two rows show "None"; their keywords "none" and "none2" keep
    // them apart in setups. A changed keyword no longer matches files written before: RecallValue
    // then goes by the number, or refuses a word that stands alone.
    return baseUnitValues;
}

}  // namespace orvista
