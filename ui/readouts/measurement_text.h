#pragma once

// Installed measurements in words: "Freq(1):" and "5.0000kHz", or "No edges".

#include <string>

#include "analysis/core/measurement.h"
#include "hardware/screen/rect.h"

namespace orvista {

// For files and programs, in English: "Delay(1R-2F)" without escape codes.
std::string FormatMeasTitleText(int slot);

// A status of its own stands in the value's place. The value has as many digits as fit, three at least.
std::string FormatMeasResultText(const tMeasResult& result, int maximumWidth, int font, int mostDigits = 5);
// A value in the unit of that measurement.
std::string FormatMeasValue(const tMeasResult& result, double value, int maximumWidth, int font);

// The signals in the colours of their traces. What doesn't fit is taken from the measurement's name.
void DrawMeasTitle(int slot, const Rect& line, std::uint8_t behind = 0);

}  // namespace orvista
