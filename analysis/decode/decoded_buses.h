#pragma once

// Where the decode pass leaves the packets for everybody who shows them.

#include "analysis/decode/packets.h"

namespace orvista {

void SetDecodedBus(int bus, tDecodedBus decoded);

}  // namespace orvista
