#pragma once

// A picture of this instrument's front panel over the whole screen: every key, knob and lamp in its place.

#include <functional>
#include <string>
#include <vector>

#include "registers/front_panel.h"

namespace orvista {

// What the picture tells of a key or a knob.
enum class ePanelPart : std::uint8_t { unused, down, turnedRight, turnedLeft, used };

struct tPanelPicture {
    std::string title{}, prompt{};
    std::function<ePanelPart(eToken)> stateOf;
    std::function<bool(eLamp)> isLit;
    bool isButtonUsed = false;  // the calibration's, at the rear
};
void DrawPanelPicture(const tPanelPicture& picture);

std::vector<eToken> PanelTokens();         // keys, pushes and turns that this instrument has
std::vector<eLamp> LampsOf(eToken token);  // that lie in or beside a key or knob, and are fitted
std::vector<eLamp> FittedLamps();

}  // namespace orvista
