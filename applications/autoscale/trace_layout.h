#pragma once

// Gives each trace that autoscale found a share of the screen. Heights and places are codes: 25 a division, 200 the
// screen, 128 its centre.

#include <vector>

#include "applications/autoscale/channel_search.h"
#include "settings/digital/digital_values.h"

namespace orvista {

struct tTraceShare {
    int height, centre;
};
struct tTraceLayout {
    eTraceSize digitalSize = eTraceSize::medium;
    std::vector<tTraceShare> analog;  // from the top
};
// Digital traces stand at the bottom, above them the analog ones with equal shares, but for those that are higher even
// at the largest scale. `grounded`: for traces that are placed by their 0 V.
tTraceLayout LayoutAnalogTraces(const std::vector<const cChannelSearch*>& analog, int digitalCount, bool grounded);

struct tTracePlace {
    double scale = 1, offset = 0;  // volts a division, volts
};
// The largest picture that fits the share, with the signal's middle in its centre.
tTracePlace RelocateScopeChan(const cChannelSearch& found, tTraceShare share);
// The same with 0 V in the centre, so that levels can be compared at a glance.
tTracePlace RelocateGrounded(const cChannelSearch& found, tTraceShare share);

}  // namespace orvista
