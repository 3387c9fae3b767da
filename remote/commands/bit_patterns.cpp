#include "remote/commands/bit_patterns.h"

#include <charconv>
#include <cstdint>
#include <cstdlib>

#include "runtime/number_text.h"
#include "runtime/text_utilities.h"

namespace orvista {
namespace {

using enum Happening;

// Decimal, "0x" hexadecimal, or octal after a leading 0.
Happening ReadNumber(const std::string& text, int& value) {
    char* end = nullptr;
    const long long number = std::strtoll(text.c_str(), &end, 0);
    if (text.empty() || *end || number < INT32_MIN || number > UINT32_MAX) return invalidString;
    value = static_cast<int>(number);
    return success;
}

bool TakeBit(std::string_view& text, unsigned& bit) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), bit);
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return error == std::errc() && bit < 32;
}

// "@0,2:3"
Happening ReadBitList(std::string_view list, int& value) {
    constexpr std::size_t longest = 255;
    std::string text(list);
    std::erase(text, ' ');
    if (text.size() > longest) return expressionError;
    if (!text.starts_with('@')) return invalidExpression;
    std::uint32_t bits = 0;
    for (std::string_view rest = text; !rest.empty();) {
        rest.remove_prefix(1);  // "@" or ","
        unsigned first = 0;
        if (!TakeBit(rest, first)) return invalidExpression;
        unsigned last = first;
        if (rest.starts_with(':')) {
            rest.remove_prefix(1);
            if (!TakeBit(rest, last) || last < first) return invalidExpression;
        }
        if (!rest.empty() && rest.front() != ',') return invalidExpression;
        for (unsigned bit = first; bit <= last; ++bit) bits |= 1U << bit;
    }
    value = static_cast<int>(bits);
    return success;
}

}  // namespace

std::string InCapitals(std::string_view text) {
    std::string capitals(text);
    StringToUpper(capitals);
    return capitals;
}

bool ConsistsOf(std::string_view text, std::string_view characters) {
    return !text.empty() && text.find_first_not_of(characters) == text.npos;
}

Happening PutBinaryPattern(std::string_view text, std::string& field) {
    const std::string bits = InCapitals(text);
    if (!ConsistsOf(bits, "01X$")) return invalidString;
    FormatDigitString(bits, field);
    return success;
}

Happening PutHexPattern(std::string_view text, std::string& field) {
    const std::string digits = InCapitals(text);
    if (!digits.starts_with("0X") || !ConsistsOf(std::string_view(digits).substr(2), "0123456789ABCDEFX$"))
        return invalidString;
    ConvertDigits(digits, field);
    return success;
}

// "0X1" is three bits, "0x1" a digit.
Happening PutPattern(std::string_view text, std::string& field) {
    return text.starts_with("0x") ? PutHexPattern(text, field) : PutBinaryPattern(text, field);
}

Happening ReadBits(const tScpiParam& parameter, int& value) {
    switch (parameter.kind) {
        case eParamClass::string:
            return ReadNumber(std::string(parameter.text), value);
        case eParamClass::expression:
            return ReadBitList(parameter.text, value);
        default:
            value = static_cast<int>(parameter.number);
            return success;
    }
}

Happening ReadBitsOrAny(const tScpiParam& parameter, int& value) {
    if (parameter.kind != eParamClass::string || parameter.text != "0xXX") return ReadBits(parameter, value);
    value = -1;
    return success;
}

}  // namespace orvista
