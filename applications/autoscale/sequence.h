#pragma once

// Looks for signals on the inputs by the front end alone, without an acquisition.

#include <array>
#include <optional>

#include "applications/autoscale/trace_layout.h"
#include "controls/enumerations/logic_family.h"
#include "controls/signal_sources.h"
#include "runtime/abort_service.h"

namespace orvista {

struct tAutoscaleRequest {
    cSourceSet sources;          // where to look: analog and digital channels, the external trigger input
    eLogicFamily families[2];    // of the pods
    bool onlyDisplayed = false;  // all of them stay on the screen if there is a signal on one
    bool fastDebug = false;      // places traces by their ground
    int busRows = 0;             // of digital and serial buses that stay on the screen
    double mainScale = 0;        // seconds a division, as it is
};

struct tAutoscaleResult {
    cSourceSet sources;  // to be shown
    std::array<tTracePlace, 4> channels;
    std::array<double, 4> trigLevels{};
    eTraceSize digitalSize = eTraceSize::medium;
    struct tPod {
        eLogicFamily family;
        double threshold;
    };
    std::optional<tPod> pods[2];          // where a pod has a signal
    std::optional<double> externalLevel;  // likewise
    eChanId trigSource = eChanId::ch1;
    double mainScale = 0;
};

enum class eAutoscaleEnd : std::uint8_t { found, nothingFound, aborted };

// An abort since this is there counts: it may come while the settings are being prepared.
[[nodiscard]] cAbortable AutoscaleMayAbort();
// The channels are on and acquired, the signal path is halted, nothing but scale and offset shapes the signals. The
// front end stays as the search leaves it: the caller has all its settings applied anew.
eAutoscaleEnd ExecuteAutoscale(const tAutoscaleRequest& request, tAutoscaleResult& result);

}  // namespace orvista
