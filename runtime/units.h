#pragma once

// What a number measures: at most two base units, each with a rational power.

#include <cstdint>
#include <string>

namespace orvista {

enum class eBaseUnits : std::uint8_t {
    unknown,
    volt,
    voltPeakToPeak,
    second,
    secondPer,
    minute,
    meter,
    inch,
    ohm,
    siemens,
    decibel,
    hertz,
    ampere,
    watt,
    celsius,
    percent,
    ratio,
    constant,
    sample,
    point,
    division,
    dBm,
    hour,
    waveform,
    hits,
    bit,
    bitsPerSecond,
    fields,
    gain,
    feet,
    henry,
    farad,
    degree,
    blank,
    dBV,
    ire,
    voltAmpere,
    voltAmpereReactive,
    joule,
    voltsPerSecond,
    amperesPerSecond,
    coulomb,
    percentReflection,
    blank2,
    unitInterval,
    verticalDivision,
    dBj,
    same,
    day,
    radian,
    dBc,
    timeConstants,
    none
};

struct alignas(8) tUnit {  // one word, to be shared between threads without a lock
    eBaseUnits first = eBaseUnits::constant;
    eBaseUnits second = eBaseUnits::constant;
    std::int8_t firstNum = 1, firstDen = 1;  // power of the first base unit
    std::int8_t secondNum = 0, secondDen = 1;

    constexpr tUnit() = default;
    constexpr tUnit(eBaseUnits unit) : first(unit) {}
    constexpr tUnit(eBaseUnits first, int firstNum, eBaseUnits second, int secondNum)
        : first(first),
          second(second),
          firstNum(static_cast<std::int8_t>(firstNum)),
          secondNum(static_cast<std::int8_t>(secondNum)) {}

    bool operator==(const tUnit&) const = default;
};

namespace units {
// A scale prints its unit and a slash: "V/". The power 0 keeps the base unit out of the power's text.
inline constexpr tUnit voltsPerDivision{eBaseUnits::volt, 0, eBaseUnits::division, -1};
inline constexpr tUnit secondsPerDivision{eBaseUnits::second, 0, eBaseUnits::division, -1};
inline constexpr tUnit wattsPerDivision{eBaseUnits::watt, 0, eBaseUnits::division, -1};
inline constexpr tUnit amperesPerDivision{eBaseUnits::ampere, 0, eBaseUnits::division, -1};
inline constexpr tUnit decibelsPerDivision{eBaseUnits::decibel, 0, eBaseUnits::division, -1};
inline constexpr tUnit samplesPerSecond{eBaseUnits::sample, 1, eBaseUnits::second, -1};
inline constexpr tUnit bitsPerSecond{eBaseUnits::bit, 1, eBaseUnits::second, -1};
inline constexpr tUnit voltsPerSecond{eBaseUnits::volt, 1, eBaseUnits::second, -1};
inline constexpr tUnit voltSeconds{eBaseUnits::volt, 1, eBaseUnits::second, 1};
inline constexpr tUnit voltsPerSecondPerDivision{eBaseUnits::volt, 1, eBaseUnits::secondPer, -1};
inline constexpr tUnit voltSecondsPerDivision{eBaseUnits::volt, 1, eBaseUnits::secondPer, 1};
inline constexpr tUnit voltsSquared{eBaseUnits::volt, 2, eBaseUnits::constant, 0};
inline constexpr tUnit voltsSquaredPerDivision{eBaseUnits::volt, 2, eBaseUnits::division, -1};
inline constexpr tUnit metersPerSecond{eBaseUnits::meter, 1, eBaseUnits::second, -1};
inline constexpr tUnit feetPerSecond{eBaseUnits::feet, 1, eBaseUnits::second, -1};
}  // namespace units

// display names use the glyphs of the screen's fonts, plain ones only characters that any file or program can read.
enum class eUnitSpelling : std::uint8_t { displayName, plainName, displaySymbol, plainSymbol };

std::string FormatUnitsText(const tUnit& unit, eUnitSpelling spelling = eUnitSpelling::displaySymbol);

// Powers add up; more than two base units make an unknown unit.
tUnit MultiplyUnits(const tUnit& a, const tUnit& b);

}  // namespace orvista
