#pragma once

// What the decoders of the serial buses found in a record: words, each with its sample. They are read with the
// measurement copies, all that the record has, as the next acquisition brings others; what a window shows of them is
// computed.

#include <cstdint>
#include <memory>
#include <vector>

#include "registers/serial_decoders.h"

namespace orvista {

using tBusWord = reg::SerialEntry;

struct tBusWords {
    std::vector<tBusWord> words;      // in order; their samples count from the trigger
    double interval = 0;              // seconds from one sample to the next; 0: the bus wasn't acquired
    std::int32_t first = 0, end = 0;  // the record's own samples

    bool IsAcquired() const { return interval > 0; }
};

// Of the last record. Buses count from 0; the second line is MISO of SPI. They stay as they are while somebody has
// them. Never null.
std::shared_ptr<const tBusWords> GetBusWords(int bus, int line = 0);

void ReadBusWords();  // on the signal path, after an acquisition

}  // namespace orvista
