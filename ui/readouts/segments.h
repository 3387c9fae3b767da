#pragma once

#include "controls/availability.h"

namespace orvista {

extern const cRule tellsSegment;  // a segment is told beside the menu's title

}  // namespace orvista
