#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
/// What the times of decoded packets count from.
enum class eListerTimeFormat { trigger, previousPacket };
inline constexpr tEnumEntry listerTimeFormatValues[] = {
    {eListerTimeFormat::trigger, {7800, "Trigger"}, "trigger"},
    {eListerTimeFormat::previousPacket, {7801, "Previous"}, "previous"},
};
constexpr tEnumTable Values(eListerTimeFormat) {
    return listerTimeFormatValues;
}
// clang-format on

}  // namespace orvista
