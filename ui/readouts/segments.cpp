// Which segment of the memory is being filled, analysed or shown, beside the menu's title, and when the first one came.

#include "ui/readouts/segments.h"

#include <cstdio>

#include "controls/menu_texts.h"
#include "hardware/acquisition/acquisition_routines.h"
#include "hardware/acquisition/segment_times.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/clocks.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/search/search_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using namespace std::chrono_literals;

constexpr int font = 0;
constexpr tMenuText segment{"Segment"}, firstTime{"Segment 1 Time"};

void DrawHint(const View& view, std::string text, std::uint8_t colour) {
    FitTextToWidth(text, font, view.area.Width());
    DrawTextInRect(text, view.area, {.across = Align::end}, colour, colour::none, font, kDrawingPlane);
}

std::string Progress(int number, int count) {
    return MenuText(segment) + " " + OutOf(std::to_string(number), count);
}

// The number at the last drawing; DrawFilling compares with it to notice a new segment.
int lastSeen = 0;  // under the lock of all drawing

// It blinks while the next one waits for its trigger.
void DrawFilling(View& view) {
    const int filled = SegTimeTags().CurrentSegment();
    // Stores the new number and compares it with the old one in one step. A segment that has just
    // come is bright at once, even in the dark phase; while the number stays, the phase decides.
    const bool isNew = std::exchange(lastSeen, filled) != filled;
    DrawHint(view, Progress(filled, wantedSegments), isNew || view.phase ? ink::text : ink::dim);
}

void DrawAnalyzed(View& view) {
    // The view that calls this names no controls to watch, so it relies on being drawn anew every
    // 200 ms to follow the analysis.
    DrawHint(view, Progress(GetAnalyzedSegment(), acqSegments), ink::text);
}

void DrawShown(View& view) {
    DrawHint(view, ShownSegmentText(), ink::text);
}

void DrawFirstTime(View& view) {
    DrawHint(view, MenuText(firstTime) + ": " + FormatDateTime("%Y-%m-%d %X", SegTimeTags().FirstSegmentClock()),
             ink::text);
}

const cRule isSegmented = IsNot(segmentedState, eSegmentedMode::off);
// The rules for filling, analysing and showing exclude each other, because their three views share
// the same place beside the title. A new state there must keep that up, or two texts would
// overlap.
const cRule isFilling = All(&isSegmented, IsNot(runMode, eRunMode::stopped));
// Doesn't ask whether segments are switched on: the analysis is told as soon as nothing is being
// filled.
const cRule isAnalyzed = All(Not(&isFilling), Is(analyzeSegmentsState, eState::on));
const cRule isShown = All(&isSegmented, Is(runMode, eRunMode::stopped), Not(&isAnalyzed),
                          IsOneOf(menu, {eMenuId::segments, eMenuId::navigate}));
const cRule isToldHere = All(&isShown, Is(menu, eMenuId::segments));  // the navigation menu does it by itself
// Builds on isShown, not on isToldHere, so the first time also appears in the navigation menu.
// Without any segments there is no time to tell.
const cRule hasFirstTime = All(&isShown, IsNot(acqSegments, 0));

// Where these menus have no softkeys.
constexpr Rect besideSoftkeys{layout::Softkey(4).left, layout::Softkey(5).right, 467, 449};

View fillingView{.area = layout::menuHint,
                 .rule = &isFilling,
                 .draw = DrawFilling,
                 .reads = {&wantedSegments},
                 .manage = {.mode = eViewMode::blinks, .period = 400ms}};
View analyzedView{.area = layout::menuHint,
                  .rule = &isAnalyzed,
                  .draw = DrawAnalyzed,
                  .manage = {.mode = eViewMode::periodic, .period = 200ms}};
View shownView{.area = layout::menuHint,
               .rule = &isToldHere,
               .draw = DrawShown,
               .reads = {&acqSegments, &indexSegment, &indexedTimeTag}};
View firstTimeView{
    .area = besideSoftkeys, .rule = &hasFirstTime, .draw = DrawFirstTime, .reads = {&acqSegments, &runMode}};
const cViewList views{&fillingView, &analyzedView, &shownView, &firstTimeView};

}  // namespace

// Covers the views that write beside the title. The first segment's time is left out, as it has a
// place of its own by the softkeys.
const cRule tellsSegment = Any(&isFilling, &isAnalyzed, &isToldHere);

// The last segment's time is told in short.
std::string ShownSegmentText() {
    // Without the second test an empty memory, with a count of 0, would make any index the last
    // one.
    const bool isLast = indexSegment >= SegTimeTags().Count() && SegTimeTags().Count() != 0;
    char text[80];
    // The numbers are padded to four places, so the text keeps its layout as they grow: segment 3
    // of 25 gives "Segment    3 of   25 @ ". snprintf cuts longer names at the end of the buffer.
    // Get is needed because a variadic call takes the plain number, not the control.
    std::snprintf(text, sizeof text, "%s %4d %s %4d @ %s", MenuText(segment).c_str(), indexSegment.Get(),
                  MenuText(outOf).c_str(), acqSegments.Get(), isLast ? "~" : "");
    return text + indexedTimeTag.FormatValue(readoutText, isLast ? 4 : 6);
}

}  // namespace orvista
