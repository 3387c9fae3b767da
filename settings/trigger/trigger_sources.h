// What a trigger or a serial bus can look at.
#pragma once

#include "controls/signal_sources.h"

namespace orvista {

// On the largest model. The routines leave out what this one hasn't.
inline constexpr cSourceSet kTriggerSources = kAnalogSources | kDigitalBits;
inline constexpr cSourceSet kBusSignals = kTriggerSources | cSourceSet{eChanId::ext};
inline constexpr cSourceSet kEdgeSources = kBusSignals | cSourceSet{eChanId::line, eChanId::wgen, eChanId::wgenMod};

namespace ctrl {

class cCtrl;

// Those of them that this model has.
cSourceSet OnThisModel(const cSourceSet& sources);
// Channels that a MIL-STD-1553 or ARINC 429 bus compares with two levels: no other trigger can use them.
cSourceSet BusLevelSources();
// A source that is compared with an upper and a lower level in place of its trigger level.
bool HasTwoTriggerLevels(eChanId source);

// Limits routine of the settings that choose a source to trigger on.
void AdjTrigSrc(cCtrl& source);

}  // namespace ctrl

}  // namespace orvista
