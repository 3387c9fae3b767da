#pragma once

#include <string>

#include "controls/availability.h"

namespace orvista {

extern const cRule tellsSegment;  // a segment is told beside the menu's title

std::string ShownSegmentText();  // its number and its time

}  // namespace orvista
