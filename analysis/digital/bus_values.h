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

// The levels in a sample of both pods, which has two bits a channel: its level, and whether it changed meanwhile.
std::uint16_t LevelsOf(std::uint32_t word);
std::uint16_t ChangesOf(std::uint32_t word);
// The levels of a bus's members, packed from bit 0 up.
std::uint16_t PackMembers(std::uint16_t levels, std::uint16_t members);

// In the zoomed window when there is one, else in the main window.
tBusValues GetBusValues(eChanId bus);

}  // namespace orvista
