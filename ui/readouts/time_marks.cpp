// At the grid's upper edge: where the trigger lies, the time reference, and which part of the main window zoom shows.

#include <algorithm>

#include "analysis/search/search_events.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/display/display_controls.h"
#include "settings/power/power_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/search/search_controls.h"
#include "settings/timebase/run_control.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

// Draws small marks in the top rows of the main and the zoomed window, and a bar at the main
// window's lower edge for the part that zoom shows. Both windows share DrawMarks, which gets its
// columns from ColumnOf for that window and its rows from Strip. The rules decide which of the
// three views appear: the main window's marks need normal time mode and no table, the zoomed one's
// need zoom, and the bar needs both windows.
constexpr std::uint8_t triggerInk = 90;
constexpr int markHeight = timeMarksHeight;

// --- Trigger and reference

// Points down, or sideways when the trigger lies outside.
void DrawTriggerMark(int column, const Rect& strip) {
    const bool before = column < strip.left;
    // The strip's own top row is passed, so this tests the column alone.
    if (strip.Contains(column, strip.top)) {
        for (int i = 0; i < markHeight; ++i) {
            // The top row is the widest, 2 * markHeight - 1 columns, and the last one is the
            // single column of the trigger.
            const int half = markHeight - 1 - i;
            FillRect({column - half, column + half, strip.top + i, strip.top + i}, triggerInk, kDrawingPlane);
        }
        return;
    }
    for (int half = 0; half <= markHeight / 2; ++half) {
        // The point lies one column inside the edge beyond which the trigger is, and the mark
        // widens towards the middle of the window.
        const int x = before ? strip.left + 1 + half : strip.right - 1 - half, middle = strip.top + markHeight / 2;
        FillRect({x, x, middle + half, middle - half}, triggerInk, kDrawingPlane);
    }
}

// Its outline is smaller than the trigger's mark, so that both show when they meet.
void DrawReferenceMark(int column, const Rect& strip) {
    constexpr int size = 4;
    // Four rows of 7, 5, 3 and 1 columns.
    for (int i = 0; i < size; ++i) {
        FillRect({column - size + i + 1, column + size - i - 1, strip.top + i, strip.top + i}, ink::text,
                 kDrawingPlane);
    }
}

int ReferenceColumn(eWindow window) {
    // The zoomed window has its reference in the centre whatever timeRef says. In the main window
    // left and right lie 256 columns to either side of that.
    if (window == eWindow::zoom || timeRef == eTimeRef::center) return 337;
    return timeRef == eTimeRef::left ? 81 : 593;
}

// Where found events lie, pointing down. Those that meet make one broad mark.
void DrawSearchTicks(eWindow window, const Rect& strip) {
    constexpr std::uint8_t tickInk = 13;
    if (!searchActive) return;
    const auto result = SearchResult();
    const auto draw = [&](int first, int last) {
        for (int i = 0; i < markHeight; ++i) {
            // Rows are drawn from the bottom up, wider by a column at both sides after every
            // second row, and cut at the strip's edges.
            const int wider = i / 2, row = strip.bottom - i;
            FillRect({std::max(first - wider, strip.left), std::min(last + wider, strip.right), row, row}, tickInk,
                     kDrawingPlane);
        }
    };
    // A negative last means that no mark is begun. It is -2 so that even column 0 passes the test
    // for a new mark.
    int first = 0, last = -2;
    for (const tSearchEvent& event : result->events) {
        // Events with segment 0 are shown whichever segment is chosen.
        if (event.segment > 0 && event.segment != indexSegment) continue;
        const int column = ColumnOf(event.time, window);
        if (column < strip.left || column > strip.right) continue;
        // Neighbouring columns join: after 100, column 101 extends the mark and 102 begins
        // another. This expects the events in order of time.
        if (column > last + 1) {
            if (last >= 0) draw(first, last);
            first = column;
        }
        last = column;
    }
    // The loop draws a mark when the next one begins, so the last is still due here.
    if (last >= 0) draw(first, last);
}

void DrawMarks(eWindow window, const Rect& strip) {
    // Ticks come first and the reference last, so the small reference mark stays visible on top of
    // the trigger's. The trigger is at time 0.
    DrawSearchTicks(window, strip);
    DrawTriggerMark(ColumnOf(0, window), strip);
    DrawReferenceMark(ReferenceColumn(window), strip);
}

Rect Strip(eWindow window) {
    const Rect area = AreaOf(window);
    return {area.left, area.right, area.top + markHeight - 1, area.top};
}

const cRule hasTime = rules::Is(timeMode, eTimeMode::normal);
const cRule isZoomed = rules::Is(zoomMode, eState::on);
const cRule hasTable =
    rules::When(IsTableShown, {&listerDisplay, &analyzeFeature, &pwrState, &pwrAnalysisMode, &pwrHarmonicsDisp});
const cRule hasMainWindow = rules::All(&hasTime, rules::Not(&hasTable));

View mainView{.place = [](const View&) { return Strip(eWindow::main); },
              .layer = eLayer::grid,
              .rule = &hasMainWindow,
              .draw = [](View& view) { DrawMarks(eWindow::main, view.area); },
              .reads = {&mainDelay, &mainRange, &timeRef, &zoomMode, &searchActive, &navigateSearchWfmEvents}};
// The time reference is not among the controls read, as ReferenceColumn ignores it for this
// window.
View zoomView{.place = [](const View&) { return Strip(eWindow::zoom); },
              .layer = eLayer::grid,
              .rule = &isZoomed,
              .draw = [](View& view) { DrawMarks(eWindow::zoom, view.area); },
              .reads = {&dlydDelay, &dlydRange, &searchActive, &navigateSearchWfmEvents}};

// --- The zoomed part

// At the main window's lower edge; never too narrow to be seen.
Rect PlaceZoomBar(const View&) {
    constexpr int narrowest = 8, height = 7;
    const Rect strip = AreaOf(eWindow::main);
    int first = ColumnOf(dlydDelay - dlydRange / 2, eWindow::main),
        last = ColumnOf(dlydDelay + dlydRange / 2, eWindow::main);
    if (last - first + 1 < narrowest) {
        // Widens about the middle: columns 300 to 301 become 296 to 303, which is 8 columns.
        first = (first + last) / 2 - narrowest / 2;
        last = first + narrowest - 1;
    }
    // The width is limited before the clamp, whose lower bound must not exceed its upper one. A
    // bar that reaches over an edge is then moved inside rather than cut.
    const int width = std::min(last - first + 1, strip.Width());
    first = std::clamp(first, strip.left, strip.right - width + 1);
    return {first, first + width - 1, strip.bottom, strip.bottom - height + 1};
}

void DrawZoomBar(View& view) {
    DrawFramedBox(view.area, false, {ink::lightEdge, ink::darkEdge, ink::titleBand, colour::transparent}, kDrawingPlane,
                  0);
}

const cRule showsBar = rules::All(&isZoomed, &hasMainWindow, rules::Is(delayedMainView, eDelayedMainView::zoomWindow));
View barView{.place = PlaceZoomBar,
             .layer = eLayer::grid,
             .rule = &showsBar,
             .draw = DrawZoomBar,
             .reads = {&dlydDelay, &dlydRange, &mainDelay, &mainRange, &timeRef}};

const cViewList views{&mainView, &zoomView, &barView};

}  // namespace
}  // namespace orvista
