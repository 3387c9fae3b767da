/*
 * Turns numbers into setup text and back. ReadValueWord sends real types through ReadReal and
 * whole ones through ReadAll, and gives nothing for text that isn't a number from end to end.
 * WriteReal must only write patterns that ReadReal recognises as such.
 */
#include "controls/value_words.h"

#include <bit>
#include <charconv>
#include <cmath>

namespace orvista::ctrl {

namespace {

// Indexed by the eValueType itself, so the order must be that of the enumeration, with text last.
constexpr const char* typeNames[] = {"mnt", "enum", "i32", "ui32", "i64", "ui64", "f32", "f64", "str"};

template <class T>
std::optional<T> ReadAll(std::string_view text) {
    T value{};
    if (text.starts_with('+')) text.remove_prefix(1);
    const auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (fault != std::errc() || end != text.data() + text.size() || text.empty()) return {};
    return value;
}

// A small whole number is no bit pattern that was ever saved: it would be a denormal, a negative one no number at all.
template <class Real, class Bits>
std::optional<double> ReadReal(std::string_view text) {
    // For f64, 4607182418800017408 is a pattern and gives 1.0; 5 would be a denormal, so it stays
    // 5.0; 1.5 is no integer and is read as decimal.
    const auto bits = ReadAll<std::int64_t>(text);
    if (!bits) return ReadAll<double>(text);
    const Real value = std::bit_cast<Real>(Bits(*bits));
    // An integer too wide for Bits is no pattern either: as f32, 3000000000 stays that number.
    const bool pattern = Bits(*bits) == *bits && (std::isnormal(value) || value == 0 || std::isinf(value));
    return pattern ? double(value) : double(*bits);
}

}  // namespace

const char* NameOf(eValueType type) {
    return typeNames[int(type)];
}

std::optional<eValueType> TypeOfName(std::string_view name) {
    for (int type = 0; type <= int(eValueType::text); ++type)
        if (name == typeNames[type]) return eValueType(type);
    return {};
}

std::optional<tValueWord> ReadValueWord(std::string_view text, eValueType type) {
    if (IsReal(type)) {
        const auto number =
            type == eValueType::f64 ? ReadReal<double, std::int64_t>(text) : ReadReal<float, std::int32_t>(text);
        if (!number || std::isnan(*number)) return {};
        return tValueWord{.real = true, .number = *number};
    }
    if (!IsWhole(type)) return {};
    // 18446744073709551615 overflows here, is then read as unsigned, and is kept as -1.
    if (const auto integer = ReadAll<std::int64_t>(text)) return tValueWord{.integer = *integer};
    // The upper half of the unsigned 64-bit numbers.
    if (const auto integer = ReadAll<std::uint64_t>(text)) return tValueWord{.integer = std::int64_t(*integer)};
    return {};
}

// A subnormal becomes 0, because ReadReal would take its pattern for a whole number: pattern 1
// would come back as 1.0.
std::string WriteReal(double value) {
    return std::to_string(std::bit_cast<std::int64_t>(std::fpclassify(value) == FP_SUBNORMAL ? 0.0 : value));
}
std::string WriteReal(float value) {
    return std::to_string(std::bit_cast<std::int32_t>(std::fpclassify(value) == FP_SUBNORMAL ? 0.0F : value));
}

}  // namespace orvista::ctrl
