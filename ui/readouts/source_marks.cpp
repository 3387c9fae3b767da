// The strip left of the grid: where the ground of each signal lies, and the trigger's levels.

#include <algorithm>
#include <cstdlib>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/channel/channel_controls.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/display/display_controls.h"
#include "settings/math/math_controls.h"
#include "settings/serial/serial_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/trigger/trigger_sources.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/state/trigger_level.h"
#include "ui/views/layout.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;

// Marks each source at the left edge of the windows shown, by a flag, number or symbol at the row
// of its ground, and the levels of an analog trigger source by a T. The view calls DrawWindow for
// each window; that fetches the trigger's levels once and uses them for the arrows, for moving
// flags aside and for the Ts. PlaceIn turns a row into a place within the strip. Order matters, as
// later marks cover earlier ones: arrows, then grounds from back to front, then the Ts.
constexpr std::uint8_t selectedDigital = 30;

constexpr int tip = 13, halfHeight = 6, arrowHeight = 4;  // of a flag: the column at which it narrows
constexpr int besideTrigger = 6;                          // where it begins beside a T

enum class eEnd { inside, above, below };
// The row is the middle of the mark. If the end is not inside, the row has been moved into the
// window and no longer tells the true level.
struct tMarkPlace {
    int row;
    eEnd end;
};
// A level outside of its window is marked at the window's end.
tMarkPlace PlaceIn(const Rect& strip, int row) {
    // Half a flag plus its arrow, 10 rows, so that a mark at the end just fits: with the top at 50
    // its middle is at 60, the body begins at 54 and the arrow's last row is 50.
    constexpr int half = halfHeight + arrowHeight;
    // A row exactly on the edge still counts as inside; the part of its flag that sticks out is
    // left to the clip in DrawWindow.
    if (row < strip.top) return {strip.top + half, eEnd::above};
    if (row > strip.bottom) return {strip.bottom - half, eEnd::below};
    return {row, eEnd::inside};
}

// --- Grounds

// A flag that points at the row, or out of the window.
void DrawFlag(int left, const tMarkPlace& place, std::uint8_t colour) {
    const int row = place.row;
    FillRect({left, tip, row + halfHeight, row - halfHeight}, colour, kDrawingPlane);
    // Columns 14, 15 and 16 reach 5, 3 and 1 rows to either side of the middle, which makes the
    // point towards the grid.
    for (int i = 1; i <= 3 && place.end == eEnd::inside; ++i) {
        const int half = halfHeight + 1 - 2 * i;
        FillRect({tip + i, tip + i, row + half, row - half}, colour, kDrawingPlane);
    }
    // The arrow adds four rows beyond the body, each a column narrower at both sides: with left at
    // 1 they run from columns 2 to 12 down to columns 5 to 9.
    for (int i = 1; i <= arrowHeight && place.end != eEnd::inside; ++i) {
        const int y = place.end == eEnd::above ? row - halfHeight - i : row + halfHeight + i;
        FillRect({left + i, tip - i, y, y}, colour, kDrawingPlane);
    }
}

// The channels' badges are short enough to leave room for a T on the same rows.
void DrawGroundMark(eChanId source, const tMarkPlace& place, bool isBesideTrigger) {
    const std::uint8_t colour = GetChanLabelStyle(source);
    const std::string symbol = SourceSymbol(source);
    const int width = GetTextWidth(boldFont, symbol);
    // A flag normally ends at the tip, so a wider symbol starts further left, but not before
    // column 1. Sources that aren't analog stay there even beside a T, which then covers their
    // left part.
    const int left = isBesideTrigger && kAnalogSources.IsMember(source) ? besideTrigger : std::max(1, tip - width);
    DrawFlag(left, place, colour);
    const Rect box{left, left + width + 1, place.row + halfHeight, place.row - halfHeight};
    // The symbol takes the background's colour, so it must come after the flag that it stands on.
    DrawTextInRect(symbol, box, {}, colour::background, 0, boldFont, kDrawingPlane);
}

// Digital channels on the same rows share a mark; else it is the channel's number, as that of the chosen one always is.
void DrawDigitalMark(eChanId bit, const tMarkPlace& place, const Rect& strip) {
    // Unlike the flags, a digital mark is left out when its row is outside of the window.
    if (place.end != eEnd::inside) return;
    const int position = GetDigitalBitPosition(bit);
    const auto sharesRows = [&](eChanId other) {
        // Membership is tested before the position, since the sources searched below are of all
        // kinds and a position is asked of digital channels only.
        return other != bit && kDigitalBits.IsMember(other) && GetDigitalBitPosition(other) == position;
    };
    const bool isChosen = bit == digitalChanSelect;
    // The chosen channel's number takes the place of the others' mark. If the chosen one is off it
    // draws none, so the others must still draw theirs.
    if (!isChosen && sharesRows(digitalChanSelect) && IsSourceOn(digitalChanSelect)) return;
    // Each member of a group draws the same sign at the same place, so the marks simply coincide.
    const bool isGroup = !isChosen && std::ranges::any_of(SourcesFromBack(), sharesRows);
    const std::uint8_t colour = isChosen ? selectedDigital : GetChanLabelStyle(bit);
    const std::string text = isGroup ? "\033fsI\033fd" : std::to_string(IndexInKind(bit));
    DrawTextInRect(text, {strip.left, strip.right - 1, place.row + 8, place.row - 7}, {.across = Align::end}, colour, 0,
                   plainFont, kDrawingPlane);
}

// With zoom, buses are only in the zoomed window.
void DrawBusMark(eChanId bus, int row, const Rect& strip) {
    if (row < strip.top || row > strip.bottom) return;
    DrawTextInRect(SourceSymbol(bus), {strip.left, strip.right - 1, row + 8, row - 7}, {.across = Align::end},
                   GetChanLabelStyle(bus), 0, boldFont, kDrawingPlane);
}

// --- Trigger levels

// A T left of the grounds, so that both can be read at the same row.
void DrawTriggerMark(eChanId source, double level, eWindow window, const Rect& strip) {
    const tMarkPlace place = PlaceIn(strip, RowOfLevel(source, level, window));
    const std::uint8_t colour = GetChanLabelStyle(source);
    const int row = place.row;
    // Clears columns 0 to 5 first, so that a long badge beneath does not run into the T. A flag
    // that moved aside begins at column 6 and stays whole.
    FillRect({0, besideTrigger - 1, row + 6, row - 6}, ink::behind, kDrawingPlane);
    FillRect({0, 4, row - 4, row - 5}, colour, kDrawingPlane);
    FillRect({2, 2, row + 5, row - 5}, colour, kDrawingPlane);
}

// The source whose levels are marked, or none.
eChanId LevelSource() {
    const eChanId source = TriggerSource();
    // The test for an analog source must come first, as the index into chanOn is valid for these
    // alone.
    const bool shown = kAnalogSources.IsMember(source) && chanOn[IndexInKind(source)] && timeMode != eTimeMode::xy;
    return shown ? source : eChanId::none;
}

// Gives no level, one, or two with the high one first. Without a source the list is empty, so the
// loops over it draw nothing and no row is asked for a missing source.
std::vector<double> TriggerLevels(eChanId source) {
    if (source == eChanId::none) return {};
    const int channel = IndexInKind(source);
    if (!HasTwoTriggerLevels(source)) return {chanTrigLevel[channel]};
    return {chanTrigLevelHigh[channel], chanTrigLevelLow[channel]};
}

// The arrow from the T to the grid lies behind the grounds.
void DrawTriggerArrows(const std::vector<double>& levels, eChanId source, eWindow window, const Rect& strip) {
    for (const double level : levels) {
        const auto [row, end] = PlaceIn(strip, RowOfLevel(source, level, window));
        // A level beyond the window keeps its T at the window's end but gets no arrow, since there
        // is no row in the grid to point at.
        if (end != eEnd::inside) continue;
        FillRect({7, 12, row, row}, GetChanLabelStyle(source), kDrawingPlane);
        // The head narrows from 7 rows at column 12 to a single one at column 15.
        for (int i = 0; i < 4; ++i)
            FillRect({12 + i, 12 + i, row + 3 - i, row - 3 + i}, GetChanLabelStyle(source), kDrawingPlane);
    }
}

// --- The strip

void DrawWindow(eWindow window, const Rect& strip) {
    const cClip clip(strip);
    const eChanId trigger = LevelSource();
    const std::vector<double> levels = TriggerLevels(trigger);
    DrawTriggerArrows(levels, trigger, window, strip);
    const auto isBesideTrigger = [&](int row) {
        return std::ranges::any_of(levels, [&](double level) {
            // Flag and T both reach 6 rows from their middle, so they touch up to a distance of
            // 12: a T at 112 begins at row 106, where a flag at 100 ends. Rows are compared after
            // PlaceIn, because marks pushed to the same end meet as well.
            return std::abs(PlaceIn(strip, RowOfLevel(trigger, level, window)).row - row) <= 2 * halfHeight;
        });
    };
    for (const eChanId source : SourcesFromBack()) {
        if (timeMode == eTimeMode::xy && source == eChanId::ch1) continue;  // its axis lies
        const tMarkPlace place = PlaceIn(strip, GroundRow(source, window));
        if (kDigitalBits.IsMember(source)) {
            DrawDigitalMark(source, place, strip);
        } else if (kDigitalBuses.IsMember(source) || kSerialSources.IsMember(source)) {
            // Takes the row as it was before PlaceIn, because DrawBusMark drops a bus outside of
            // the window and could not tell from a row that was moved in.
            DrawBusMark(source, GroundRow(source, window), strip);
        } else {
            DrawGroundMark(source, place, isBesideTrigger(place.row));
        }
    }
    for (const double level : levels) DrawTriggerMark(trigger, level, window, strip);
}

// The columns come from the strip, the rows from each window shown. The controls under reads
// include those that the drawing depends on through its helpers, such as the rows and the order of
// sources.
View stripView{.area = layout::markerStrip,
               .draw =
                   [](View& view) {
                       for (const auto& [window, area] : ShownWindows()) {
                           DrawWindow(window, {view.area.left, view.area.right, area.bottom, area.top});
                       }
                   },
               .reads = {&zOrder,
                         &zoomMode,
                         &timeMode,
                         &listerDisplay,
                         &chanOn,
                         &chanScale,
                         &chanOffset,
                         &trigMode,
                         &edgeSrc,
                         &trigSrcSel,
                         &chanTrigLevel,
                         &chanTrigLevelHigh,
                         &chanTrigLevelLow,
                         &funcOn,
                         &funcScale,
                         &funcOffset,
                         &wfmMemMasterState,
                         &wfmMemState,
                         &wfmMemYScale,
                         &wfmMemYOffset,
                         &digitalState,
                         &digitalBitState,
                         &digitalBitPosition,
                         &digitalTraceSize,
                         &digitalChanSelect,
                         &digitalBus1State,
                         &digitalBus2State,
                         &serialDecodeMasterState,
                         &serialDecodeState,
                         &serialRowPosition,
                         &serialDecodeMode}};
const cViewList views{&stripView};

}  // namespace
}  // namespace orvista
