#pragma once

// What each type of measurement is called and needs.

#include <string_view>

#include "controls/enumerations/meas_type.h"

namespace orvista {

// Which markers show where the measurement was taken.
struct tMeasMarkers {
    bool x1 = false;
    bool y1 = false;
    bool x2 = false;
    bool y2 = false;
    bool operator==(const tMeasMarkers&) const = default;
};

struct tMeasTypeInfo {
    eMeasType type;
    std::string_view name;
    tMeasMarkers markers;
    bool twoSources;
    bool needsSamples;  // in tMeasSource::codes
    bool needsLevels;   // top and base
};

const tMeasTypeInfo* GetMeasTypeInfo(eMeasType type);  // null for none and what is no type

}  // namespace orvista
