#pragma once

#include <cstdint>
#include <span>

namespace orvista {

// Prints what the keyboard's controller finds wrong with itself: a code and two data bytes.
void ReportKeyboardError(std::span<const std::uint8_t> payload);

}  // namespace orvista
