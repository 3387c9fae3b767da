#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
// What stands beside the graticule: nothing, the cursors' positions or the installed measurements.
enum class eMeasMode { off, cursor, quickMeasure };
inline constexpr tEnumEntry measModeValues[] = {
    {eMeasMode::off, text::off, "off"},
    {eMeasMode::cursor, "Cursor", "cursor"},
    {eMeasMode::quickMeasure, "Quick Measure", "quickMeas"},
};
constexpr tEnumTable Values(eMeasMode) {
    return measModeValues;
}
// clang-format on

}  // namespace orvista
