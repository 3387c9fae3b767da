// Values of settings that choose a unit; the type itself stands in runtime/units.h.
#pragma once

#include "controls/enumeration.h"
#include "runtime/units.h"

namespace orvista {

// clang-format off
inline constexpr tEnumEntry baseUnitValues[] = {
    {eBaseUnits::unknown, {3000, "?"}, "unknown"},
    {eBaseUnits::volt, {3001, "Volt"}, "volt"},
    {eBaseUnits::voltPeakToPeak, {3002, "Vpp"}, "vpp"},
    {eBaseUnits::second, {3003, "Second"}, "second"},
    {eBaseUnits::secondPer, {3004, "Second/"}, "secPerDiv"},
    {eBaseUnits::minute, {3005, "Minute"}, "minute"},
    {eBaseUnits::meter, {3006, "Meter"}, "meter"},
    {eBaseUnits::inch, {3007, "Inch"}, "inch"},
    {eBaseUnits::ohm, {3008, "Ohm"}, "ohm"},
    {eBaseUnits::siemens, {3009, "Siemens"}, "siemens"},
    {eBaseUnits::decibel, {3010, "Decibel"}, "db"},
    {eBaseUnits::hertz, {3011, "Hertz"}, "hz"},
    {eBaseUnits::ampere, {3012, "Amp"}, "amp", "AMPere"},
    {eBaseUnits::watt, {3013, "Watt"}, "watt"},
    {eBaseUnits::celsius, {3014, "Celsius"}, "celcius", "CELSius"},  // files spell it so
    {eBaseUnits::percent, {3015, "Percent"}, "percent"},
    {eBaseUnits::ratio, {3016, "Ratio"}, "ratio"},
    {eBaseUnits::constant, {3017, "Constant"}, "const"},
    {eBaseUnits::sample, {3018, "Sample"}, "sample"},
    {eBaseUnits::point, {3019, "Point"}, "point"},
    {eBaseUnits::division, {3020, "Division"}, "div"},
    {eBaseUnits::dBm, {3021, "dBm"}, "dbm"},
    {eBaseUnits::hour, {3022, "Hour"}, "hour"},
    {eBaseUnits::waveform, {3023, "Waveform"}, "wfm"},
    {eBaseUnits::hits, {3024, "Hits"}, "hits"},
    {eBaseUnits::bit, {3025, "Bit"}, "bit"},
    {eBaseUnits::bitsPerSecond, {3026, "Bits/s"}, "bps"},
    {eBaseUnits::fields, {3027, "Fields"}, "fields"},
    {eBaseUnits::gain, {3028, "Gain"}, "gain"},
    {eBaseUnits::feet, {3029, "Feet"}, "feet"},
    {eBaseUnits::henry, {3030, "Henry"}, "inductance"},
    {eBaseUnits::farad, {3031, "Farad"}, "capacitance"},
    {eBaseUnits::degree, {3032, "Degree"}, "degree"},
    {eBaseUnits::blank, {3033, "None"}, "none"},
    {eBaseUnits::dBV, {3034, "DecibelV"}, "dbv"},
    {eBaseUnits::ire, {3035, "IRE"}, "ire"},
    {eBaseUnits::voltAmpere, {3036, "VA"}, "va"},
    {eBaseUnits::voltAmpereReactive, {3037, "VAR"}, "var"},
    {eBaseUnits::joule, {3038, "Joule"}, "joule"},
    {eBaseUnits::voltsPerSecond, {3039, "Volt/s"}, "voltPerSec", "VPERsec"},
    {eBaseUnits::amperesPerSecond, {3040, "Amp/s"}, "ampPerSec"},
    {eBaseUnits::coulomb, {3041, "Coulomb"}, "coulomb"},
    {eBaseUnits::percentReflection, {3042, "Percent Reflection"}, "percentRefl", "PREFlection"},
    {eBaseUnits::blank2, {3043, "None"}, "none2"},
    {eBaseUnits::unitInterval, {3044, "Unit Interval"}, "ui"},
    {eBaseUnits::verticalDivision, {3045, "Vertical Division"}, "vertDiv"},
    {eBaseUnits::dBj, {3046, "dBj"}, "dbj"},
    {eBaseUnits::same, {3047, "Same"}, "same"},
    {eBaseUnits::day, {3048, "Day"}, "day"},
    {eBaseUnits::radian, {3049, "Radian"}, "radian"},
    {eBaseUnits::dBc, {3050, "dBc"}, "dbc"},
    {eBaseUnits::timeConstants, {3051, "Time Constants"}, "timeConst"},
};
// clang-format on
constexpr tEnumTable Values(eBaseUnits) {
    return baseUnitValues;
}

}  // namespace orvista
