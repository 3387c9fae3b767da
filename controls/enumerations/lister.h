#pragma once

#include "controls/enumeration.h"

namespace orvista {

// clang-format off
// What the times of decoded packets count from.
enum class eListerTimeFormat { trigger, previousPacket };
inline constexpr tEnumEntry listerTimeFormatValues[] = {
    {eListerTimeFormat::trigger, "Trigger", "trigger"},
    {eListerTimeFormat::previousPacket, "Previous", "previous"},
};
constexpr tEnumTable Values(eListerTimeFormat) {
    return listerTimeFormatValues;
}
// clang-format on

}  // namespace orvista
