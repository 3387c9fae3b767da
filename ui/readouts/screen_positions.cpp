/*
 * Turns times, frequencies and levels into columns and rows of the screen, and finds places for
 * buses and for readouts at the lower end of the grid. ColumnOf and RowOfLevel first choose an
 * axis or a scale for the source, then map the value onto the grid or onto one half of it when
 * zoom is on. Places at the lower end build on each other: the rows of decoded serial buses come
 * first, digital buses stand above them, and readouts are lifted over whatever they would cover.
 * Nothing is stored here; a place follows from the settings at the moment of the call, so callers
 * must ask again after a change.
 */
#include "ui/readouts/screen_positions.h"

#include <algorithm>
#include <cmath>

#include "hardware/setup/display_settings.h"
#include "runtime/platform_profile.h"
#include "settings/channel/channel_controls.h"
#include "settings/display/display_controls.h"
#include "settings/math/math_controls.h"
#include "settings/serial/protocols.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

constexpr int columns = 640, divisionsWide = 10, divisionsHigh = 8;

// The value at the left edge of the grid and how much the full width covers, in the unit of the
// axis.
struct tAxis {
    double left, span;
};
tAxis TimeAxis(eWindow window) {
    if (window == eWindow::zoom) return {dlydDelay - dlydRange / 2, dlydRange};
    // The part of the width that lies before the reference. With a range of 10 ms, no delay and
    // the reference at the left, the axis runs from -1 ms to 9 ms.
    const double reference = timeRef == eTimeRef::left ? 0.1 : timeRef == eTimeRef::right ? 0.9 : 0.5;
    return {mainDelay - mainRange * reference, mainRange};
}

// The zoom window shows the same part of a spectrum as of the time.
tAxis FrequencyAxis(int function, eWindow window) {
    const double span = funcFftSpan[function], start = funcFftCenter[function] - span / 2;
    const tAxis all = TimeAxis(eWindow::main), shown = TimeAxis(window);
    if (all.span <= 0) return {start, span};
    // If the main window shows 0 to 10 ms and the zoom 2 to 4 ms, a spectrum of 0 to 100 kHz
    // starts at 20 kHz in the zoom and spans 20 kHz.
    return {start + span * (shown.left - all.left) / all.span, span * shown.span / all.span};
}

bool IsSpectrum(eChanId source) {
    // Membership is tested first, because funcOp may be indexed with functions only.
    return kFunctions.IsMember(source) && funcOp[IndexInKind(source)] == eFiltType::fft;
}

// `middle` is the value that lies on the middle row of a window.
struct tScale {
    double perDivision, middle;
};
tScale ScaleOf(eChanId source) {
    const int index = source == eChanId::none ? 0 : IndexInKind(source);
    if (kAnalogSources.IsMember(source)) return {chanScale[index], chanOffset[index]};
    if (kFunctions.IsMember(source)) return {funcScale[index], funcOffset[index]};
    if (kReferences.IsMember(source)) {
        const tShownScale scale = GetDisplaySettings().references[static_cast<std::size_t>(index)];
        return {scale.perDivision, scale.offset};
    }
    // Sources without a scale get one unit per division, which also keeps RowOfLevel from dividing
    // by zero.
    return {1, 0};
}

// Without any just below the grid.
int TopOfDecodeRows() {
    // Uses the places that the rows have before serialRowPosition lifts them. A bus with two rows
    // and its bottom at 415 has its top at 374.
    int top = kGraticule.bottom + 1;
    for (int bus = 0; bus < PlatformProfile().serialBuses; ++bus)
        if (const int rows = DecodeRowCount(bus); rows > 0)
            top = std::min(top, GetDecodeRowBottom(eChanId::ser1 + bus) - decodeRowHeight * rows + 1);
    return top;
}

int Limited(double place) {
    constexpr double farOutside = 10'000;
    // Clamped before the conversion, as a double outside the range of int has no defined result.
    // Rounding down keeps -0.5 outside at -1, where a plain cast would give 0.
    return static_cast<int>(std::floor(std::clamp(place, -farOutside, farOutside)));
}

}  // namespace

Rect AreaOf(eWindow window) {
    if (!zoomMode) return kGraticule;
    return window == eWindow::main ? Rect{kGraticule.left, kGraticule.right, 219, kGraticule.top}
                                   : Rect{kGraticule.left, kGraticule.right, kGraticule.bottom, 220};
}

std::vector<tShownWindow> ShownWindows() {
    std::vector<tShownWindow> windows;
    // The zoom window has to come last: AreaOfBus takes the back one for the serial rows. With a
    // table and no zoom the list is empty, so callers must check before they use front or back.
    if (!IsTableShown()) windows.push_back({eWindow::main, AreaOf(eWindow::main)});
    if (zoomMode) windows.push_back({eWindow::zoom, AreaOf(eWindow::zoom)});
    return windows;
}

int ColumnOf(double x, eWindow window, eChanId source) {
    tAxis axis = TimeAxis(window);
    if (timeMode == eTimeMode::xy) {
        // In XY mode the first channel gives the horizontal axis, whatever the source. At 1 V per
        // division and no offset it runs from -5 V to 5 V, so 2.5 V lies 480 columns from the left
        // edge.
        axis = {chanOffset[0] - chanScale[0] * divisionsWide / 2, chanScale[0] * divisionsWide};
    } else if (IsSpectrum(source)) {
        axis = FrequencyAxis(IndexInKind(source), window);
    }
    return kGraticule.left + Limited(axis.span > 0 ? (x - axis.left) / axis.span * columns : 0);
}

int RowOfLevel(eChanId source, double value, eWindow window) {
    const tScale scale = ScaleOf(source);
    // The middles lie between two rows: 219 ends the upper half and 220 starts the lower one. At 1
    // V per division and no offset, 2 V lies on row 119 of the whole grid, or on row 69 of the
    // main window with zoom.
    const double middle = !zoomMode ? 219.5 : window == eWindow::main ? 119.5 : 319.5;
    const double rows = zoomMode ? 200.0 / divisionsHigh : 400.0 / divisionsHigh;
    return Limited(middle - (value - scale.middle) / scale.perDivision * rows);
}

int GetDecodeRowBottom(eChanId bus) {
    constexpr int lowest = 415;
    int rows = 0;  // below
    // Buses with a higher index stand lower. If two buses have one row each, the second has its
    // bottom at 415 and the first at 394.
    for (int other = IndexInKind(bus) + 1; other < PlatformProfile().serialBuses; ++other)
        rows += DecodeRowCount(other);
    return lowest - decodeRowHeight * rows;
}

// The row position counts divisions upwards from the bus's own place, so 2 means 100 rows higher.
static int BottomInWholeGrid(int bus) {
    return GetDecodeRowBottom(eChanId::ser1 + bus) -
           static_cast<int>(serialRowPosition.Get(bus) * (400.0 / divisionsHigh));
}

Rect AreaOfBus(eChanId bus) {
    if (kSerialSources.IsMember(bus)) {
        const int index = IndexInKind(bus), height = decodeRowHeight * DecodeRowCount(index);
        // In a smaller window its middle goes with the traces.
        const std::vector<tShownWindow> windows = ShownWindows();  // none beside a list that fills the screen
        const Rect window = windows.empty() ? Rect(kGraticule) : windows.back().area;
        const double size = double(window.bottom - window.top + 1) / (kGraticule.bottom - kGraticule.top + 1);
        const double above = serialRowPosition.Get(index) * (400.0 / divisionsHigh) + height / 2.0;
        // The middle is scaled, but the text keeps its height. A single row of 21 lifted by two
        // divisions has its middle 110.5 above; in a half-size window that becomes 55.25, less
        // 10.5, so it rises 44 rows. The limit of 0 keeps it from sinking below its own place.
        const int rise = std::max(0, static_cast<int>(above * size - height / 2.0));
        int bottom = GetDecodeRowBottom(bus) - rise;
        // There its rows stay above those that they stand above.
        for (int other = 0; other < PlatformProfile().serialBuses; ++other)
            if (const int rows = DecodeRowCount(other);
                rows > 0 && BottomInWholeGrid(index) <= BottomInWholeGrid(other) - decodeRowHeight * rows)
                bottom = std::min(bottom, AreaOfBus(eChanId::ser1 + other).top - 1);
        // Comes last, so staying inside the window outranks staying above other buses. The calls
        // to itself before this end, because they go to a bus that stands strictly lower in the
        // whole grid.
        bottom = std::max(bottom, window.top + height);
        return {kGraticule.left, kGraticule.right, bottom, bottom - height + 1};
    }
    constexpr int height = 25;
    // b1 moves up by one height only while b2 is displayed; otherwise it takes the lower place
    // itself.
    const bool isAboveOther = bus == eChanId::b1 && SignalSources().displayed.Get().IsMember(eChanId::b2);
    const int rows = TopOfDecodeRows();
    const int bottom = rows - 1 - (isAboveOther ? height : 0);
    return {kGraticule.left, kGraticule.right, bottom, bottom - height + 1};
}

int TopOfBuses() {
    int top = TopOfDecodeRows();
    for (const eChanId bus : SignalSources().displayed.Get() & kDigitalBuses) top = std::min(top, AreaOfBus(bus).top);
    return top;
}

// As low as `lowest` allows.
static int BottomBesideBuses(int lowest, int height) {
    std::vector<Rect> rows;
    for (const eChanId bus : SignalSources().displayed.Get() & (kDigitalBuses | kSerialSources))
        rows.push_back(AreaOfBus(bus));
    // From the lowest to the highest, so that one pass is enough: a readout lifted over one row
    // can only meet rows that come later.
    std::ranges::sort(rows, std::greater(), &Rect::bottom);
    int bottom = lowest;
    for (const Rect& row : rows)
        if (row.top <= bottom && row.bottom > bottom - height) bottom = row.top - 1;
    // If there is no room left below the top of the grid, the readout goes back to `lowest` and
    // may cover a bus.
    return bottom - height < kGraticule.top ? lowest : bottom;
}

Rect PlaceAtLowerEnd(eFloor floor, int left, int right, int height, int lowest) {
    constexpr int frequenciesHeight = 16;  // of a logarithmic grid
    if (gratType == eGratType::logX) lowest = std::min(lowest, kGraticule.bottom - frequenciesHeight);
    // Lower floors are settled before the buses, since the search for a gap starts from the lowest
    // row still free.
    lowest = std::min(lowest, TopOfFloors(eFloor::statistics, floor, left, right) - 1);
    const int bottom = BottomBesideBuses(lowest, height);
    return {left, right, bottom, bottom - height + 1};
}

int BottomOfLines() {
    return std::min(layout::messageLine.bottom, TopOfFloors(eFloor::cursors, eFloor::texts) - 1);
}

int GroundRow(eChanId source, eWindow window) {
    if (kDigitalBuses.IsMember(source) || kSerialSources.IsMember(source))
        return (AreaOfBus(source).top + AreaOfBus(source).bottom) / 2;
    if (!kDigitalBits.IsMember(source)) return RowOfLevel(source, 0, window);
    const auto rows =  // a copy: the settings themselves are gone after this line
        GetDisplaySettings()
            .digitalRows[static_cast<std::size_t>(Index(window))][static_cast<std::size_t>(IndexInKind(source))];
    return (rows.top + rows.bottom) / 2;
}

std::vector<eChanId> SourcesFromBack() {
    const cSourceSet displayed = SignalSources().displayed.Get();
    std::vector<eChanId> sources;
    // A character holds the number of its source plus one, the front one first. Inserting at the
    // beginning reverses that, so the front one ends up last and is drawn over the others.
    for (const char place : zOrder.Get()) {
        const eChanId source{static_cast<unsigned char>(place) - 1};
        if (displayed.IsMember(source)) sources.insert(sources.begin(), source);
    }
    return sources;
}

}  // namespace orvista
