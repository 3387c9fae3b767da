#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// Each has its threshold; that of `user` is a setting.
enum class eLogicFamily { ttl, cmos, ecl, user };
inline constexpr tEnumEntry logicFamilyValues[] = {
    {eLogicFamily::ttl, "TTL", "ttl"},
    {eLogicFamily::cmos, "CMOS", "cmos"},
    {eLogicFamily::ecl, "ECL", "ecl"},
    {eLogicFamily::user, "User", "user"},
};
constexpr tEnumTable Values(eLogicFamily) {
    return logicFamilyValues;
}
// clang-format on

}  // namespace orvista
