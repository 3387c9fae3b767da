#pragma once

// Probes are measured with the instrument itself: its default setup, and one channel.

namespace orvista {

// For as long as it lives.
class cBorrowedInstrument {
public:
    explicit cBorrowedInstrument(int unit);
    ~cBorrowedInstrument();
    cBorrowedInstrument(const cBorrowedInstrument&) = delete;
    cBorrowedInstrument& operator=(const cBorrowedInstrument&) = delete;
};

// The default setup with this channel alone, and nothing that computes with it.
void ShowOnly(int unit);

// Whether the instrument's own calibration allows it; tells the user when it doesn't.
bool IsReadyForProbes();

}  // namespace orvista
