#pragma once

// Where values lie on the screen: rows of a signal's axis, columns of its time.

#include <vector>

#include "controls/signal_sources.h"
#include "hardware/screen/rect.h"
#include "hardware/setup/acquisition_setup.h"
#include "ui/views/view.h"

namespace orvista {

// The windows that are shown now, and their parts of the screen. With zoom the main one is the upper half; a table
// takes that half for itself.
struct tShownWindow {
    eWindow window;
    Rect area;
};
std::vector<tShownWindow> ShownWindows();
Rect AreaOf(eWindow window);

// Columns and rows aren't cut to the window: what lies outside is shown at its edge, or not at all.
// x: seconds, hertz of a spectrum, volts in XY mode.
int ColumnOf(double x, eWindow window, eChanId source = eChanId::ch1);
int RowOfLevel(eChanId source, double value, eWindow window);
int GroundRow(eChanId source, eWindow window);  // of a digital channel or bus the middle of its trace

// Buses stand at the bottom of the grid, below the digital channels: first the digital ones, then what is decoded of
// the serial ones, the first one of each on top.
constexpr int decodeRowHeight = 21;
int GetDecodeRowBottom(eChanId bus);
Rect AreaOfBus(eChanId bus);
int TopOfBuses();  // without any just below the grid

// Of a readout so high at the lower end of the grid: above those of lower floors, without covering a bus.
Rect PlaceAtLowerEnd(eFloor floor, int left, int right, int height, int lowest = kGraticule.bottom);

// Of texts that stand there for a moment: they leave free what the cursors read.
int BottomOfLines();

// The marks of the time, at the upper end of each window.
constexpr int timeMarksHeight = 7;

// Those that are displayed, from back to front.
std::vector<eChanId> SourcesFromBack();

}  // namespace orvista
