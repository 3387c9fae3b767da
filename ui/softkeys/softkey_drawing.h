#pragma once

// How softkeys look. All draw on the drawing plane.

#include <cstdint>
#include <string>
#include <string_view>

#include "controls/control.h"
#include "hardware/screen/rect.h"

namespace orvista {

struct tSoftkeyLook {
    std::string label;
    std::string second{};      // its second line, before the value
    std::string value;         // below it; empty: the label stands in the middle
    std::uint8_t valueColour;  // of a softkey that can be used
    bool usable = true;
    bool pressed = false;
    enum eKnob : std::uint8_t { noKnob, canTurn, turnsNow } knob = noKnob;
    enum eBox : std::uint8_t { noBox, unchecked, checked } box = noBox;
};
void DrawSoftkey(const Rect& rect, const tSoftkeyLook& look);

// The setting's value with as many digits as there is room for; a number that needs none of its digits more is cut.
// `digits`: significant ones, 0 for the setting's own.
std::string FormatCtrlValueToWidth(const ctrl::cCtrl& control, int maximumWidth, int font, int digits = 0);

// 14 pixels in square, its lowest left corner at x, y; returns the x behind it.
int DrawCheckBox(int x, int y, bool isChecked, bool usable = true);

// A text in a font of its own: SymbolText("N") is the arrow that opens a menu.
std::string SymbolText(std::string_view symbols);

}  // namespace orvista
