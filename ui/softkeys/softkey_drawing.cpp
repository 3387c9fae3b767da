/*
 * Draws one softkey from a finished description of its look, and holds the helpers that fit texts
 * into it. DrawSoftkey draws the frame first, then the label with the knob's sign, then a box or a
 * value in the lower half, each over what was drawn before. It knows nothing of settings: the
 * caller fills in tSoftkeyLook, with FormatCtrlValueToWidth to write a value and SymbolText for
 * signs inside a text. Rectangles are given as left, right, bottom, top, with y growing downwards
 * and both edges belonging to them.
 */
#include "ui/softkeys/softkey_drawing.h"

#include <algorithm>

#include "controls/numeric_control.h"
#include "hardware/screen/drawing.h"
#include "hardware/screen/text_drawing.h"
#include "ui/views/layout.h"

namespace orvista {
namespace {

constexpr int font = 0, frameStyle = 2;
constexpr int symbolFont = 3;
// Kept free at both sides. The softkey row cuts its values to the area's width less 10, which is
// twice this, so the two have to change together.
constexpr int margin = 5;

// The knob's sign, left of the label. Returns where the label may begin.
int DrawKnobGlyph(const Rect& line, const tSoftkeyLook& look) {
    // Without a sign the label has the whole line.
    if (look.knob == tSoftkeyLook::noKnob) return line.left;
    const bool turnsNow = look.knob == tSoftkeyLook::turnsNow;
    // These are characters of the symbol font, not digits to read. Being unusable goes before
    // having the knob.
    const char* const sign = !look.usable ? "5" : turnsNow ? "s" : "4";
    const std::uint8_t colour = turnsNow && look.usable ? ink::entryKnob : ink::dim;
    return DrawText(sign, colour, 0, line.left, line.bottom - 1, symbolFont, kDrawingPlane) + 2;
}

// In the middle of the softkey, unless something stands there.
void DrawLine(std::string text, const Rect& line, int from, int to, std::uint8_t colour) {
    // The text is a copy because fitting may shorten it. Both ends count, hence the 1.
    const int width = FitTextToWidth(text, font, to - from + 1);
    const int centred = (line.left + line.right + 1 - width) / 2;
    // The text is centred on the whole line and moved just as far as the sign demands. With a line
    // from 5 to 74, a start at 20 and a width of 50, the middle would be 15, so it is drawn at 20.
    // The inner maximum keeps the upper bound from falling below the lower one, which std::clamp
    // doesn't allow.
    DrawText(text, colour, 0, std::clamp(centred, from, std::max(from, to - width + 1)), line.bottom, font,
             kDrawingPlane);
}

}  // namespace

void DrawSoftkey(const Rect& rect, const tSoftkeyLook& look) {
    // A softkey that can't be used gets the same frame as a pressed one.
    DrawFramedBox(rect, look.pressed || !look.usable, {ink::lightEdge, ink::darkEdge, ink::face, ink::behind},
                  kDrawingPlane, frameStyle);
    // Two lines of 16 pixels, 3 to 18 and 19 to 34 below the top edge; a label alone takes 11 to
    // 26, halfway between them.
    const int top = rect.top, left = rect.left + margin, right = rect.right - margin;
    const Rect upper{left, right, top + 18, top + 3}, lower{left, right, top + 34, top + 19},
        middle{left, right, top + 26, top + 11};
    const bool isSingle = look.value.empty() && look.box == tSoftkeyLook::noBox;
    const Rect& line = isSingle ? middle : upper;
    const std::uint8_t colour = look.usable ? ink::text : ink::dim;
    // The sign is drawn while the arguments are worked out, and its end is where the label may
    // start.
    DrawLine(look.label, line, DrawKnobGlyph(line, look), right, colour);
    if (look.box != tSoftkeyLook::noBox) {
        constexpr int boxWidth = 14;
        DrawCheckBox((left + right + 1 - boxWidth) / 2, lower.bottom, look.box == tSoftkeyLook::checked, look.usable);
    }
    if (look.value.empty()) return;
    const std::uint8_t valueColour = look.usable ? look.valueColour : ink::dim;
    if (look.second.empty()) return DrawLine(look.value, lower, left, right, valueColour);
    constexpr int gap = 4;
    // The value is measured first and never cut here; the second text gets the room that is left.
    const int valueWidth = GetTextWidth(font, look.value) + gap;
    std::string second = look.second;
    const int width = FitTextToWidth(second, font, right - left + 1 - valueWidth);
    // Centres the two texts as one. From 5 to 74, with 30 pixels of text and a value of 16 plus
    // the gap of 4, the start is 15 and the value begins at 49, which leaves 10 pixels free at
    // either side.
    const int start = (left + right + 1 - width - valueWidth) / 2;
    DrawLine(second, lower, start, start + width, colour);
    DrawText(look.value, valueColour, 0, start + width + gap, lower.bottom, font, kDrawingPlane);
}

std::string FormatCtrlValueToWidth(const ctrl::cCtrl& control, int maximumWidth, int textFont, int digits) {
    const auto* number = dynamic_cast<const ctrl::cContCtrl*>(&control);
    // Zero means the number's own digits. Other settings have none and are formatted with -1
    // below.
    if (digits <= 0 && number) digits = number->Digits();
    // A year isn't 2.027k.
    const bool isCount =
        number && control.ValueType() != ctrl::eValueType::f64 && number->Format() == ctrl::plainNumber;
    const unsigned form = isCount ? formScreen | formWithUnit | formPlain : readoutText;
    // Tries the full number of digits, then one fewer each time while the text is too wide, down
    // to one: 4, 3, 2, 1.
    std::string text = control.FormatValue(form, number ? digits : -1);
    while (--digits > 0 && GetTextWidth(textFont, text) > maximumWidth) text = control.FormatValue(form, digits);
    // For what is too wide even so, names as well as numbers.
    FitTextToWidth(text, textFont, maximumWidth);
    return text;
}

int DrawCheckBox(int x, int y, bool isChecked, bool usable) {
    constexpr int size = 14, inset = 3;
    const Rect box{x, x + size - 1, y, y - size + 1};
    DrawFramedBox(box, true, {ink::lightEdge, ink::darkEdge, ink::behind, ink::face}, kDrawingPlane, 0);
    if (isChecked) {
        // An inset of 3 in a box of 14 leaves a mark of 8 by 8 pixels.
        FillRect({box.left + inset, box.right - inset, box.bottom - inset, box.top + inset},
                 usable ? ink::value : ink::dim, kDrawingPlane);
    }
    // One pixel stays free between the box and what follows.
    return x + size + 1;
}

std::string SymbolText(std::string_view symbols) {
    // The last two literals must stay apart: f and d are hexadecimal digits and would be read as
    // part of the \x escape.
    return FontEscape(symbolFont) + std::string(symbols) + "\x1b" + "fd";
}

}  // namespace orvista
