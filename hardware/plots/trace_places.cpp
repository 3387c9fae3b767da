/*
 * Compares new trace places with the previous ones and clears the collected picture if an old one
 * is gone; order and additions don't matter.
 */
#include "hardware/plots/trace_places.h"

#include <algorithm>

#include "hardware/screen/display_controller.h"

namespace orvista {

void cTracePlaces::Set(std::vector<tTracePlace> places) {
    const auto stays = [&](const tTracePlace& place) { return std::ranges::find(places, place) != places.end(); };
    if (!std::ranges::all_of(mPlaces, stays)) DispDvr().ClearAutostore();
    mPlaces = std::move(places);
}

}  // namespace orvista
