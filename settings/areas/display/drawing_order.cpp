/*
 * Moves a source's byte to the front of `zOrder` and keeps the rest in order: from 1 2 3 4, source
 * number 2 gives 3 1 2 4.
 */
#include "settings/areas/display/drawing_order.h"

#include <algorithm>

#include "settings/areas/display/display_controls.h"
#include "settings/engine.h"

namespace orvista::ctrl {

void bringChanToFront(eChanId source, bool on) {
    if (!on || source < eChanId::ch1 || Number(source) >= kSources || CtrlSys().recalling) return;
    // A requested order not yet in force is built upon, so that a second call does not undo the
    // first.
    std::string order = zOrder.WasSet() ? zOrder.Requested() : zOrder.Get();
    const auto place = std::find(order.begin(), order.end(), static_cast<char>(Number(source) + 1));
    if (place == order.begin() || place == order.end()) return;
    std::rotate(order.begin(), place, place + 1);
    zOrder.Set(order);
}

}  // namespace orvista::ctrl
