#pragma once

// A view: one thing on the screen beside the waveforms. It knows when it is there and how it is drawn; the view manager
// decides when that happens.

#include <chrono>
#include <cstdint>
#include <vector>

#include "settings/availability.h"

namespace orvista {

// What time does to a view.
enum class eViewMode : std::uint8_t {
    stays,
    blinks,
    popUp,        // goes away after its period; one at a time
    popUpBrings,  // likewise, and takes further views away with it
    periodic,     // drawn anew at each period
    readout,      // erased after its period
};

struct tViewManageDef {
    eViewMode mode = eViewMode::stays;
    std::chrono::milliseconds period{0};
    std::chrono::milliseconds shownPeriod{0};  // of a pop-up that is opened again while it is shown
    bool redrawsCovered = false;               // when it goes away; else it is drawn once more
    bool onlyWhileAvailable = false;
};

struct View {
    tViewManageDef manage{};
    const cRule* rule = nullptr;  // there while it holds; none: always
    int unit = -1;                // for a rule that names a family
    void (*draw)(View& view, bool highlight, bool erase, int state) = nullptr;
    ctrl::cCtrl* control = nullptr;  // whose value it shows
    std::vector<View*> covers{};     // drawn anew when it goes away
    const cRule* secondRule = nullptr;
    const void* layout = nullptr;  // what its draw routine needs
    bool drawn = false;
};

}  // namespace orvista
