#pragma once

// Keys and knobs as tokens, and the lamps.

#include <cstdint>
#include <functional>
#include <span>

#include "registers/front_panel.h"

namespace orvista {

void UsePanelLayout(eKeyboard keyboard);
const tPanelLayout& UsedPanelLayout();

// Messages of the keyboard, on the link's thread. A change of keys waits for the scan, and a knob step for the changes
// before it: what is pressed first acts first. Otherwise it is posted at once.
void OnKeyRowMsg(std::span<const std::uint8_t> payload);
void OnKnobMsg(std::span<const std::uint8_t> payload);

// For the scan: takes the next change over, so that no press is lost however short it is.
void TakeNextKeyChange();
void TakeAllKeyChanges();
bool IsAnyKeyDown();
eToken DecodeKey();  // the one key that is down; TOK_INVALID for none and for several

void SetLed(eLamp lamp, bool on);
void SetAllLeds(bool on);
bool IsLedOn(eLamp lamp);  // false for one that this panel hasn't
void ResendLedGroups();

// Told when lamps have changed: for pictures of the panel.
extern std::function<void()> mirrorLeds;

}  // namespace orvista
