/*
 * Shows the brightness of the traces as a half-round dial over the grid and lets the entry knob
 * turn it. Whether the knob does so is kept in ctrl::menuEntryIn: PressIntensity sets it to this
 * dial's entry number, and a second press, a push of the knob or the end of the pop-up gives it
 * back. Each turn steps the control and puts the dial up again. The dial can also be shown without
 * taking the knob, and then there is nothing to give back.
 */
#include "ui/items/intensity_dial.h"

#include <cmath>
#include <numbers>

#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "settings/display/display_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/value_entry.h"
#include "ui/state/menu_state.h"
#include "ui/views/layout.h"
#include "ui/views/managed_views.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;

constexpr int font = 0, frameStyle = 2;
constexpr int width = 128, height = 65, margin = 12;  // of the picture
constexpr int needle = 48, scale = 56;                // lengths from the centre

struct tPoint {
    int x, y;
};

// 0 % lies to the left, 50 % is up.
tPoint OnDial(tPoint centre, int percent, int radius) {
    // 100 % is half a turn. 25 % at radius 56 lies 40 pixels to the left of the centre and 40
    // above it, as y grows downwards.
    const double angle = percent * std::numbers::pi / 100;
    return {centre.x - static_cast<int>(std::lround(radius * std::cos(angle))),
            centre.y - static_cast<int>(std::lround(radius * std::sin(angle)))};
}

void DrawSpoke(tPoint centre, int percent, int from, int to, std::uint8_t colour) {
    const tPoint a = OnDial(centre, percent, from), b = OnDial(centre, percent, to);
    DrawLine(a.x, a.y, b.x, b.y, colour, kDrawingPlane);
}

// The registered entry and ctrl::menuEntryIn have to carry the same number, as HasIntensityKnob
// compares them.
constexpr int entryNumber = 427;

void ReleaseKnob() {
    // By the time the dial ends the knob may belong to something else, which must keep it.
    if (HasIntensityKnob()) PostMenuEntryInReset();
}

void DrawDial(View& view) {
    const Rect& box = view.area;
    const int value = ctrl::traceInten;
    DrawFramedBox(box, false, {ink::lightEdge, ink::darkEdge, ink::face, colour::transparent}, kDrawingPlane,
                  frameStyle);
    const tPoint centre{(box.left + box.right) / 2, box.top + margin + height - 5};
    for (int percent = 0; percent <= 100; percent += 5) {
        // Of the 21 marks those at 0, 25, 50, 75 and 100 % are long. At a value of 52 the marks up
        // to 50 are lit.
        const bool isLong = percent % 25 == 0;
        DrawSpoke(centre, percent, scale - (isLong ? 8 : 4), scale, percent <= value ? ink::value : ink::dim);
    }
    // The needle ends at 44, so 4 pixels stay free before the long marks, which begin at 48.
    DrawSpoke(centre, value, 0, needle - 4, ink::text);
    const Rect line{box.left, box.right, box.bottom - 5, box.bottom - 5 - GetFontHeight(font)};
    DrawTextInRect(ctrl::traceInten.FormatValue(), line, {}, ink::text, colour::none, font, kDrawingPlane);
}

View dialView{.area = {648 - width - 2 * margin, 648, 30 + height + 2 * margin + 16, 30},
              .layer = eLayer::popUp,
              .draw = DrawDial,
              .reads = {&ctrl::traceInten},
              .manage = {.mode = eViewMode::popUp, .period = 3s, .ended = ReleaseKnob}};
const cViewList views{&dialView};

void TurnIntensity(const Binding& binding) {
    StepCtrl(binding);
    AddManagedView(dialView);
}
void PushIntensity(const Binding&) {
    CloseIntensityDial();
}

const tDirectEntry entry{entryNumber,
                         {.token = HKNB_ENTRY, .control = &ctrl::traceInten, .press = TurnIntensity, .fastest = 4},
                         {.token = PK_ENTRY, .press = PushIntensity}};
// The comma makes a value of the call, so that it runs while the file's objects are built. The
// entry has to stand above it to be complete by then.
const bool isEntry = (SetDirectEntry(entry), true);

}  // namespace

bool HasIntensityKnob() {
    return ctrl::menuEntryIn == eEntryInputDeviceId{entryNumber};
}

// Leaves the entry knob where it is.
void ShowIntensityDial() {
    AddManagedView(dialView);
}

void CloseIntensityDial() {
    // Gives the knob back just when there was a dial to remove.
    if (RemoveManagedView(dialView)) ReleaseKnob();
}

void PressIntensity(const Binding&) {
    // The key works as a switch: a press while the knob turns the brightness ends that.
    if (HasIntensityKnob()) return CloseIntensityDial();
    ctrl::menuEntryIn.Set(eEntryInputDeviceId{entryNumber});
    AddManagedView(dialView);
}

}  // namespace orvista
