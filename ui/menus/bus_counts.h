#pragma once

#include <string>

namespace orvista {

// What the decoder of a bus, from 0, has counted: "FRAMES: 0000001200  NULL: 0000000012(1.0%) ...", or that it is off.
// For the menus; they are drawn anew while they are shown.
std::string UartCounts(int bus);
std::string A429Counts(int bus);
// Of the bus that the menus show, whatever its protocol counts; empty for the others.
std::string FrameCounts();

}  // namespace orvista
