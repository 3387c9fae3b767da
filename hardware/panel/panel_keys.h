#pragma once

// Keys and knobs as tokens, and the lamps.

#include <atomic>
#include <cstdint>
#include <functional>
#include <span>

#include "registers/front_panel.h"

namespace orvista {

void UsePanelLayout(eKeyboard keyboard);
const tPanelLayout& UsedPanelLayout();

// Messages of the keyboard, on the link's thread. Each is acted on before the next one is read, so no press is lost
// however short it is, and what comes first acts first.
void OnKeyRowMsg(std::span<const std::uint8_t> payload);
void OnKnobMsg(std::span<const std::uint8_t> payload);
extern std::atomic<void (*)()> keysChanged;

bool IsAnyKeyDown();
eToken DecodeKey();  // the one key that is down; TOK_INVALID for none and for several

void SetLed(eLamp lamp, bool on);
void SetAllLeds(bool on);
bool IsLedOn(eLamp lamp);  // false for one that this panel hasn't
void ResendLedGroups();

// Told when lamps have changed: for pictures of the panel.
extern std::function<void()> mirrorLeds;

}  // namespace orvista
