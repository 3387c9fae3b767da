#pragma once

// What a key, a softkey, a knob or an event does: one row each.
//
//     {.token = HK_ZOOM, .control = &ctrl::zoomMode, .press = ToggleCtrl}
//     {.token = HKNB_CH1VOLT, .control = &ctrl::chanScale[0], .press = StepSequenceKnob, .clockwiseLowers = true}
//
// Hard keys, knobs and events stand in key_table.cpp. What the softkeys and the entry knob do changes with the menu:
// the menus bind them.

#include <span>

#include "controls/availability.h"
#include "ui/input/front_panel_message.h"

namespace orvista {

struct tSoftkey;
struct Binding;
using tPressHandler = void (*)(const Binding&);  // press_handlers.h and value_entry.h hold the usual ones

struct Binding {
    eToken token = TOK_INVALID;
    const cRule* rule = nullptr;     // can be used while it holds, else the user is told so; none: always
    int unit = -1;                   // for a rule that names a family
    ctrl::cCtrl* control = nullptr;  // what it acts on
    tPressHandler press = nullptr;   // acts: on a key released after a short press, a turn of a knob, an event
    int value = 0;                   // the menu that a key shows, the entry that a softkey selects, the value to set
    bool clockwiseLowers = false;    // of a knob
    int fastest = 1;                 // likewise: the steps of a turn when the hand is fast
    ctrl::cCtrl* second = nullptr;   // further settings, for the handlers that say so
    ctrl::cCtrl* third = nullptr;
    int secondValue = 0;
    const tSoftkey* softkey = nullptr;       // of a softkey and of the entry knob: its row
    View* view = nullptr;                    // shows it: its softkey, its readout
    void (*tell)(const Binding&) = nullptr;  // afterwards, what no softkey shows: see readouts/turned_value.h
    bool (*bound)() = nullptr;               // of several rows for one token the last one counts whose `bound` holds

    bool IsAvailable() const { return EvaluateAvailRule(rule, unit); }
};

// What a token does now. Never fails: an unused key has a binding that tells so.
const Binding& BindingOf(eToken token);

// What a knob changes now; null: nothing that has a value.
const ctrl::cCtrl* TurnedBy(eToken knob);

// For the menus: what a softkey or the entry knob does from now on; null: nothing.
void BindKey(eToken token, const Binding* binding);
// What the softkeys, a push of the entry knob and Back do while a dialog is open, whichever menu is shown; null: it is
// closed.
void BindDialog(const Binding* (*bindingOf)(eToken));

// The rows of hard keys, knobs and events.
std::span<const Binding> KeyTable();

}  // namespace orvista
