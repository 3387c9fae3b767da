#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// How a value on a bus is compared with the one that is set.
enum class QualifierType { lessThan, greaterThan, equal, notEqual };
inline constexpr tEnumEntry qualifierValues[] = {
    {QualifierType::equal, "=", "equal"},
    {QualifierType::notEqual, "!=", "notEqual"},
    {QualifierType::lessThan, "<", "lt", "LESSthan"},
    {QualifierType::greaterThan, ">", "gt", "GREaterthan"},
};
constexpr tEnumTable Values(QualifierType) {
    return qualifierValues;
}
// clang-format on

}  // namespace orvista
