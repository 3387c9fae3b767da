// Where a cursor can be: the axes of its source, as the screen shows them.
#pragma once

#include "controls/signal_sources.h"
#include "controls/value_formats.h"

namespace orvista::ctrl {

struct tMarkerAxis {
    Limits limits{0, 1};  // from edge to edge; a turn of the knob is about a pixel
    tUnit unit = blankUnit;

    double At(double fraction) const { return limits.min + fraction * (limits.max - limits.min); }
    double FractionOf(double position) const;  // 0 to 1, also from outside
    bool operator==(const tMarkerAxis&) const = default;
};

struct tMarkerAxes {
    tMarkerAxis x, y;
};
tMarkerAxes GetMarkerSourceAxes(eChanId source);

}  // namespace orvista::ctrl
