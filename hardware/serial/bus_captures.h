#pragma once

// The words that the serial decoders have stored beside the samples of a record. The signal path reads them with the
// record; nobody else does.

#include <cstdint>
#include <vector>

#include "hardware/setup/ticks.h"

namespace orvista {

// A word stands where its item ends, a start or stop on its edge.
struct tBusWord {
    std::int32_t sample = 0;  // counted from the trigger
    std::uint32_t word = 0;
};
static_assert(sizeof(tBusWord) == 8);  // as they come out of memory

struct tBusCapture {
    static constexpr std::size_t longest = 1'000'000;  // words

    std::vector<tBusWord> words;  // in the order of time
    tTicks period = 0;            // from one sample to the next; 0: the bus wasn't decoded
    tTicks start = 0, end = 0;    // of the record, counted from the trigger

    bool IsValid() const { return period > 0; }
    tTicks TimeOf(std::int64_t sample) const { return sample * period; }
};

// Those of the record on the screen, for all buses that were decoded.
void ReadBusCaptures();
// Buses count from 0. SPI has a second line, MISO.
const tBusCapture& BusCapture(int bus, int line = 0);

}  // namespace orvista
