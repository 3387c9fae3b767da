#pragma once

// Which menu is shown, and which of its softkeys the entry knob turns.

#include "settings/ui/menu_ids.h"
#include "ui/input/key_bindings.h"

namespace orvista {

// Something other than a softkey that the entry knob works on, such as a long text that scrolls. It has the knob until
// the entry is set to another one, or a menu comes.
inline constexpr int directEntries[] = {427, 428, 536};
struct tDirectEntry {
    int number;  // of directEntries
    Binding turn{};
    Binding push{};
};
void SetDirectEntry(const tDirectEntry& entry);

// For readouts and other threads: what the entry knob turns from now on.
void PostMenuEntryIn(int entry);
void PostMenuEntryInReset();

// Once a program has pressed a key, menus that hold the instrument's files and network away from it can't be shown.
void SetRemoteKeyMode(bool on);
bool IsRemoteKeyMode();
bool IsMenuHiddenFromRemote(eMenuId menu);

// The last menu that wasn't about files: what a saved picture shows.
eMenuId MenuBeforeFiles();
void ShowMenu(eMenuId shown);  // at once, on the screen too

// The browser of files shows what the menu can replace or recall.
void ApplyMenuFileTypes(eMenuId menu);

}  // namespace orvista
