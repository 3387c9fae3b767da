// Which source is drawn over which: `zOrder` holds a byte for each source, its number + 1, the front one first.
#pragma once

#include <vector>

#include "controls/control.h"
#include "controls/signal_sources.h"

namespace orvista::ctrl {

// What was switched on or chosen last is drawn over the others. Not while a setup is recalled, which has an order of
// its own.
void BringChanToFront(eChanId source, bool on = true);

// From back to front.
std::vector<eChanId> GetDrawOrder(const cSourceSet& sources = SignalSources().displayed.Get());

// Tells the hardware, after the order or the displayed sources have changed: a routine of settings.
void PassDrawOrder(cCtrl&);

}  // namespace orvista::ctrl
