#pragma once

// The signal at the two vertical markers: its value, or the levels of many signals as a pattern.

#include <array>

#include "controls/enumerations/meas_status.h"
#include "controls/signal_sources.h"
#include "hardware/setup/change_records.h"

namespace orvista {

enum class eMarkerKind { off, value, pattern };

struct tMarkerSetup {
    eMarkerKind kind = eMarkerKind::off;
    std::array<eChanId, 2> sources{eChanId::none, eChanId::none};  // whose value is wanted
    cSourceSet pattern{};                                          // whose levels are
    std::array<double, 2> times{};
};

struct tMarkerReport {
    eMarkerKind kind = eMarkerKind::value;
    int marker = 0;  // 0 or 1
    eMeasStatus status = eMeasStatus::noSignal;
    double value = 0;
    // Of a pattern. Analog channels are high above their trigger level.
    cSourceSet high{};
    cSourceSet changing{};  // within the sample
    cSourceSet present{};   // there is data
};

// The levels of the pattern's signals at a time.
tMarkerReport ReadPattern(const cSourceSet& pattern, double time, eWindow window);

}  // namespace orvista
