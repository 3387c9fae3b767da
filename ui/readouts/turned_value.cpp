/*
 * Puts the value of a control that was just changed, or the positions of the cursors, into a small
 * framed box. An entry point calls Show, which notes the control or the wish for cursors under the
 * drawing lock and then hands the view to the view manager. Place and Draw both get their text
 * from Describe, one to size the box and the other to fill it, so they agree as long as both see
 * the same state.
 */
#include "ui/readouts/turned_value.h"

#include "controls/menu_texts.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/channel/channel_controls.h"
#include "settings/marker/marker_controls.h"
#include "settings/math/math_controls.h"
#include "settings/measurement/measurement_controls.h"
#include "settings/timebase/timebase_controls.h"
#include "settings/trigger/trigger_controls.h"
#include "settings/ui/ui_controls.h"
#include "settings/wfmmem/wfmmem_controls.h"
#include "ui/readouts/screen_positions.h"
#include "ui/views/layout.h"
#include "ui/views/managed_views.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace ctrl;
using namespace std::chrono_literals;

constexpr tMenuText channel{"Ch"}, function{"Math"}, reference{"Ref"}, fine{"Fine"}, timeScale{"Time/Div"},
    triggerMode{"Trigger Mode"};

const cCtrl* shown = nullptr;  // under the lock of all drawing, as all that follows
// Show writes this together with the control: cursors come with a null control, and a control
// comes with false here.
bool turnsMarkers = false;

// Not those that a measurement places, which may come in their place.
bool ShowsMarkers() {
    return turnsMarkers && measMode == eMeasMode::cursor;
}

// Of a family of sources, the one whose position or fine steps were changed.
template <class Positions, class Verniers>
std::string DescribeSource(const tMenuText& name, eChanId first, Positions& positions, Verniers& verniers,
                           std::uint8_t& colour) {
    // The control is found by its address, not by its value. If it belongs to another family the
    // loop runs out, the text stays empty and the colour is left as the caller set it.
    for (int unit = 0; unit < static_cast<int>(positions.Size()); ++unit) {
        const bool isPosition = shown == &positions[unit];
        if (!isPosition && shown != &verniers[unit]) continue;
        colour = GetChanLabelStyle(first + unit);
        const std::string source = MenuText(name) + "(" + std::to_string(unit + 1) + ")";
        // For the second channel this gives "Ch(2) = " and the value for a position, but "Ch(2)
        // Fine: " and the value for a fine step.
        return source + (isPosition ? " = " : " " + MenuText(fine) + ": ") + shown->FormatValue();
    }
    return {};
}

// One cursor, or the two that are turned together.
std::string DescribeMarkers() {
    const struct {
        std::string name;
        const cF64Ctrl& position;
        eMarkerSelect alone, both;
    } markers[] = {{"X1", marker1X, eMarkerSelect::x1, eMarkerSelect::x1x2},
                   {"X2", marker2X, eMarkerSelect::x2, eMarkerSelect::x1x2},
                   {"Y1", marker1Y, eMarkerSelect::y1, eMarkerSelect::y1y2},
                   {"Y2", marker2Y, eMarkerSelect::y2, eMarkerSelect::y1y2}};
    std::string text;
    // With x1x2 chosen the first two entries match and stand side by side, two spaces apart; with
    // x1 the first one stands alone.
    for (const auto& [name, position, alone, both] : markers)
        if (markerSelect == alone || markerSelect == both)
            text += (text.empty() ? "" : "  ") + name + " = " + InChosenUnit(position).FormatValue();
    return text;
}

std::string Describe(std::uint8_t& colour) {
    if (ShowsMarkers()) return DescribeMarkers();
    if (shown == &trigSweepMode) return MenuText(triggerMode) + ": " + shown->FormatValue();
    if (shown == &timeVernier) return MenuText(timeScale) + " " + MenuText(fine) + ": " + shown->FormatValue();
    // A control lies in one of these families at most, so no more than one call yields text and
    // sets the colour, and the order in which the calls run doesn't matter.
    return DescribeSource(channel, eChanId::ch1, chanOffset, chanVernier, colour) +
           DescribeSource(function, eChanId::f1, funcOffset, funcVernier, colour) +
           DescribeSource(reference, eChanId::r1, wfmMemYOffset, wfmMemYVernier, colour);
}

constexpr int font = 0;

Rect Place(const View&) {
    constexpr int margin = 8;
    std::uint8_t colour = 0;
    // A text 100 pixels wide makes a box of 116, from line.left + 4 to line.left + 119 with both
    // edges counted. With nothing to show the view still gets a narrow place.
    const int width = shown || ShowsMarkers() ? GetTextWidth(font, Describe(colour)) + 2 * margin : margin;
    constexpr Rect line = layout::messageLine;
    const int bottom = BottomOfLines() - 4;
    return {line.left + 4, line.left + 3 + width, bottom, bottom - GetFontHeight(font) - 8};
}

void Draw(View& view) {
    // The measurement mode may change while the box is up; ShowsMarkers then turns false and
    // nothing is drawn.
    if (!shown && !ShowsMarkers()) return;
    constexpr int frameStyle = 2;
    std::uint8_t colour = ink::text;
    const std::string text = Describe(colour);
    DrawFramedBox(view.area, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane,
                  frameStyle);
    DrawTextInRect(text, view.area, {}, colour, colour::none, font, kDrawingPlane);
}

// The list of what is read has to follow Describe: a control that gets a case there belongs here
// too, as do markerSelect and measMode, which decide about the cursors.
View valueView{.place = Place,
               .layer = eLayer::popUp,
               .draw = Draw,
               .reads = {&chanOffset, &chanVernier, &funcOffset, &funcVernier, &wfmMemYOffset, &wfmMemYVernier,
                         &timeVernier, &trigSweepMode, &marker1XAlt, &marker2XAlt, &marker1YAlt, &marker2YAlt,
                         &marker1X, &marker2X, &marker1Y, &marker2Y, &markerSelect, &measMode},
               .manage = {.mode = eViewMode::readout, .period = 2s}};
const cViewList views{&valueView};

void Show(const cCtrl* control, bool markers) {
    {
        const std::scoped_lock lock(ScreenMgrLock());
        shown = control;
        turnsMarkers = markers;
    }
    AddManagedView(valueView);
}

}  // namespace

void ShowTurnedValue(const Binding& binding) {
    Show(binding.control, false);
}

// Their menu has them beside the traces all the time.
void ShowTurnedMarkers(const Binding&) {
    // In these two menus the call changes nothing, not even a value that is being shown. Which
    // cursors are meant comes from markerSelect, so the binding isn't needed.
    if (menu != eMenuId::cursors && menu != eMenuId::cursorUnits) Show(nullptr, true);
}

}  // namespace orvista
