#pragma once

// Keys and knobs as tokens, and the lamps.

#include <cstdint>
#include <functional>
#include <span>

#include "registers/front_panel.h"

namespace orvista {

void usePanelLayout(eKeyboard keyboard);
const tPanelLayout& usedPanelLayout();

// Messages of the keyboard, on the link's thread. A change of keys waits for the scan, and a knob step for the changes
// before it: what is pressed first acts first. Otherwise it is posted at once.
void onKeyRowMsg(std::span<const std::uint8_t> payload);
void onKnobMsg(std::span<const std::uint8_t> payload);

// For the scan: takes the next change over, so that no press is lost however short it is.
void takeNextKeyChange();
void takeAllKeyChanges();
bool isAnyKeyDown();
eToken decodeKey();  // the one key that is down; TOK_INVALID for none and for several

void setLed(eLamp lamp, bool on);
void setAllLeds(bool on);
bool isLedOn(eLamp lamp);  // false for one that this panel hasn't
void resendLedGroups();

// Told when lamps have changed: for pictures of the panel.
extern std::function<void()> mirrorLeds;

}  // namespace orvista
