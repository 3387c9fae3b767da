// Which segment of the memory is being filled or shown, beside the menu's title. It blinks while the next one waits for
// its trigger.

#include <cstdio>

#include "controls/menu_texts.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/acquisition/acquisition_controls.h"
#include "settings/search/search_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/views/layout.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace rules;
using namespace std::chrono_literals;

constexpr int font = 0;
constexpr tMenuText segment{"Segment"};

void DrawHint(const View& view, std::string text, std::uint8_t colour) {
    fitTextToWidth(text, font, view.area.width());
    drawTextInRect(text, view.area, {.across = Align::end}, colour, colour::none, font, kDrawingPlane);
}

int lastSeen = 0;  // under the lock of all drawing

void DrawFilling(View& view) {
    char text[80];
    std::snprintf(text, sizeof text, "%s %d of %d", MenuText(segment).c_str(), acqSegments.Get(), wantedSegments.Get());
    const bool isNew = acqSegments != lastSeen;
    lastSeen = acqSegments;
    DrawHint(view, text, isNew || view.phase ? ink::text : ink::dim);
}

void DrawShown(View& view) {
    char text[80];
    std::snprintf(text, sizeof text, "%s %4d of %4d @ ", MenuText(segment).c_str(), indexSegment.Get(),
                  acqSegments.Get());
    DrawHint(view, text + indexedTimeTag.FormatValue(readoutText, 6), ink::text);
}

const cRule isSegmented = IsNot(segmentedState, eSegmentedMode::off);
const cRule isFilling = All(&isSegmented, IsNot(runMode, eRunMode::stopped));
const cRule isShown =
    All(&isSegmented, Is(runMode, eRunMode::stopped), IsOneOf(menu, {eMenuId::segments, eMenuId::navigate}));

View fillingView{.area = layout::menuHint,
                 .rule = &isFilling,
                 .draw = DrawFilling,
                 .reads = {&acqSegments, &wantedSegments},
                 .manage = {.mode = eViewMode::blinks, .period = 600ms}};
View shownView{.area = layout::menuHint,
               .rule = &isShown,
               .draw = DrawShown,
               .reads = {&acqSegments, &indexSegment, &indexedTimeTag}};
const cViewList views{&fillingView, &shownView};

}  // namespace
}  // namespace orvista
