#pragma once

// Finds edges, pulses, slow or fast transitions and runts in a channel's whole record, once for each record. The
// thresholds are those of its measurements.

#include "analysis/search/search_events.h"
#include "controls/enumerations/search_mode.h"
#include "controls/enumerations/slope.h"
#include "controls/enumerations/time_qual.h"
#include "controls/signal_sources.h"
#include "hardware/records/edge_database.h"

namespace orvista {

struct tWaveSearch {
    eSearchMode kind = eSearchMode::off;  // a bus's packets are searched elsewhere
    eChanId source = eChanId::none;
    eSlope slope = eSlope::positive;  // of edges and transitions; the polarity of pulses and runts
    // Of a pulse's or runt's width, or a transition's time, in seconds. The limits themselves don't match.
    eTimeQual qualifier = eTimeQual::none;
    double lessThan = 0;
    double greaterThan = 0;
    double rangeMin = 0;
    double rangeMax = 0;
};

// Both with the signal path halted. The events found so far are gone; the record on the screen is searched when the
// path goes on.
void SetWaveSearch(const tWaveSearch& search);
void SearchAgain();
// Something has changed, and its events aren't there yet.
bool IsSearchPending();

// Runts need the database's partial edges, everything else the complete ones.
std::vector<tSearchEvent> FindEvents(const tWaveSearch& search, const tMeasDb& edges);

}  // namespace orvista
