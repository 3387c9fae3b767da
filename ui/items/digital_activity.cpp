// Which digital channels are high, low or change, beside the title of their menu.

#include "hardware/frontend/input_activity.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "runtime/platform_profile.h"
#include "settings/channel/sources.h"
#include "settings/digital/digital_channels.h"
#include "settings/ui/ui_controls.h"
#include "ui/items/text_field.h"
#include "ui/readouts/readout_drawing.h"
#include "ui/views/layout.h"
#include "ui/views/source_colours.h"
#include "ui/views/view_manager.h"

namespace orvista {
namespace {

using namespace std::chrono_literals;
using namespace ctrl;

constexpr int gap = 6, margin = 6;  // a gap after each four

const char* SignOf(const tLogicActivity& activity, int channel) {
    // A change goes before the level, so a channel that toggled shows T whatever its bit in high
    // says. The shift binds tighter than &, which picks out the channel's own bit.
    if (activity.toggled >> channel & 1) return "T";
    return activity.high >> channel & 1 ? "U" : "V";
}

std::uint8_t ColourOf(eChanId channel) {
    // The chosen channel has the knob's colour even while it is off, so this test comes first.
    if (channel == digitalChanSelect) return ink::entryKnob;
    return IsSourceOn(channel) ? ink::text : ink::dim;
}

// From the highest one on the left.
void Draw(View& view) {
    const Rect& area = view.area;
    const tLogicActivity activity = ShownDigitalActivity();
    const int bottom = area.bottom - 4;
    // Places a text by its right edge and returns its left one, from which the next text goes on.
    // That is how the row grows to the left without knowing its width beforehand.
    const auto put = [&](const std::string& text, int font, std::uint8_t colour, int right) {
        const int left = right - GetTextWidth(font, text);
        DrawText(text, colour, 0, left, bottom, font, kDrawingPlane);
        return left;
    };
    int right = put("D0", plainFont, ink::text, area.right) - margin;
    for (int channel = 0; channel < PlatformProfile().digitalChannels; ++channel) {
        // The gap comes before channels 4, 8 and 12, so 16 channels stand in four groups.
        if (channel > 0 && channel % 4 == 0) right -= gap;
        right = put(SignOf(activity, channel), symbolFont, ColourOf(eChanId::d0 + channel), right);
    }
    put("D" + std::to_string(PlatformProfile().digitalChannels - 1), plainFont, ink::text, right - margin);
}

// The activity comes from a function and not from a control in reads, so it is the period of 400
// ms that brings new levels into the picture.
View activity{.area = layout::menuHint,
              .rule = &showsActivity,
              .draw = Draw,
              .reads = {&digitalChanSelect, &digitalState, &digitalBitState},
              .manage = {.mode = eViewMode::periodic, .period = 400ms}};
const cViewList views{&activity};

}  // namespace

// It stands outside the unnamed namespace because text_field.h declares it and hasEntryField takes
// it in. The view above needs just its address.
const cRule showsActivity = rules::Is(ctrl::menu, eMenuId::digital);

}  // namespace orvista
