#pragma once

#include "analysis/search/packet_search.h"

namespace orvista::ctrl {

// What the present settings search for on a bus: which cells of the list have to hold what.
tPacketSearch PacketsOn(int bus);

}  // namespace orvista::ctrl
