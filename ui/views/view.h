#pragma once

// A view: one thing on the screen beside the waveforms. It knows when it is there, which settings it shows and how it
// is drawn; the view manager (view_manager.h) decides when that happens, and brings back what it covered.
//
//     View delayView{.area = layout::delay, .draw = DrawDelay, .reads = {&ctrl::mainDelay, &ctrl::zoomMode}};
//     const cViewList views({&delayView, &timeScaleView});

#include <chrono>
#include <cstdint>
#include <functional>
#include <vector>

#include "controls/availability.h"
#include "hardware/screen/rect.h"

namespace orvista {

// From back to front. The first one lies behind the waveforms. Panels stand on the grey around the grid; all above them
// show what lies behind them where they draw nothing. A table covers the grid's labels, a sheet all readouts.
enum class eLayer : std::uint8_t { back, panel, grid, table, sheet, popUp, dialog, message, saver };

// What stands one above the other at the grid's lower end, from below. A view draws itself anew with whatever stands
// below it. `PlaceAtLowerEnd` (ui/readouts/screen_positions.h) finds its place.
enum class eFloor : std::uint8_t { none, grid, buses, statistics, maskTest, settings, cursors, texts };

// What time does to a view.
enum class eViewMode : std::uint8_t {
    stays,
    blinks,    // drawn anew at each period, with the other phase
    periodic,  // drawn anew at each period
    popUp,     // there only after AddManagedView, for its period; it closes the pop-up before
    readout,   // likewise, but beside others
};

struct tViewManageDef {
    eViewMode mode = eViewMode::stays;
    std::chrono::milliseconds period{0};  // in steps of 200 ms; of a pop-up, 0: until it is closed
    std::function<bool()> isStale{};      // of a periodic one: only then; none: always
    std::function<void()> ended{};        // called when its time has run out, with the lock of all drawing
};

struct View {
    Rect area{};                               // on the screen
    std::function<Rect(const View&)> place{};  // of a view that moves: its area, asked before each drawing
    eLayer layer = eLayer::panel;
    eFloor floor = eFloor::none;
    const cRule* rule = nullptr;  // there while it holds; none: always
    int unit = -1;                // for a rule that names a family
    // Draws into the drawing plane, inside `area`, which is clean. It never waits and posts nothing.
    std::function<void(View&)> draw{};
    std::vector<ctrl::Parent> reads{};  // the settings that it shows; those of its rule needn't be named
    tViewManageDef manage{};

    // For the draw routine.
    bool highlighted = false;  // its key was just pressed, its knob just turned
    bool phase = false;        // of a blinking view

    // The manager's own.
    bool drawn = false;
    bool pending = false;
    Rect shown{};  // where it stands
};

}  // namespace orvista
