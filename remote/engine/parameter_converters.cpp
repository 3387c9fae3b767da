#include "remote/engine/parameter_converters.h"

#include <cmath>
#include <limits>

#include "remote/engine/keywords.h"
#include "remote/engine/message_arena.h"
#include "remote/engine/real_text.h"

namespace orvista {
namespace {

bool IsReal(eNumber type) {
    return type == eNumber::single || type == eNumber::real;
}

Happening SetNumber(tScpiParam& value, double number) {
    value.kind = eParamClass::number;
    value.number = number;
    return Happening::success;
}

Happening ConvertReal(eNumber type, const tScpiDecimal& decimal, tScpiParam& value) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    constexpr double largestInfinity = 9.9001e37;  // what lies above isn't meant as infinity, but simply too large
    const std::optional<double> number = DecimalToDouble(decimal);
    if (!number) return Happening::dataOutOfRange;
    switch (ClassifyReal(*number)) {
        case eRealClass::notANumber:
            return SetNumber(value, std::numeric_limits<double>::quiet_NaN());
        case eRealClass::infinite:
        case eRealClass::negativeInfinite:
            if (std::fabs(*number) > largestInfinity) return Happening::dataOutOfRange;
            return SetNumber(value, std::copysign(infinity, *number));
        default:
            break;
    }
    if (type == eNumber::real) return SetNumber(value, *number);
    const bool vanishes = std::fabs(*number) < std::numeric_limits<float>::min();
    return SetNumber(value, vanishes ? 0 : static_cast<float>(*number));
}

Happening ConvertNumber(const Parameter& wanted, tScpiDecimal& decimal, tScpiParam& value) {
    if (!decimal.Suffix().empty()) value.unit = wanted.unit;
    Happening result = MatchUnit(decimal, wanted.unit);
    if (result != Happening::success && wanted.otherUnit != eBaseUnits::constant) {
        value.unit = wanted.otherUnit;
        result = MatchUnit(decimal, wanted.otherUnit);
    }
    if (result != Happening::success) return result;
    if (wanted.number == eNumber::none) {  // only a boolean takes the number then
        value.kind = eParamClass::boolean;
        decimal.negative = false;
        value.value = DecimalToInteger(decimal, 0, 0) != 0;
        return Happening::success;
    }
    if (IsReal(wanted.number)) return ConvertReal(wanted.number, decimal, value);
    const tIntegerRange range = RangeOf(wanted.number);
    const std::optional<std::int64_t> integer = DecimalToInteger(decimal, range.low, range.high);
    return integer ? SetNumber(value, static_cast<double>(*integer)) : Happening::dataOutOfRange;
}

// Radix numbers are bit patterns, also for signed types.
Happening ConvertRadixNumber(eNumber type, std::uint32_t bits, tScpiParam& value) {
    switch (type) {
        case eNumber::unsigned8:
            return bits > 0xFF ? Happening::dataOutOfRange : SetNumber(value, bits);
        case eNumber::unsigned16:
            return bits > 0xFFFF ? Happening::dataOutOfRange : SetNumber(value, bits);
        case eNumber::integer16:
            return bits > 0xFFFF ? Happening::dataOutOfRange : SetNumber(value, static_cast<std::int16_t>(bits));
        case eNumber::integer32:
            return SetNumber(value, static_cast<std::int32_t>(bits));
        default:
            return SetNumber(value, bits);
    }
}

Happening ConvertWord(const Parameter& wanted, std::string_view word, cMessageArena& arena, tScpiParam& value) {
    for (const Word& known : wanted.words) {
        if (!MatchesKeyword(word, known.keyword)) continue;
        value.kind = eParamClass::word;
        value.value = known.value;
        return Happening::success;
    }
    if (wanted.boolean && (word == "ON" || word == "OFF")) {
        value.kind = eParamClass::boolean;
        value.value = word == "ON";
        return Happening::success;
    }
    constexpr struct {
        std::string_view keyword;
        eParamClass kind;
    } limits[] = {
        {"MINimum", eParamClass::minimum}, {"MAXimum", eParamClass::maximum}, {"DEFault", eParamClass::byDefault}};
    for (const auto& [keyword, kind] : limits) {
        if (!wanted.limits || !MatchesKeyword(word, keyword)) continue;
        value.kind = kind;
        return Happening::success;
    }
    if (!wanted.anyWord) return Happening::illegalKeyword;
    char* text = arena.Allocate(word.size());
    if (!text) return Happening::tooMuchData;
    value.kind = eParamClass::word;
    value.text = {text, word.copy(text, word.size())};
    return Happening::success;
}

Happening ConvertBlock(BlockReader reader, const tToken& head, RemoteStream& stream, tScpiParam& value) {
    cBlockInput block(stream, head);
    value.kind = eParamClass::block;
    const Happening result = reader(block, value);
    const bool isWhole = block.Drop();
    return result != Happening::success ? result : isWhole ? Happening::success : Happening::invalidBlock;
}

}  // namespace

tIntegerRange RangeOf(eNumber type) {
    switch (type) {
        case eNumber::unsigned8:
            return {0, 0xFF};
        case eNumber::integer16:
            return {-0x8000, 0x7FFF};
        case eNumber::unsigned16:
            return {0, 0xFFFF};
        case eNumber::unsigned32:
            return {0, 0xFFFFFFFF};
        default:
            return {std::numeric_limits<std::int32_t>::min(), std::numeric_limits<std::int32_t>::max()};
    }
}

bool Accepts(const Parameter& wanted, eLexeme given) {
    switch (given) {
        case eLexeme::number:
            return wanted.number != eNumber::none || wanted.boolean;
        case eLexeme::radixNumber:
            return wanted.number != eNumber::none;
        case eLexeme::mnemonic:
            return wanted.TakesWords();
        case eLexeme::string:
            return wanted.string;
        case eLexeme::openParenthesis:
            return wanted.expression;
        case eLexeme::block:
            return wanted.block;
        default:
            return false;
    }
}

Happening RefusalOf(eLexeme given) {
    switch (given) {
        case eLexeme::number:
        case eLexeme::radixNumber:
            return Happening::numberNotAllowed;
        case eLexeme::mnemonic:
            return Happening::keywordNotAllowed;
        case eLexeme::string:
            return Happening::stringNotAllowed;
        case eLexeme::openParenthesis:
            return Happening::expressionNotAllowed;
        case eLexeme::block:
            return Happening::blockNotAllowed;
        case eLexeme::macroParameter:
            return Happening::macroParameter;
        default:
            return Happening::syntaxError;
    }
}

Happening Convert(const Parameter& wanted, tToken& token, cMessageLexer& lexer, tScpiParam& value) {
    value = {};
    value.given = true;
    switch (token.kind) {
        case eLexeme::number:
            return ConvertNumber(wanted, token.number, value);
        case eLexeme::radixNumber:
            return ConvertRadixNumber(wanted.number, token.value, value);
        case eLexeme::mnemonic:
            return ConvertWord(wanted, token.text, lexer.Arena(), value);
        case eLexeme::openParenthesis:
            value.kind = eParamClass::expression;
            return lexer.CaptureExpression(value.text);
        case eLexeme::block:
            return ConvertBlock(wanted.block, token, lexer.Stream(), value);
        default:
            value.kind = eParamClass::string;
            value.text = token.text;
            return token.text.find('\0') == std::string_view::npos ? Happening::success : Happening::invalidString;
    }
}

}  // namespace orvista
