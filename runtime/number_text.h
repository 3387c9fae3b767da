#pragma once

// Numbers as people, files and remote programs read them.

#include <cstdint>
#include <string>
#include <string_view>

#include "runtime/units.h"

namespace orvista {

// The bits say what a text is made of; the values below them are the forms in use.
enum eNumberForm : unsigned {
    formScientific = 0x1,   // any exponent
    formEngineering = 0x2,  // exponents in steps of three
    formPlain = 0x4,        // no exponent
    formAddress = 0x20,     // dotted network address
    formBare = 0x80,        // no unit
    formWithUnit = 0x100,
    formProgram = 0x800,  // for files and programs: plain characters
    formScreen = 0x1000,  // for the screen, with its glyphs

    readoutText = formScreen | formWithUnit | formEngineering,   // "1.00MHz", "500mV/"
    readoutNumber = formScreen | formBare | formPlain,           // "10.0"
    summaryText = formProgram | formWithUnit | formEngineering,  // "50.0Ohm"
    summaryCount = formProgram | formWithUnit | formPlain,       // "1000pts"
    realSettingText = formProgram | formBare | formScientific,   // "+1.0E+04"
    resultText = formProgram | formBare | formEngineering,       // "+10.0E+03"
    integerText = formProgram | formBare | formPlain,            // "8"
};

constexpr int maxNumberDigits = 15;

// The value rounded to the resolution (0: none), with at most this many significant digits (0: all 15).
// Texts without a finite value: "INF", "-INF", "NaN".
std::string FormatNumber(double value, double resolution, int digits, unsigned form, const tUnit& unit = {});

// A real number as an answer to a remote program: like realSettingText, without a leading plus sign.
std::string RemFormatNumberText(double value, double resolution = 0, int digits = 0);
void RemoveLeadingPlus(std::string& text);

std::string FormatHex(int bits, std::uint32_t value);      // a digit for every four bits, "?" above 32 bits
std::string FormatBinary(std::uint32_t value, int count);  // the lowest count bits, highest first
std::string FormatGroupedInteger(std::uint32_t value);     // "1,234,567"

// Bit patterns are texts of 0, 1 and X (any); a hexadecimal digit whose bits are only partly X is a $.
// Both write into the field from its end, fill with zeros to its start, and leave the places of a $ as they are.
void FormatDigitString(std::string_view bits, std::string& field);
void ConvertDigits(std::string_view prefixedHex, std::string& field);  // "0x1X" to "0001XXXX"
std::string ParseRadixString(std::string_view bits);                   // "0001XXXX" to "0x1X"

}  // namespace orvista
