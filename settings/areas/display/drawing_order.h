// Which source is drawn over which: `zOrder` holds a byte for each source, its number + 1, the front one first.
#pragma once

#include "hardware/frontend/signal_sources.h"

namespace orvista::ctrl {

/// What was switched on or chosen last is drawn over the others. Not while a setup is recalled, which has an order of
/// its own.
void bringChanToFront(eChanId source, bool on = true);

}  // namespace orvista::ctrl
