#pragma once

// Characters typed on a keyboard: in a VNC viewer, or sent by a program. Where a text is entered they edit it;
// elsewhere each stands for a key or knob of the panel.

#include <functional>
#include <string>

#include "registers/front_panel.h"

namespace orvista {

// Keys without a character come as minus their code, others that a viewer names as their key symbol.
enum eKeyCode : int {
    keyPageUp = -33,
    keyPageDown = -34,
    keyEnd = -35,
    keyHome = -36,
    keyLeft = -37,
    keyUp = -38,
    keyRight = -39,
    keyDown = -40,
    keyInsert = -45,
    keyDelete = -46,
    keyF1 = 0xFFBE,  // to F12
    keyEscape = 0xFF1B,
};

struct tPanelInput {
    eToken token = TOK_INVALID;
    eTurn turn = noTurn;
};
tPanelInput ShortcutOf(int character);  // a letter's, whether it is a capital one or not
std::string KeysOf(eToken token);       // that stand for it now, for people to read: "R", "< >"

// The entry knob's turn for what goes up or down, a key or a wheel: up is more, but in a list up is up. On tLocal
// alone.
eTurn EntryTurn(bool up);

// True when it changed settings at once.
bool HandleCharInput(int character);

// Edits the text of the menu that is shown; false when it enters none. Filled by the text entry.
extern std::function<bool(int character)> enterText;

}  // namespace orvista
