#pragma once

// The sample clock: its source and its phase-locked loop.

#include <cstdint>

namespace orvista {

class cPellinClocks {
public:
    // Nothing is done on a board that an external oscillator clocks. A loop that doesn't lock is a hardware fault.
    void SetUp(int clockMode, bool fiveGigasamples);
    void SetClockMode(int clockMode);  // 0 internal, 1 and 2 with the reference connector as output and input
    bool IsLocked() const;

private:
    // The words of the loop's three registers. Returns interrupt_status after it was cleared.
    std::uint32_t ProgramPll(std::uint32_t r, std::uint32_t control, std::uint32_t n);
};

cPellinClocks& Clocks();

}  // namespace orvista
