#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// The low pass of an input, or the high-frequency reject of the trigger's path.
enum class eBwLimit { off, on };
inline constexpr tEnumEntry bwLimitValues[] = {
    {eBwLimit::off, text::off, "off", "OFF"},
    {eBwLimit::on, text::on, "on", "ON"},
};
constexpr tEnumTable Values(eBwLimit) {
    return bwLimitValues;
}

// The noise reject of the trigger's path: a wider hysteresis.
enum class eNRejLimit { off, on };
inline constexpr tEnumEntry nRejLimitValues[] = {
    {eNRejLimit::off, text::off, "off", "OFF"},
    {eNRejLimit::on, text::on, "on", "ON"},
};
constexpr tEnumTable Values(eNRejLimit) {
    return nRejLimitValues;
}

}  // namespace orvista
