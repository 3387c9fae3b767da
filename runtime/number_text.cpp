#include "runtime/number_text.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstdio>

#include "runtime/number_rounding.h"
#include "runtime/text_utilities.h"

namespace orvista {

namespace {

std::string Fixed(double value, int decimals) {
    char text[352];
    std::snprintf(text, sizeof text, "%.*f", std::max(decimals, 0), value == 0 ? 0.0 : value);
    return text;
}

// Decimals that a number of this decade shows: as many as its digits and the resolution allow.
int DecimalsFor(int exponent, double resolution, int digits) {
    int decimals = digits - 1 - exponent;
    if (resolution > 0) {
        int byResolution = -DecadeExponentOf(resolution);
        while (byResolution < maxNumberDigits &&
               std::fabs(std::remainder(resolution * Pow10(byResolution), 1)) > 1e-6) {
            ++byResolution;  // 0.25 needs two
        }
        decimals = std::min(decimals, byResolution);
    }
    return std::max(decimals, 0);
}

int EngineeringExponent(int exponent) {
    return exponent - ((exponent % 3) + 3) % 3;
}

// "+10.0E+03": no needless zeros, but always one digit after the point.
std::string ExponentText(double value, int digits, bool engineering) {
    const int decade = value == 0 ? 0 : DecadeExponentOf(value);
    const int exponent = engineering ? EngineeringExponent(decade) : decade;
    std::string mantissa = Fixed(value / Pow10(exponent), std::max(digits - 1 - (decade - exponent), 1));
    const std::size_t last = mantissa.find_last_not_of('0');
    mantissa.erase(mantissa[last] == '.' ? last + 2 : last + 1);
    char power[8];
    std::snprintf(power, sizeof power, "E%+03d", exponent);
    return (value < 0 ? "" : "+") + mantissa + power;
}

bool TakesPrefix(eBaseUnits unit) {
    switch (unit) {
        case eBaseUnits::minute:
        case eBaseUnits::inch:
        case eBaseUnits::decibel:
        case eBaseUnits::celsius:
        case eBaseUnits::percent:
        case eBaseUnits::ratio:
        case eBaseUnits::dBm:
        case eBaseUnits::hour:
        case eBaseUnits::gain:
        case eBaseUnits::feet:
        case eBaseUnits::degree:
        case eBaseUnits::dBV:
        case eBaseUnits::ire:
        case eBaseUnits::percentReflection:
        case eBaseUnits::dBj:
        case eBaseUnits::day:
        case eBaseUnits::dBc:
            return false;
        default:
            return true;
    }
}

// "1.00M", "500m": the unit follows at once.
std::string PrefixedText(double value, double resolution, int digits) {
    constexpr std::string_view prefixes = "fpnum kMGTPE";  // the blank stands for 1
    constexpr int lowest = -15, highest = 18;
    const int decade = value == 0 ? 0 : DecadeExponentOf(value);
    const int exponent = std::clamp(EngineeringExponent(decade), lowest, highest);
    const double scale = Pow10(exponent);
    // Zero shows one decimal where the resolution has any.
    const int decimals =
        value == 0 ? DecimalsFor(0, resolution, 2) : DecimalsFor(decade - exponent, resolution / scale, digits);
    std::string text = Fixed(value / scale, decimals);
    const char prefix = prefixes[(exponent - lowest) / 3];
    if (prefix != ' ') text += prefix;
    return text;
}

std::string PlainText(double value, double resolution, int digits) {
    return Fixed(value, DecimalsFor(value == 0 ? 0 : DecadeExponentOf(value), resolution, digits));
}

std::string AddressText(double value) {
    const auto address = static_cast<std::uint32_t>(std::clamp(value, 0.0, 4294967295.0));
    char text[16];
    std::snprintf(text, sizeof text, "%u.%u.%u.%u", address >> 24, address >> 16 & 255, address >> 8 & 255,
                  address & 255);
    return text;
}

}  // namespace

std::string FormatNumber(double value, double resolution, int digits, unsigned form, const tUnit& unit) {
    if (std::isnan(value)) return "NaN";
    if (std::fabs(value) >= DBL_MAX) return value > 0 ? "INF" : "-INF";
    if (form & formAddress) return AddressText(value);
    if (digits <= 0 || digits > maxNumberDigits) digits = maxNumberDigits;

    std::string text;
    if (form & formPlain) {
        text = PlainText(RoundToResolution(value, resolution), resolution, digits);
    } else {
        value = RoundToResolution(value, resolution, digits);
        const bool exponent = (form & formScientific) || ((form & formBare) && (form & formProgram));
        if (exponent) {
            text = ExponentText(value, digits, form & formEngineering);
            if (form & formScreen) RemoveLeadingPlus(text);
        } else {
            text = TakesPrefix(unit.first) ? PrefixedText(value, resolution, digits)
                                           : PlainText(value, resolution, digits);
        }
    }
    if (!(form & formWithUnit)) return text;
    return text + FormatUnitsText(unit, form & formScreen ? eUnitSpelling::displaySymbol : eUnitSpelling::plainSymbol);
}

void RemoveLeadingPlus(std::string& text) {
    if (text.starts_with('+')) text.erase(0, 1);
}

std::string RemFormatNumberText(double value, double resolution, int digits) {
    std::string text = FormatNumber(value, resolution, digits, realSettingText);
    RemoveLeadingPlus(text);
    return text;
}

std::string FormatHex(int bits, std::uint32_t value) {
    if (bits > 32) return "?";
    char text[9];
    std::snprintf(text, sizeof text, "%0*X", bits <= 0 ? 2 : (bits + 3) / 4, value);
    return text;
}

std::string FormatBinary(std::uint32_t value, int count) {
    std::string text;
    for (int bit = count - 1; bit >= 0; --bit) text += bit < 32 && (value >> bit & 1) ? '1' : '0';
    return text;
}

std::string FormatGroupedInteger(std::uint32_t value) {
    std::string text = std::to_string(value);
    for (std::size_t place = text.size(); place > 3; place -= 3) text.insert(place - 3, 1, ',');
    return text;
}

void FormatDigitString(std::string_view bits, std::string& field) {
    for (std::size_t fromEnd = 1; fromEnd <= field.size(); ++fromEnd) {
        const char bit = fromEnd <= bits.size() ? bits[bits.size() - fromEnd] : '0';
        if (bit != '$') field[field.size() - fromEnd] = bit;
    }
}

void ConvertDigits(std::string_view prefixedHex, std::string& field) {
    std::string bits;
    for (const char digit : prefixedHex.substr(std::min<std::size_t>(2, prefixedHex.size()))) {
        const char upper = CharToUpper(digit);
        if (upper == 'X' || upper == '$') {
            bits.append(4, upper);
        } else {
            const int value = upper >= 'A' ? upper - 'A' + 10 : upper - '0';
            bits += FormatBinary(static_cast<std::uint32_t>(value), 4);
        }
    }
    FormatDigitString(bits, field);
}

std::string ParseRadixString(std::string_view bits) {
    std::string text = "0x";
    std::size_t end = bits.size() % 4 == 0 ? 4 : bits.size() % 4;
    for (std::size_t start = 0; start < bits.size(); start = end, end += 4) {
        const std::string_view group = bits.substr(start, end - start);
        const auto any = std::count(group.begin(), group.end(), 'X');
        int value = 0;
        for (const char bit : group) value = 2 * value + (bit == '1');
        if (any == 0) {
            text += FormatHex(4, static_cast<std::uint32_t>(value));
        } else {
            text += static_cast<std::size_t>(any) == group.size() ? 'X' : '$';
        }
    }
    return text;
}

}  // namespace orvista
