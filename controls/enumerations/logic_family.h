#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
/// Each has its threshold; that of `user` is a setting.
enum class eLogicFamily { ttl, cmos, ecl, user };
inline constexpr tEnumEntry logicFamilyValues[] = {
    {eLogicFamily::ttl, {5000, "TTL"}, "ttl"},
    {eLogicFamily::cmos, {5001, "CMOS"}, "cmos"},
    {eLogicFamily::ecl, {5002, "ECL"}, "ecl"},
    {eLogicFamily::user, {5003, "User"}, "user"},
};
constexpr tEnumTable Values(eLogicFamily) {
    return logicFamilyValues;
}
// clang-format on

}  // namespace orvista
