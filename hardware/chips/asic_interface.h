#pragma once

// How sources are wired to the ASIC: trigger inputs and what differs between models.

#include <cstdint>

#include "controls/signal_sources.h"
#include "registers/trigger_network.h"

namespace orvista {

// The trigger input bus has 8 comparator inputs, two a channel: 0 is the high level's, 1 the low level's.
constexpr int ScopeInputOf(eChanId channel, int comparator) {
    return kAnalogSources.IsMember(channel) ? reg::ComparatorOf(Number(channel), comparator != 0) : 0;
}

constexpr int BitOfDigital(eChanId source) {
    return kDigitalBits.IsMember(source) ? Number(source) - Number(eChanId::d0) : 0;
}

// How much later than the edge path the pattern path must answer, in seconds.
double RequiredPatternDelay();

using reg::eExtTrigInput;
void SelectExtTrigInput(eExtTrigInput input);

}  // namespace orvista
