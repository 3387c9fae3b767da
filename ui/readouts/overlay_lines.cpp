// The twelve lines that the hardware draws over the waveforms: cursors, the edges of the zoomed part, and for a moment
// the trigger's level when it changes, and a measurement threshold while the entry knob turns it.

#include <algorithm>

#include "hardware/screen/drawing.h"
#include "hardware/screen/palettes.h"
#include "runtime/clocks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/channel/channel_controls.h"
#include "settings/display/display_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/preferences/preference_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/menus/menu_table.h"
#include "ui/readouts/screen_positions.h"
#include "ui/state/trigger_level.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace std::chrono_literals;

// The hardware's numbers. Those of the cursors come in pairs, for cursor 1 and 2; 4 and 5 are one for each window.
enum eLine { y = 0, yZoomed = 2, level = 4, x = 6, xZoomed = 8, zoomEdge = 10 };

// A set bit is a piece of the line, a clear one a gap, repeated after `length` bits. 124 in 7 bits
// is 1111100, five set and two clear; 4092 in 12 bits has ten set and two clear, so the two
// cursors can be told apart without colour. A single set bit gives a solid line.
struct tDashes {
    std::uint32_t pattern;
    int length;
};
constexpr tDashes cursorDashes[] = {{124, 7}, {4092, 12}}, solid{1, 1};
constexpr std::uint8_t chosen = colour::marker[0], other = colour::marker[1], levelInk = colour::marker[2];

// Cut to its window: what lies outside shows at the edge.
void Lie(int line, int row, const Rect& window, std::uint8_t colour, tDashes dashes) {
    // Rows grow downwards, so the window's top is the lower limit of the clamp. After the position
    // come the far end and then the near end of the line.
    GuiDvr().SetMarker(line, std::clamp(row, window.top, window.bottom), window.right, window.left, colour,
                       dashes.pattern, dashes.length);
}
void Stand(int line, int column, const Rect& window, std::uint8_t colour, tDashes dashes) {
    GuiDvr().SetMarker(line, std::clamp(column, window.left, window.right), window.bottom, window.top, colour,
                       dashes.pattern, dashes.length);
}

// --- Cursors

bool IsSelected(eMarkerSelect one, eMarkerSelect both) {
    // With the pair selected this holds for both cursors, so both are drawn in the chosen colour.
    return markerSelect == one || markerSelect == both;
}

// The members are references to the controls, so one table built at the start is enough:
// DrawCursor reads the values of the moment through it.
struct tCursor {
    const cEnumCtrl<eState>&xOn, &yOn;
    const cF64Ctrl &x, &y;
    const cEnumCtrl<eChanId>& source;
    eMarkerSelect selectsX, selectsY;
};
// The index is the number that DrawCursor adds to the hardware's line, so cursor 1 has to be
// first.
const tCursor cursors[] = {
    {marker1XOn, marker1YOn, marker1X, marker1Y, marker1Src, eMarkerSelect::x1, eMarkerSelect::y1},
    {marker2XOn, marker2YOn, marker2X, marker2Y, marker2Src, eMarkerSelect::x2, eMarkerSelect::y2},
};

void DrawCursor(int number, eWindow window, bool isShown) {
    const tCursor& cursor = cursors[number];
    const bool zoomed = window == eWindow::zoom;
    const int standing = (zoomed ? xZoomed : x) + number, lying = (zoomed ? yZoomed : y) + number;
    const Rect area = AreaOf(window);
    // A cursor without a source is placed by the first channel, because both ColumnOf and
    // RowOfLevel need one.
    const eChanId source = cursor.source.IsEmpty() ? eChanId::ch1 : cursor.source.Get();
    if (isShown && cursor.xOn) {
        Stand(standing, ColumnOf(cursor.x, window, source), area,
              IsSelected(cursor.selectsX, eMarkerSelect::x1x2) ? chosen : other, cursorDashes[number]);
    } else {
        // Every pass either sets or clears a line. Merely skipping it would leave a cursor on the
        // screen after it was switched off.
        GuiDvr().ClearMarker(standing);
    }
    if (isShown && cursor.yOn) {
        Lie(lying, RowOfLevel(source, cursor.y, window), area,
            IsSelected(cursor.selectsY, eMarkerSelect::y1y2) ? chosen : other, cursorDashes[number]);
    } else {
        GuiDvr().ClearMarker(lying);
    }
}

bool IsShown(eWindow window) {
    const std::vector<tShownWindow> windows = ShownWindows();
    return std::ranges::find(windows, window, &tShownWindow::window) != windows.end();
}

void DrawLines(View&) {
    // A window that isn't shown is visited too, because its lines have to be cleared.
    for (const eWindow window : {eWindow::main, eWindow::zoom}) {
        const bool isShown = IsShown(window) && !analyzeSegmentsState;
        for (const int number : {0, 1}) DrawCursor(number, window, isShown);
    }
    const bool showsEdges = zoomMode && IsShown(eWindow::main) && delayedMainView == eDelayedMainView::zoomIntensify;
    for (const int edge : {0, 1}) {
        // The edges lie half a range on either side of the delay: with a delay of 2 µs and a range
        // of 1 µs they are at 1.5 and 2.5 µs.
        const double time = dlydDelay + (edge - 0.5) * dlydRange;
        if (showsEdges) {
            Stand(zoomEdge + edge, ColumnOf(time, eWindow::main), AreaOf(eWindow::main), levelInk, solid);
        } else {
            GuiDvr().ClearMarker(zoomEdge + edge);
        }
    }
}

// The lines aren't on a plane: these views only know when they are to be set anew, each on a free point beside the
// grid.
constexpr Rect freePoint{kGraticule.right + 1, kGraticule.right + 1, kGraticule.bottom, kGraticule.bottom};
// Besides the cursors' own settings these are the scales, offsets and ranges that turn a value
// into a row or a column. Without them the lines would stay where they were when the waveform
// moves.
View linesView{
    .area = freePoint,
    .draw = DrawLines,
    .reads = {&marker1XOn,      &marker2XOn,    &marker1YOn, &marker2YOn, &marker1X,     &marker2X,
              &marker1Y,        &marker2Y,      &marker1Src, &marker2Src, &markerSelect, &analyzeSegmentsState,
              &zoomMode,        &mainDelay,     &mainRange,  &timeRef,    &dlydDelay,    &dlydRange,
              &delayedMainView, &listerDisplay, &chanScale,  &chanOffset, &funcScale,    &funcOffset,
              &funcFftCenter,   &funcFftSpan}};

// --- The trigger's level

struct tLevelLine {
    // The control and its value as the last pass saw them, for NoteChange to compare with.
    const cF64Ctrl* level = nullptr;
    double value = 0;
    // The time in milliseconds, on the clock of GetTimeMs, at which the trigger's level disappears
    // again.
    std::int64_t until = 0;
    // Whether the last pass left the line on, so that it gets cleared once.
    bool isOn = false;
};
tLevelLine levelLine;  // under the lock of all drawing

// Only a level that was moved, not one that came with another source or setup.
void NoteChange() {
    constexpr std::int64_t shownMs = 2000;
    const cF64Ctrl* level = TriggerLevel();
    const double value = level ? level->Get() : 0;
    // The comparison needs the old level and value, so it comes before they are overwritten. A
    // change seen at 10000 ms keeps the line until 12000; further changes put that off. The first
    // pass finds no earlier level and shows nothing.
    if (level && level == levelLine.level && value != levelLine.value) levelLine.until = GetTimeMs() + shownMs;
    levelLine.level = level;
    levelLine.value = value;
}

// Finds the control of the softkey that the entry knob works on, and only in the analyze menu. The
// result is null if that isn't one of the three absolute thresholds.
const cF64Ctrl* TurnedThreshold() {
    const cCtrl* turned = menu == eMenuId::analyze ? SoftkeyOfEntry(int(menuEntryIn.Get())).control : nullptr;
    for (const cF64Ctrl* threshold :
         {&measDefThresholdAbsoluteBot, &measDefThresholdAbsoluteMid, &measDefThresholdAbsoluteTop})
        if (turned == threshold) return threshold;
    return nullptr;
}

void DrawLevelLine(View&) {
    // This comes first even if a threshold is shown: the level is followed all the time, and
    // levelLine.value is used below.
    NoteChange();
    const cF64Ctrl* threshold = TurnedThreshold();
    const eChanId source = threshold ? measDefThresholdSrc.Get() : TriggerSource();
    // A threshold has a value for each source, hence the index. It goes before the trigger's
    // level, as both use the same lines.
    const double value = threshold ? threshold->Get(Number(source)) : levelLine.value;
    const bool isOn =
        threshold || (levelLine.level && GetTimeMs() < levelLine.until && kAnalogSources.IsMember(source));
    // Nothing to do if the line is off and was off before. The pass in which it goes off gets
    // through and clears it.
    if (!isOn && !levelLine.isOn) return;
    levelLine.isOn = isOn;
    for (const eWindow window : {eWindow::main, eWindow::zoom}) {
        const int line = level + static_cast<int>(window);
        if (isOn && IsShown(window)) {
            Lie(line, RowOfLevel(source, value, window), AreaOf(window), levelInk, solid);
        } else {
            GuiDvr().ClearMarker(line);
        }
    }
}

// The end of the 2 seconds changes no setting, so the view has to be called periodically; the line
// can go off up to about 400 ms late. Its point is one up from that of linesView, so the two areas
// don't overlap.
View levelView{.area = {freePoint.left, freePoint.right, freePoint.bottom - 1, freePoint.top - 1},
               .draw = DrawLevelLine,
               .reads = {&chanTrigLevel, &chanTrigLevelHigh, &chanTrigLevelLow, &trigMode, &edgeSrc, &trigSrcSel,
                         &menuEntryIn, &measDefThresholdSrc, &measDefThresholdAbsoluteBot, &measDefThresholdAbsoluteMid,
                         &measDefThresholdAbsoluteTop},
               .manage = {.mode = eViewMode::periodic, .period = 400ms}};

const cViewList views{&linesView, &levelView};

}  // namespace
}  // namespace orvista
