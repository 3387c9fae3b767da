#pragma once

// The times that the ASIC waits around a trigger, as counts for its delay registers.

#include <cstdint>

#include "hardware/setup/acquisition_factors.h"

namespace orvista {

inline constexpr std::uint64_t kEndlessDelay = 0xFF'FFFF'FFFF;  // all 40 bits: the record never ends by itself

struct tAcqDelays {
    std::uint64_t preTrigger = 0;   // steps of 5 ns from the arm until a trigger is accepted
    std::uint64_t postTrigger = 0;  // the next two in steps of 6.4 ns (8 ns with the 4 GSa/s clock):
    std::uint64_t screen = 0;       // together from the trigger until the record is full
    bool operator==(const tAcqDelays&) const = default;
};

// preSkew and postSkew: what channel skews and trigger path add, in ticks.
tAcqDelays ComputeDelays(const cDvrAcqFactors& factors, const cDvrXAxis& axis, tTicks preSkew, tTicks postSkew);

class cTriggerDelays {
public:
    void Init();  // as while nothing is set up
    void Write(const tAcqDelays& delays);
    // Triggers don't come faster than this, since each waits long enough before it. 0: no limit.
    void SetTriggerRateLimit(double triggersPerSecond);

private:
    std::uint64_t mMinimumPreTrigger = 0;
};

}  // namespace orvista
