#pragma once

#include <cstdint>

#include "controls/signal_sources.h"

namespace orvista {

// The colour in which texts name a signal: that of its trace. 0 for what is no signal.
std::uint8_t GetChanLabelStyle(eChanId source);

}  // namespace orvista
