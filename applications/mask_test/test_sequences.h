#pragma once

// Tests that set the instrument up by themselves: eyes of serial signals under the mask that is loaded, a log of
// acquisitions, and a sweep of the wave generator. They work as a remote program does, on a thread of their own, while
// panel and programs go on.

#include <string>

namespace orvista {

struct tMaskSequence {
    enum class eKind { canLow, canHigh, flexRay1, flexRay4, mil1553, dataLogger, frequencySweep };
    eKind kind{};
    int bitRate = 0;
    int bus = 0;       // serial bus 1 or 2; 0: none
    int frame = 0;     // of FlexRay; 0: all
    double level = 0;  // of the trigger, in volts
};

// Ends the one before. False when there is no mask for it.
bool StartMaskSequence(const tMaskSequence& sequence);
// What stops the run or the mask test ends it, too. An eye borrows trigger, time base, display and bus.
void EndMaskSequence();
// What was logged is over: the instrument has its defaults.
void EndDataLog();
// The command that starts the one that runs; empty when there is none.
std::string MaskSequenceCommand();

}  // namespace orvista
