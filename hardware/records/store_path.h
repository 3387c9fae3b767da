#pragma once

// The way from the converters into acquisition memory: which channels are stored, how, and how many of the converter's
// samples become one. What the channels do can be read here at any time, without an acquisition.

#include <cstdint>

#include "hardware/setup/acquisition_factors.h"

namespace orvista {

void InitStorePath();
void ProgramStorePath(const cDvrAcqFactors& record);  // one kind of record; one without sources stores nothing

// Parts of the store path that can rest while nothing is stored.
enum class eStoreClocks : std::uint8_t { all = 31, withoutFirst = 26, withoutSecond = 28, least = 24 };
void SetStoreClocks(eStoreClocks clocks);

// An ASIC's converter has four quarters, which its stored channels share evenly. A channel that isn't stored has none.
struct tQuarters {
    int asic = 0;
    int first = 0;
    int count = 0;
    bool operator==(const tQuarters&) const = default;
};
tQuarters QuartersOf(eChanId channel);

// The highest and lowest converter code of a stored channel since the last call.
struct tCodeExtremes {
    int highest = 0;
    int lowest = 0;
};
tCodeExtremes ReadCodeExtremes(eChanId channel);

// The mean code of a stored channel: sum for a while, stop, then read. 0 when nothing was summed.
void SumCodes(bool on);
double ReadMeanCode(eChanId channel);

}  // namespace orvista
