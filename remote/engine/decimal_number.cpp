/*
 * Turns the text of a number into sixteen decimal digits and a power of ten, and those into an
 * integer or a double on request. ScanDecimal takes mantissa, exponent and suffix from the stream
 * symbol by symbol; its helpers hand on the symbol they stopped at, which is already read, and
 * ScanDecimal puts that one back at the end. The suffix is only collected there. MatchUnit gives
 * it a meaning by changing the exponent, so it has to run before DecimalToInteger or
 * DecimalToDouble, which don't look at the suffix.
 */
#include "remote/engine/decimal_number.h"

#include <charconv>
#include <cstdlib>

#include "remote/engine/character_classes.h"
#include "remote/engine/remote_transport.h"

namespace orvista {
namespace {

constexpr int exponentLimit = 32767;

struct tPrefix {
    std::string_view name;
    int exponent;
};
constexpr tPrefix prefixes[] = {{"M", -3},  {"K", 3},  {"U", -6},  {"MA", 6},  {"N", -9},  {"G", 9},
                                {"P", -12}, {"T", 12}, {"F", -15}, {"A", -18}, {"PE", 15}, {"EX", 18}};

struct tSuffix {
    eBaseUnits unit;
    std::string_view name;
    int exponent = 0;
    bool takesPrefix = true;
};
// The first row that fits wins, so MHZ and MOHM have to stand before HZ and OHM. Otherwise "MHZ"
// would be read as HZ with the prefix M and get -3 instead of 6.
constexpr tSuffix suffixes[] = {
    {eBaseUnits::volt, "V"},
    {eBaseUnits::voltPeakToPeak, "VPP"},
    {eBaseUnits::voltPeakToPeak, "V"},
    {eBaseUnits::ampere, "A"},
    {eBaseUnits::second, "S"},
    {eBaseUnits::hertz, "MHZ", 6, false},  // everybody means mega here, not milli
    {eBaseUnits::hertz, "HZ"},
    {eBaseUnits::ohm, "MOHM", 6, false},
    {eBaseUnits::ohm, "OHM"},
    {eBaseUnits::watt, "W"},
    {eBaseUnits::decibel, "DB", 0, false},
    {eBaseUnits::dBm, "DBM", 0, false},
    {eBaseUnits::dBV, "DBV", 0, false},
    {eBaseUnits::percent, "PCT", 0, false},
    {eBaseUnits::degree, "DEG", 0, false},
};

int SkipBlanks(int symbol, RemoteStream& stream) {
    while (ClassOf(symbol) == eSymbolClass::blank) symbol = stream.Read();
    return symbol;
}

// Digits and point. `symbol` is left at the first one that isn't part of them.
Happening ScanMantissa(tScpiDecimal& number, int& symbol, RemoteStream& stream) {
    int kept = 0;
    bool afterPoint = false, anyDigit = false;
    for (;; symbol = stream.Read()) {
        if (symbol == '.') {
            if (afterPoint) return Happening::invalidNumber;
            afterPoint = true;
            continue;
        }
        if (ClassOf(symbol) != eSymbolClass::digit) break;
        anyDigit = true;
        const bool isLeadingZero = kept == 0 && symbol == '0';
        if (!isLeadingZero && kept < tScpiDecimal::maxDigits) {
            number.digits[kept++] = static_cast<char>(symbol - '0');
            if (afterPoint) --number.exponent;
        } else if (isLeadingZero == afterPoint) {
            // The two remaining cases change nothing: zeros in front of the point, and surplus
            // digits behind it, which are cut off without rounding.
            number.exponent += afterPoint ? -1 : 1;  // zeros before the digits, digits beyond the precision
        }
        if (std::abs(number.exponent) >= exponentLimit) return Happening::tooManyDigits;
    }
    if (!anyDigit) return Happening::invalidNumber;
    // Pads the kept digits with zeros to an integer of sixteen. "12.5" comes here with three
    // digits and exponent -1, and leaves as 1250000000000000 with exponent -14.
    number.exponent -= tScpiDecimal::maxDigits - kept;
    return Happening::success;
}

// What follows an "E" that starts an exponent.
Happening ScanExponent(tScpiDecimal& number, int& symbol, RemoteStream& stream) {
    symbol = SkipBlanks(symbol, stream);
    const bool negative = symbol == '-';
    if (symbol == '-' || symbol == '+') symbol = stream.Read();
    if (ClassOf(symbol) != eSymbolClass::digit) return Happening::invalidNumber;
    int exponent = 0;
    for (; ClassOf(symbol) == eSymbolClass::digit; symbol = stream.Read()) {
        exponent = exponent * 10 + symbol - '0';
        // Checked after each digit, so the next multiplication can't overflow however many digits
        // follow. 3275 is the largest exponent that passes.
        if (exponent >= exponentLimit / 10) return Happening::exponentTooLarge;
    }
    number.exponent += negative ? -exponent : exponent;
    return std::abs(number.exponent) > exponentLimit ? Happening::exponentTooLarge : Happening::success;
}

bool AddToSuffix(tScpiDecimal& number, int symbol) {
    if (number.suffixLength == tScpiDecimal::maxSuffix) return false;
    number.suffixText[number.suffixLength++] = static_cast<char>(UpcaseIfLetter(symbol));
    return true;
}

bool StartsSuffix(eSymbolClass kind) {
    return kind == eSymbolClass::letter || kind == eSymbolClass::slash;
}

bool ContinuesSuffix(eSymbolClass kind) {
    return StartsSuffix(kind) || kind == eSymbolClass::digit || kind == eSymbolClass::minus ||
           kind == eSymbolClass::point;
}

}  // namespace

Happening ScanDecimal(tScpiDecimal& number, int symbol, RemoteStream& stream) {
    const bool negative = number.negative;
    // Clears whatever an earlier number left behind, except the sign, which the caller has set
    // before the call.
    number = {.negative = negative};
    Happening result = ScanMantissa(number, symbol, stream);
    if (result == Happening::success) {
        symbol = SkipBlanks(symbol, stream);
        if (symbol == 'E' || symbol == 'e') {
            symbol = stream.Read();
            const eSymbolClass next = ClassOf(symbol);
            // An "E" may also begin a suffix, as in "3EXHZ". Only a digit, a sign or a blank after
            // it makes it an exponent; otherwise it becomes the first letter of the suffix.
            if (next == eSymbolClass::digit || next == eSymbolClass::plus || next == eSymbolClass::minus ||
                next == eSymbolClass::blank) {
                result = ScanExponent(number, symbol, stream);
                if (result == Happening::success) symbol = SkipBlanks(symbol, stream);
            } else {
                AddToSuffix(number, 'E');
            }
        }
    }
    if (result == Happening::success && (number.suffixLength || StartsSuffix(ClassOf(symbol)))) {
        for (; ContinuesSuffix(ClassOf(symbol)); symbol = stream.Read()) {
            // Reading goes on after the suffix is full, so that the stream ends up behind all of
            // it.
            if (!AddToSuffix(number, symbol)) result = Happening::suffixTooLong;
        }
    }
    stream.Unread();
    return result;
}

std::optional<std::int64_t> DecimalToInteger(const tScpiDecimal& number, std::int64_t low, std::int64_t high) {
    // "12.5" has exponent -14, which gives 2 digits before the point; "0.5" gives 0 and "0.05"
    // gives -1. Zero is set to -1 too, so that its exponent doesn't matter.
    const int whole = number.IsZero() ? -1 : number.exponent + tScpiDecimal::maxDigits;  // digits before the point
    // Eighteen digits fit into 64 bits whatever they are, nineteen may not.
    if (whole > 18) return {};
    std::int64_t value = 0;
    for (int i = 0; i < whole; ++i) value = value * 10 + (i < tScpiDecimal::maxDigits ? number.digits[i] : 0);
    // The first digit behind the point decides alone. Rounding comes before the sign is applied,
    // so -2.5 becomes -3.
    if (whole >= 0 && whole < tScpiDecimal::maxDigits && number.digits[whole] >= 5) ++value;
    if (number.negative) value = -value;
    if (value < low || value > high) return {};
    return value;
}

std::optional<double> DecimalToDouble(const tScpiDecimal& number) {
    if (number.IsZero()) return 0.0;
    // Sixteen digits, the "e" and an exponent of at most six characters, sign included, need 23
    // places.
    char text[tScpiDecimal::maxDigits + 16];
    char* end = text;
    for (char digit : number.digits) *end++ = static_cast<char>('0' + digit);
    *end++ = 'e';
    end = std::to_chars(end, std::end(text), number.exponent).ptr;
    double value = 0;
    if (std::from_chars(text, end, value).ec != std::errc()) return {};
    return number.negative ? -value : value;
}

// Adds to the exponent on success and leaves the suffix in place, so a second call would scale the
// number again. "5MV" for volts goes from exponent -15 to -18, which is 0.005.
Happening MatchUnit(tScpiDecimal& number, eBaseUnits unit) {
    const std::string_view suffix = number.Suffix();
    if (suffix.empty()) return Happening::success;
    bool isKnown = false;
    for (const tSuffix& entry : suffixes) {
        if (entry.unit != unit) continue;
        isKnown = true;
        if (!suffix.ends_with(entry.name)) continue;
        const std::string_view prefix = suffix.substr(0, suffix.size() - entry.name.size());
        if (prefix.empty()) {
            number.exponent += entry.exponent;
            return Happening::success;
        }
        for (const auto& [text, exponent] : prefixes) {
            if (!entry.takesPrefix || prefix != text) continue;
            number.exponent += exponent;
            return Happening::success;
        }
    }
    // Tells a wrong suffix for this unit from a unit that has no row in the table and so takes no
    // suffix at all.
    return isKnown ? Happening::invalidSuffix : Happening::suffixNotAllowed;
}

}  // namespace orvista
