#pragma once

#include "controls/enumeration.h"
#include "controls/menu_texts/common.h"

namespace orvista {

// clang-format off
// What the 10 MHz connector does.
enum class eAcqRefSignalMode { off, output, input };
inline constexpr tEnumEntry acqRefSignalModeValues[] = {
    {eAcqRefSignalMode::off, text::off, "off"},
    {eAcqRefSignalMode::output, "Output", "output"},
    {eAcqRefSignalMode::input, "Input", "input"},
};
constexpr tEnumTable Values(eAcqRefSignalMode) {
    return acqRefSignalModeValues;
}
// clang-format on

}  // namespace orvista
