#pragma once

// What the digital buses say: after each acquisition the values of each bus and the screen columns where they begin.

#include <cstdint>
#include <vector>

#include "controls/signal_sources.h"

namespace orvista {

struct tBusValue {
    int column;          // of the grid
    std::uint16_t bits;  // the members' levels, the lowest channel first
    bool operator==(const tBusValue&) const = default;
};

struct tBusValues {
    std::vector<tBusValue> values;
    int end = 0;  // the column after the last one that the record covers
};

// In the zoomed window when there is one, else in the main window.
tBusValues GetBusValues(eChanId bus);

}  // namespace orvista
