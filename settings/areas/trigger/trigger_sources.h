// What a trigger or a serial bus can look at, on the largest model. The routines leave out what this one hasn't.
#pragma once

#include "hardware/frontend/signal_sources.h"

namespace orvista {

inline constexpr cSourceSet kTriggerSources = kAnalogSources | kDigitalBits;
inline constexpr cSourceSet kBusSignals = kTriggerSources | cSourceSet{eChanId::ext};
inline constexpr cSourceSet kEdgeSources =
    kBusSignals | cSourceSet{eChanId::line, eChanId::wgen, eChanId::wgenMod};

}  // namespace orvista
