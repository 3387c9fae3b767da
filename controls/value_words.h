// Values as setup files write them.
//
// Whole numbers are decimal. A real number is the decimal text of its IEEE bit pattern: 1.0 is 4607182418800017408.
// Setups that the converter made write real numbers in decimal; both are read.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "controls/control.h"

namespace orvista::ctrl {

// A number on its way from one value type to another.
struct tValueWord {
    bool real = false;
    std::int64_t integer = 0;
    double number = 0;
};

// "mnt", "enum", "i32", "ui32", "i64", "ui64", "f32", "f64", "str".
const char* NameOf(eValueType type);
std::optional<eValueType> TypeOfName(std::string_view name);

constexpr bool IsReal(eValueType type) {
    return type == eValueType::f32 || type == eValueType::f64;
}
constexpr bool IsWhole(eValueType type) {
    return type >= eValueType::enumeration && type <= eValueType::ui64;
}
// Real numbers become real ones, whole ones whole ones, texts texts.
constexpr bool CanConvert(eValueType from, eValueType to) {
    return from == to || (IsReal(from) && IsReal(to)) || (IsWhole(from) && IsWhole(to));
}

// Reads all of the text as a value of a type; nothing when it is none.
std::optional<tValueWord> ReadValueWord(std::string_view text, eValueType type);

std::string WriteReal(double value);
std::string WriteReal(float value);

}  // namespace orvista::ctrl
