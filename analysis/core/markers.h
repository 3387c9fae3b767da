#pragma once

// The signal at the two vertical markers: its value, or the levels of many signals as a pattern.

#include <array>

#include "hardware/frontend/signal_sources.h"
#include "settings/enumerations/meas_status.h"

namespace orvista {

enum class eMarkerKind { off, value, pattern };

struct tMarkerSetup {
    eMarkerKind kind = eMarkerKind::off;
    std::array<eChanId, 2> sources{eChanId::none, eChanId::none};
    cSourceSet pattern;  // the signals whose levels are wanted
    std::array<double, 2> times{};
};

struct tMarkerReport {
    eMarkerKind kind = eMarkerKind::value;
    eMeasStatus status = eMeasStatus::noSignal;
    int marker = 0;  // 0 or 1
    double value = 0;
    // Of a pattern:
    cSourceSet high;
    cSourceSet changing;  // within the sample
    cSourceSet present;   // there is data
};

}  // namespace orvista
