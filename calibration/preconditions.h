#pragma once

// Whether the inputs are ready for a calibration: its cable in each of them, and nothing else.

#include <span>

namespace orvista {

// Tells the log why not, and of which channel. With the default setup, and the signal path halted.
bool HasCalCable(std::span<const int> channels);

}  // namespace orvista
