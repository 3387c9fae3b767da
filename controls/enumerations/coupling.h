#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
/// Of inputs (ground, DC, AC) and of the trigger's path.
enum class eCoupling { ground, dc, ac, lfReject, tv, lfReject3, vc, off };
inline constexpr tEnumEntry couplingValues[] = {
    {eCoupling::ground, {4000, "Gnd"}, "gnd"},
    {eCoupling::dc, {4001, "DC"}, "dc"},
    {eCoupling::ac, {4002, "AC"}, "ac"},
    {eCoupling::lfReject, {4003, "LF"}, "acLf1", "LFReject"},
    {eCoupling::tv, {4004, "TV"}, "tv"},
    {eCoupling::lfReject3, text::none, "acLf3"},
    {eCoupling::vc, {4005, "VC"}, "vc"},
    {eCoupling::off, {4006, "OFF"}, "off"},
};
constexpr tEnumTable Values(eCoupling) {
    return couplingValues;
}
// clang-format on

}  // namespace orvista
