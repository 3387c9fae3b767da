#pragma once

// The frequency counters: what the control word of a counter (freq_cntr1 to 4) selects, and what its status tells.

#include <cstdint>

#include "registers/bit_field.h"

namespace reg {

constexpr std::uint32_t counterGate = 1, counterRestart = 2;
constexpr std::uint32_t countsPeriods = 0x6800, countsPrescaled = 0x7C00;
constexpr Field<int> counterInput{4, 6};

// Inputs: D0 to D15, the channels' comparators, the external one, and the ASIC's own signals.
constexpr int counterExternal = 20, firstCounterSignal = 21;
constexpr int CounterInputOfComparator(int comparator) {  // as ComparatorOf gives it
    return comparator < 4 ? 16 + comparator : 28 + comparator;
}
enum eCounterSignal { triggerSignal = 1, masterClockSignal = 5, oscillatorSignal = 8, prescaledTriggerSignal = 10 };

enum class eCounterStatus : std::uint8_t { idle = 0, complete = 1, noSignal = 2, counting = 6 };
constexpr Field<eCounterStatus> counterStatus{0, 3};

}  // namespace reg
