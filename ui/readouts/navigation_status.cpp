/*
 * Tells in a line of text which way the navigation goes and where it is, and shows that line in a
 * pop-up. Two views share the place, the drawing and the settings they read: one for playing,
 * governed by its rule alone, and one for single steps, which ShowNavigationStatus adds for a
 * while after storing the direction in lastStep. Their rules exclude each other, and neither is
 * shown in the navigation menu.
 */
#include "ui/readouts/navigation_status.h"

#include <algorithm>
#include <atomic>

#include "analysis/search/search_events.h"
#include "controls/menu_texts.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/search/navigation.h"
#include "settings/search/search_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/readouts/screen_positions.h"
#include "ui/readouts/segments.h"
#include "ui/softkeys/softkey_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/managed_views.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using namespace std::chrono_literals;

constexpr tMenuText searchEvent{"Search event"};

// Written by ShowNavigationStatus and read whenever the text is composed. It is atomic, so the two
// may happen in different threads.
std::atomic<int> lastStep = 0;

// The direction is cut to -3 to 3 and moved up by 3 to index the seven letters: -1 takes index 2,
// "t", 0 takes "w", and -5 counts as -3 and takes "v".
std::string Arrow(int direction) {
    return SymbolText(
        std::string_view("vutwxyz").substr(static_cast<std::size_t>(std::clamp(direction, -3, 3) + 3), 1));
}

std::string EventText() {
    const int count = CountSearchEvents(), chosen = ChosenSearchEvent();
    // With 25 events and none chosen this gives "-" in place of the number. Without events it is
    // the number itself, so 0 of 0.
    return OutOf(chosen > 0 || count == 0 ? std::to_string(chosen) : "-", count);
}

constexpr int font = 0;

Rect Place(const View&) {
    constexpr int margin = 12;
    constexpr Rect line = layout::messageLine;
    // The width follows from the same text that Draw writes, so the box grows and shrinks with it,
    // up to the width of the message line.
    const int width = std::min(GetTextWidth(font, NavigationStatus()) + 2 * margin, line.Width());
    const int left = (line.left + line.right - width) / 2;
    const int bottom = BottomOfLines() - 2;
    return {left, left + width - 1, bottom, bottom - GetFontHeight(font) - 8};
}

void Draw(View& view) {
    constexpr int frameStyle = 2;
    DrawFramedBox(view.area, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane,
                  frameStyle);
    DrawTextInRect(NavigationStatus(), view.area, {}, ink::text, colour::none, font, kDrawingPlane);
}

const cRule isElsewhere = IsNot(menu, eMenuId::navigate);
const cRule isPlaying = All(&isElsewhere, Any(IsNot(navigateTimeDir, 0), IsNot(navigateSegsDir, 0)));
// Not(&isPlaying) keeps the two pop-ups from lying on each other, as both use the same place.
const cRule isStepping = All(&isElsewhere, Not(&isPlaying), IsNot(navigateMode, eNavigateMode::time));

const std::vector<ctrl::Parent> shownSettings{&navigateMode,     &navigateTimeDir, &navigateSegsDir,
                                              &navigatePlayMode, &searchActive,    &navigateSearchWfmEvents,
                                              &indexSegment,     &acqSegments,     &indexedTimeTag};

View playingView{.place = Place, .layer = eLayer::popUp, .rule = &isPlaying, .draw = Draw, .reads = shownSettings};
View stepView{.place = Place,
              .layer = eLayer::popUp,
              .rule = &isStepping,
              .draw = Draw,
              .reads = shownSettings,
              .manage = {.mode = eViewMode::readout, .period = 3s}};
const cViewList views{&playingView, &stepView};

}  // namespace

std::string NavigationStatus() {
    switch (navigateMode) {
        case eNavigateMode::search:
            return searchActive ? Arrow(lastStep) + " " + MenuText(searchEvent) + " = " + EventText() : Arrow(lastStep);
        case eNavigateMode::segments:
            // In manual mode nothing plays, so the arrow is that of the last step; otherwise it is
            // the direction in which the segments are playing.
            return Arrow(navigatePlayMode == eNavigateSegsMode::manual ? lastStep.load() : navigateSegsDir.Get()) +
                   " " + ShownSegmentText();
        default:
            return Arrow(navigateTimeDir);
    }
}

void ShowNavigationStatus(int direction) {
    // This has to come before the view is added, since both its place and its text depend on the
    // direction.
    lastStep = direction;
    if (navigateMode != eNavigateMode::time) AddManagedView(stepView);
}

}  // namespace orvista
