/*
 * Turns typed characters into what the panel would have sent. HandleCharInput offers each one to
 * the text entry first, and only what that declines is looked up as a shortcut and posted as a
 * knob turn or a key press. KeysOf reads the same table the other way round, to name the keys for
 * people. Some shortcuts depend on the channel in front and on the menu shown, so a lookup holds
 * just for the moment.
 */
#include "ui/input/keyboard_input.h"

#include <cctype>

#include "settings/display/display_controls.h"
#include "ui/input/front_panel_message.h"
#include "ui/input/key_scan.h"
#include "ui/input/view_feedback.h"
#include "ui/menus/menu_table.h"

namespace orvista {

// Takes no character until the text entry fills it, so it can be called without a test.
std::function<bool(int)> enterText = [](int) { return false; };

namespace {

struct tShortcut {
    int character;
    tPanelInput input;
    const char* name = nullptr;  // on the keyboard; none: the character
};
constexpr tShortcut shortcuts[] = {
    {'1', {HK_CH1MODE}},
    {'2', {HK_CH2MODE}},
    {'3', {HK_CH3MODE}},
    {'4', {HK_CH4MODE}},
    {'r', {HK_RUN_STOP}},
    {'s', {HK_SINGLE}},
    {'a', {HK_AUTOSCALE}},
    {'f', {HK_FORCE_TRIG}},
    {'t', {HK_TRIGGER}},
    {'o', {HK_MODE_CPLG}},
    {'h', {HK_HORIZONTAL}},
    {'z', {HK_ZOOM}},
    {'m', {HK_MEASURE}},
    {'c', {HK_CURSORS}},
    {'q', {HK_ACQUIRE}},
    {'y', {HK_DISPLAY}},
    {'d', {HK_DIGMODE}},
    {'x', {HK_MATH}},
    {'k', {HK_REF_WFM}},
    {'b', {HK_SERIAL_DECODE}},
    {'w', {HK_WAVEGEN}},
    {'e', {HK_ANALYZE}},
    {'j', {HK_SEARCH}},
    {'n', {HK_NAVIGATE}},
    {'v', {HK_SAVE_RECALL}},
    {'p', {HK_PRINT}},
    {'u', {HK_UTILITY}},
    {'l', {HK_LABEL}},
    {'?', {HK_HELP}},
    {keyEscape, {HK_MENU_OFF}, "Esc"},
    {27, {HK_MENU_OFF}, ""},
    {keyUp, {HKNB_ENTRY, clockwise}, "↑"},
    {keyDown, {HKNB_ENTRY, counterClockwise}, "↓"},
    {keyRight, {HKNB_TIMEPOS, clockwise}, "→"},
    {keyLeft, {HKNB_TIMEPOS, counterClockwise}, "←"},
    {'>', {HKNB_TIMESDIV, clockwise}},
    {'<', {HKNB_TIMESDIV, counterClockwise}},
    {keyPageUp, {HKNB_TRIG_LEVEL, clockwise}, "PgUp"},
    {keyPageDown, {HKNB_TRIG_LEVEL, counterClockwise}, "PgDn"},
    {'=', {HKNB_CH1VOLT, clockwise}},  // these four: of the channel in front
    {'-', {HKNB_CH1VOLT, counterClockwise}},
    {'.', {HKNB_CH1POS, clockwise}},
    {',', {HKNB_CH1POS, counterClockwise}},
};

// Gives a unit from 0: source 3 becomes 2. With none of the four in the list it is the first
// channel.
int FrontChannel() {
    for (const char source : ctrl::zOrder.Get()) {
        if (source >= 1 && source <= 4) return source - 1;
    }
    return 0;
}

}  // namespace

tPanelInput ShortcutOf(int character) {
    // F3 is keyF1 + 2 and gives SOFTKEY1 + 2; F7 and above find nothing in the table.
    if (character >= keyF1 && character < keyF1 + 6) return {SOFTKEY1 + (character - keyF1)};
    if (character >= 'A' && character <= 'Z') character += 'a' - 'A';
    for (const tShortcut& shortcut : shortcuts) {
        if (shortcut.character != character) continue;
        const eToken token = shortcut.input.token;
        const bool ofChannel = token == HKNB_CH1VOLT || token == HKNB_CH1POS;
        return {ofChannel ? token + FrontChannel() : token, shortcut.input.turn};
    }
    return {};
}

std::string KeysOf(eToken token) {
    if (token <= SOFTKEY6) return "F" + std::to_string(token - SOFTKEY1 + 1);
    std::string names;
    for (const tShortcut& shortcut : shortcuts) {
        // Looks up by ShortcutOf, not by the row's token: with channel 3 in front, '=' stands for
        // HKNB_CH1VOLT + 2.
        if (ShortcutOf(shortcut.character).token != token) continue;
        const std::string name = shortcut.name ? shortcut.name : std::string(1, char(std::toupper(shortcut.character)));
        names += (names.empty() || name.empty() ? "" : " ") + name;
    }
    return names;
}

eTurn EntryTurn(bool up) {
    const tSoftkey* softkey = BindingOf(HKNB_ENTRY).softkey;
    const bool isList = Views().menuOverlay() != eOverlay::none || (softkey && softkey->isLine);
    // Up is clockwise for a value, but counterclockwise in a list, where clockwise moves down.
    return up != isList ? clockwise : counterClockwise;
}

bool HandleCharInput(int character) {
    if (enterText(character)) return true;
    tPanelInput input = ShortcutOf(character);
    if (input.token == TOK_INVALID) return false;
    // The table's turn only tells up from down here; EntryTurn picks the real one.
    if (input.token == HKNB_ENTRY) input.turn = EntryTurn(input.turn == clockwise);
    if (input.token == HK_RUN_STOP) EndLongOperation();
    // What was typed after it waits already, and may be meant for the menu that this key opens.
    if (IsKnobTurn(input.token)) return PostFpMsg(input.token, eFpMsg::knobTurn, input.turn, true), false;
    PostUrgentPress(input.token);
    return false;
}

}  // namespace orvista
