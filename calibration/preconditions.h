#pragma once

// Whether the inputs are ready for a calibration: its cable in each of them, and nothing else.

#include <span>
#include <string>

namespace orvista {

// Those that aren't, by their names on the panel: "2, Ext Trig"; the log tells why. With the default setup, and the
// signal path halted. Ends early when somebody has cancelled.
std::string InputsNotReady(std::span<const int> channels);

}  // namespace orvista
