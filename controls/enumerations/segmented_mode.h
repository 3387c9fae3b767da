/*
 * Names the modes of segmented acquisition. As circular is a value of its own beside on, a
 * comparison with on alone misses it.
 */
#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
enum class eSegmentedMode { off, on, circular };
inline constexpr tEnumEntry segmentedModeValues[] = {
    {eSegmentedMode::off, text::off, "off"},
    {eSegmentedMode::on, text::on, "on"},
    {eSegmentedMode::circular, "Circular", "cir"},
};
constexpr tEnumTable Values(eSegmentedMode) {
    return segmentedModeValues;
}
// clang-format on

}  // namespace orvista
