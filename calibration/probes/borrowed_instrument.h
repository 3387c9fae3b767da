#pragma once

// Probes are measured with the instrument itself: its default setup, and one channel.

#include <string>

#include "controls/signal_sources.h"

namespace orvista {

// Takes the user's settings away for as long as it lives. They come back as they were, whatever happens meanwhile.
class cBorrowedInstrument {
public:
    explicit cBorrowedInstrument(int unit);
    ~cBorrowedInstrument();
    cBorrowedInstrument(const cBorrowedInstrument&) = delete;
    cBorrowedInstrument& operator=(const cBorrowedInstrument&) = delete;

private:
    std::string mSettings;
};

// The default setup with this channel alone, and nothing that computes with it.
void ShowOnly(int unit);

// Whether the instrument's own calibration allows it; tells the user when it doesn't.
bool IsReadyForProbes();

}  // namespace orvista
