#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
/// How a value on a bus is compared with the one that is set.
enum class QualifierType { lessThan, greaterThan, equal, notEqual };
inline constexpr tEnumEntry qualifierValues[] = {
    {QualifierType::equal, {9204, "="}, "equal"},
    {QualifierType::notEqual, {9205, "!="}, "notEqual"},
    {QualifierType::lessThan, {9206, "<"}, "lt", "LESSthan"},
    {QualifierType::greaterThan, {9207, ">"}, "gt", "GREaterthan"},
};
constexpr tEnumTable Values(QualifierType) {
    return qualifierValues;
}
// clang-format on

}  // namespace orvista
