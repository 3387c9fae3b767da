/*
 * Carries trigger patterns between a command's text and the characters that a setting holds for a
 * bus. On the way in, Put cuts out the pattern's field, has PutBits read the text in the bus's
 * notation, and stores the result only when its checks have passed. On the way out,
 * SerialPatternText cuts out the same field and shows it as a decimal number, as digits or as
 * bits. FieldOf and StoreField must mirror each other, so that in between a field has its highest
 * bit first.
 */
#include "remote/commands/serial_patterns.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "remote/engine/happening_reports.h"
#include "runtime/number_text.h"
#include "settings/serial/bus_routines.h"

namespace orvista {
namespace {

using enum Happening;

eNotation NotationOf(const tSerialPattern& pattern, int bus) {
    return pattern.notations ? pattern.notations[bus] : eNotation::asWritten;
}

std::string FieldOf(const tSerialPattern& pattern, int bus) {
    const tField field = pattern.field(bus);
    std::string text = pattern.setting.Get(bus);
    // A setting shorter than the field is filled up with 0 at its end, as substr would give too
    // little or throw: "101" in a field of 8 becomes "10100000".
    text.resize(std::max(text.size(), std::size_t(field.first + field.count)), '0');
    text = text.substr(std::size_t(field.first), std::size_t(field.count));
    if (field.lowestFirst) std::ranges::reverse(text);
    return text;
}

void StoreField(const tSerialPattern& pattern, int bus, std::string content) {
    const tField field = pattern.field(bus);
    if (field.lowestFirst) std::ranges::reverse(content);
    std::string text = pattern.setting.Get(bus);
    text.resize(std::max(text.size(), std::size_t(field.first + field.count)), '0');
    // Only the field is replaced; what stands before and behind it stays. The content must have
    // the field's length, or the part behind it would move.
    text.replace(std::size_t(field.first), std::size_t(field.count), content);
    pattern.setting.Set(text, bus);
}

std::string BitsOf(std::uint64_t value, int count) {
    std::string bits;
    // Places from 64 up are written as 0 without a shift, since shifting by 64 or more is
    // undefined.
    for (int bit = count - 1; bit >= 0; --bit) bits += bit < 64 && (value >> bit & 1) ? '1' : '0';
    return bits;
}
std::uint64_t ValueOf(std::string_view bits) {
    std::uint64_t value = 0;
    for (const char bit : bits) value = 2 * value + (bit == '1');
    return value;
}

template <class Number>
bool Read(std::string_view text, Number& number) {
    // from_chars takes no plus sign. It may also stop early, so "12a" is refused by the check on
    // the end.
    if (text.starts_with('+')) text.remove_prefix(1);
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

// Any value is "$".
constexpr std::string_view anyValue = "$";

Happening PutDecimal(const tSerialPattern& pattern, std::string_view text, int bus, std::string& bits) {
    const int width = static_cast<int>(bits.size());
    if (text == anyValue) {
        bits.assign(bits.size(), 'X');
        return success;
    }
    if (pattern.condition) {
        long long value = 0;
        const ctrl::Limits limits = ctrl::LimitsOfWord(width, pattern.condition(bus));
        if (!Read(text, value) || double(value) < limits.min || double(value) > limits.max) return invalidString;
        bits = BitsOf(static_cast<std::uint64_t>(value), width);
        return success;
    }
    std::uint64_t value = 0;
    // A shift by 64 would be undefined, and in 64 bits each value fits. In 8 bits, 255 leaves
    // nothing after the shift, 256 leaves 1.
    if (!Read(text, value) || (width < 64 && value >> width != 0)) return invalidString;
    bits = BitsOf(value, width);
    return success;
}

std::string DecimalText(const tSerialPattern& pattern, const std::string& bits) {
    if (ConsistsOf(bits, "X")) return std::string(anyValue);
    // A number can't say which bits are open, so a mixed pattern is shown as bits; PutBits takes
    // such a text back in any notation.
    if (bits.find('X') != bits.npos) return bits;
    const std::uint64_t value = ValueOf(bits);
    if (!pattern.condition) return std::to_string(value);
    return std::to_string(SignExtended(static_cast<int>(value), static_cast<int>(bits.size())));
}

Happening PutBits(const tSerialPattern& pattern, std::string_view text, int bus, std::string& bits) {
    // The X is required: without it, "101" in decimal must stay the number 101.
    const bool isAnsweredSo = text.size() == bits.size() && ConsistsOf(text, "01X") && text.find('X') != text.npos;
    if (isAnsweredSo) return PutBinaryPattern(text, bits);
    switch (NotationOf(pattern, bus)) {
        case eNotation::decimal:
            return PutDecimal(pattern, text, bus, bits);
        case eNotation::hexadecimal:
            return PutHexPattern(text, bits);
        case eNotation::binary:
            return PutBinaryPattern(text, bits);
        default:
            return pattern.onlyBits ? PutBinaryPattern(text, bits) : PutPattern(text, bits);
    }
}

// "$", a digit of which some bits are open, stands for any. Only setups bring it.
std::string BitsOfDigits(const std::string& digits) {
    std::string bits(4 * digits.size(), 'X');
    ConvertDigits("0X" + digits, bits);
    return bits;
}

Happening Put(const tSerialPattern& pattern, std::string_view text, int bus) {
    if (!pattern.setting.IsPresent()) return hardwareMissing;
    std::string content = FieldOf(pattern, bus);
    if (pattern.isExact && text.size() != content.size()) return invalidString;
    std::string bits = pattern.hasDigits ? BitsOfDigits(content) : content;
    const Happening result = PutBits(pattern, text, bus, bits);
    if (result != success) return result;
    if (pattern.hasDigits) bits = ParseRadixString(bits).substr(2);
    // The digit $ stands for four bits of which only some are open, such as "01XX", and a setting
    // of digits can't take that.
    if (bits.find('$') != bits.npos || !ConsistsOf(bits, pattern.setting.Characters())) return invalidString;
    StoreField(pattern, bus, bits);
    return success;
}

std::string PossibleText(const tSerialPattern& pattern, int bus) {
    const int width = pattern.field(bus).count * (pattern.hasDigits ? 4 : 1);
    const std::string count = std::to_string(width);
    const std::string bits = "It takes " + count + " bits" + (pattern.hasDigits ? ", all or none of four open" : ""),
                      digits = "0x and digits";
    switch (NotationOf(pattern, bus)) {
        case eNotation::decimal: {
            if (!pattern.condition) return "It takes a whole number of " + count + " bits";
            const ctrl::Limits limits = ctrl::LimitsOfWord(width, pattern.condition(bus));
            return "It takes " + std::to_string(std::lround(limits.min)) + " to " +
                   std::to_string(std::lround(limits.max));
        }
        case eNotation::hexadecimal:
            return "It takes " + digits;
        case eNotation::binary:
            return bits;
        default:
            return pattern.onlyBits ? bits : bits + ", or " + digits;
    }
}

}  // namespace

Happening SetSerialPattern(const tSerialPattern& pattern, std::string_view text, int bus) {
    const Happening result = Put(pattern, text, bus);
    // Only a wrong text gets the hint of what is possible; missing hardware is reported as it is.
    return result == invalidString ? RefusalBecause(result, PossibleText(pattern, bus)) : result;
}

std::string SerialPatternText(const tSerialPattern& pattern, int bus) {
    const std::string content = FieldOf(pattern, bus);
    const std::string bits = pattern.hasDigits ? BitsOfDigits(content) : content;
    const eNotation notation = NotationOf(pattern, bus);
    if (notation == eNotation::decimal) return DecimalText(pattern, bits);
    const bool hasDigits = notation == eNotation::hexadecimal ||
                           (notation == eNotation::asWritten && (pattern.hasDigits || pattern.answersDigits));
    const std::string digits = ParseRadixString(bits);
    // One partly open digit is enough to show the whole pattern as bits.
    return hasDigits && digits.find('$') == digits.npos ? digits : bits;
}

int SignExtended(int value, int bits) {
    // Moves the word's sign bit to bit 31, and the shift back copies it downwards: 0xFE with 8
    // bits becomes -2. The width must be 1 to 32.
    const int shift = 32 - bits;
    return static_cast<int>(static_cast<unsigned>(value) << shift) >> shift;
}

}  // namespace orvista
