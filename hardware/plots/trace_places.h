#pragma once

// Where traces lie on the screen. What was collected or captured of them (persistence) lies there, too, so it goes when
// one of them is moved, rescaled or hidden.

#include <array>
#include <vector>

#include "controls/signal_sources.h"
#include "hardware/setup/change_records.h"

namespace orvista {

struct tTracePlace {
    eChanId source;
    eWindow window;
    std::array<double, 4> edges;  // what the window's left, right, lower and upper edge are to the source
    bool operator==(const tTracePlace&) const = default;
};

class cTracePlaces {
public:
    void Set(std::vector<tTracePlace> places);

private:
    std::vector<tTracePlace> mPlaces;
};

}  // namespace orvista
