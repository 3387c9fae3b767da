#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
// Of inputs (ground, DC, AC) and of the trigger's path.
enum class eCoupling { ground, dc, ac, lfReject, tv, lfReject3, vc, off };
inline constexpr tEnumEntry couplingValues[] = {
    {eCoupling::ground, "Gnd", "gnd"},
    {eCoupling::dc, "DC", "dc"},
    {eCoupling::ac, "AC", "ac"},
    {eCoupling::lfReject, "LF", "acLf1", "LFReject"},
    {eCoupling::tv, "TV", "tv"},
    {eCoupling::lfReject3, text::none, "acLf3"},
    {eCoupling::vc, "VC", "vc"},
    {eCoupling::off, "OFF", "off"},
};
constexpr tEnumTable Values(eCoupling) {
    return couplingValues;
}
// clang-format on

}  // namespace orvista
