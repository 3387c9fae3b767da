/*
 * Lists the reference memories R1 to R4; the enumerators count from 0, so r1 is 0 and r4 is 3.
 */
#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
enum class eWfmMemSel { r1, r2, r3, r4 };
inline constexpr tEnumEntry wfmMemSelValues[] = {
    {eWfmMemSel::r1, "R1", "r1"},
    {eWfmMemSel::r2, "R2", "r2"},
    {eWfmMemSel::r3, "R3", "r3"},
    {eWfmMemSel::r4, "R4", "r4"},
};
constexpr tEnumTable Values(eWfmMemSel) {
    return wfmMemSelValues;
}
// clang-format on

}  // namespace orvista
