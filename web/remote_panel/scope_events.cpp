/*
 * Translates what a viewer does into input of the front panel. Handle sorts the events: keys
 * become characters, the pointer works the softkeys, open lists and the wheel, and panel commands
 * become key presses, knob turns or new settings. Nothing is carried out on the spot except ending
 * a long operation; the rest is posted, and whatever must look at settings first is posted as a
 * call for the user-interface thread. The softkey under the left button is shared with the hold
 * timer, so both sides take mLock.
 */
#include "web/remote_panel/scope_events.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "controls/engine.h"
#include "runtime/build_variant.h"
#include "runtime/debug_output.h"
#include "runtime/hooks/hooks.h"
#include "settings/preferences/preference_controls.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/front_panel_message.h"
#include "ui/input/key_scan.h"
#include "ui/input/keyboard_input.h"
#include "ui/input/view_feedback.h"
#include "ui/state/text_entry.h"
#include "ui/views/layout.h"

namespace orvista {
namespace {

using namespace vnc;

// Bits of tPointer::buttons. The middle button, 2, has no function here.
enum : std::uint32_t { leftButton = 1, rightButton = 4, wheelUp = 8, wheelDown = 16 };

void ShowStatus(eMessage message) {
    PostStatusCall(message, MessageType::line, false);
}

// --- Keyboard

// Key symbols up to 255 are characters. Of the others those count that text entry and shortcuts know by other numbers.
int CharacterOf(std::uint32_t symbol) {
    constexpr std::pair<std::uint32_t, int> keys[] = {
        {10, 13},          {127, keyDelete},    {0xFF08, 8},           {0xFF09, 9},
        {0xFF0D, 13},      {0xFF8D, 13},        {0xFFFF, keyDelete},   {0xFF63, keyInsert},
        {0xFF50, keyHome}, {0xFF51, keyLeft},   {0xFF52, keyUp},       {0xFF53, keyRight},
        {0xFF54, keyDown}, {0xFF55, keyPageUp}, {0xFF56, keyPageDown}, {0xFF57, keyEnd},
    };
    // The table is searched before anything else, because 10 and 127 would otherwise pass as plain
    // characters.
    const auto* key = std::ranges::find(keys, symbol, &std::pair<std::uint32_t, int>::first);
    if (key != std::end(keys)) return key->second;
    constexpr std::uint32_t keypadStar = 0xFFAA, keypadNine = 0xFFB9;  // in the order of their characters
    // The lower seven bits of these symbols are the ASCII character: 0xFFAA gives 0x2A, the star,
    // and 0xFFB5 gives 0x35, the digit 5.
    if (symbol >= keypadStar && symbol <= keypadNine) return static_cast<int>(symbol & 0x7F);
    // Symbols without an entry pass unchanged, so PostCharInput also gets numbers far above 255,
    // such as 0xFFE1 for a Shift key.
    return static_cast<int>(symbol);
}

// Down and up in one: the two calls are those that HandlePanelCommand makes for keyDown and then
// for keyUp.
void PressKey(eToken token) {
    PostKeyPress(token);
    PostFpMsg(token, eFpMsg::keyPress);
}

void TypeCharacter(int character) {
    const bool isShortcut = !GetCharEntryContext(ctrl::menu);
    // Ends the operation from this thread, ahead of the character, which is posted all the same.
    // While a text is being entered the character is only text and ends nothing.
    if (isShortcut && ShortcutOf(character).token == HK_RUN_STOP) EndLongOperation();
    PostCharInput(character);
}

// --- Pointer

std::optional<eToken> SoftkeyAt(tPoint at) {
    for (int position = 0; position < 6; ++position) {
        const Rect key = layout::Softkey(position);
        const int x = static_cast<int>(at.x), y = static_cast<int>(at.y);
        // All four edges belong to the key. The sum relies on the tokens of the six softkeys
        // following one another.
        if (x >= key.left && x <= key.right && y >= key.top && y <= key.bottom) return SOFTKEY1 + position;
    }
    return std::nullopt;
}

// --- Commands to the front panel

struct tPanelInputRow {
    eToken token;
    // With noTurn the row stands for a key, otherwise for one step of a knob.
    eTurn turn = noTurn;
};

// The position is the number that a viewer sends, counted from 1: 3 is HK_RUN_STOP. Reordering
// would change what existing senders press.
constexpr eToken panelKeys[] = {
    HK_SAVE_RECALL, HK_PRINT,      HK_RUN_STOP,   HK_SINGLE,        HK_DFLT_SETUP, HK_AUTOSCALE, HK_CH1MODE,
    HK_CH2MODE,     HK_CH3MODE,    HK_CH4MODE,    HK_SERIAL_DECODE, HK_DIGMODE,    HK_MATH,      HK_REF_WFM,
    HK_WAVEGEN,     HK_LABEL,      HK_HORIZONTAL, HK_SEARCH,        HK_NAVIGATE,   HK_NAV_LEFT,  HK_NAV_STOP,
    HK_NAV_RIGHT,   HK_TRIGGER,    HK_FORCE_TRIG, HK_MODE_CPLG,     HK_CURSORS,    HK_MEASURE,   HK_ACQUIRE,
    HK_DISPLAY,     HK_CLEAR_DISP, HK_UTILITY,    HK_QUICK_ACTION,  HK_ANALYZE,    HK_HELP,
};

// Numbered like panelKeys: 7 turns HKNB_TIMESDIV counterclockwise. TOK_INVALID keeps place 27
// occupied, so that the channel knobs stay at 28 to 31.
constexpr tPanelInputRow panelInputs[] = {
    {HK_RUN_STOP},
    {HK_SINGLE},
    {HK_DFLT_SETUP},
    {HK_AUTOSCALE},
    {HK_FORCE_TRIG},
    {HK_MENU_OFF},
    {HKNB_TIMESDIV, counterClockwise},
    {HKNB_TIMESDIV, clockwise},
    {HKNB_TIMEPOS, counterClockwise},
    {HKNB_TIMEPOS, clockwise},
    {HKNB_TRIG_LEVEL, counterClockwise},
    {HKNB_TRIG_LEVEL, clockwise},
    {PK_CURSORS_SEL},
    {HKNB_CURSORS, counterClockwise},
    {HKNB_CURSORS, clockwise},
    {HKNB_WFM_INTENSITY, counterClockwise},
    {HKNB_WFM_INTENSITY, clockwise},
    {HK_DIGMODE},
    {HK_MATH},
    {HK_REF_WFM},
    {HKNB_MUX_SCALE, counterClockwise},
    {HKNB_MUX_SCALE, clockwise},
    {HKNB_MUX_POS, counterClockwise},
    {HKNB_MUX_POS, clockwise},
    {HKNB_ENTRY, counterClockwise},
    {HKNB_ENTRY, clockwise},
    {TOK_INVALID},
    {HKNB_CH1VOLT, counterClockwise},
    {HKNB_CH1VOLT, clockwise},
    {HKNB_CH1POS, counterClockwise},
    {HKNB_CH1POS, clockwise},
};
// Catches a row that was added or lost, but not two that changed places.
static_assert(std::size(panelKeys) == 34 && std::size(panelInputs) == 31);

// The shared knobs work on what was chosen last. These keys choose; pressed again they would switch off.
void PressIfNotChosen(eToken token) {
    using ctrl::muxKnobMode;
    // For all other keys this is false, so they are pressed each time. With math chosen, HK_MATH
    // does nothing while HK_REF_WFM still switches over.
    const bool isChosen = (token == HK_DIGMODE && muxKnobMode == eMuxKnobMode::digital) ||
                          (token == HK_MATH && muxKnobMode == eMuxKnobMode::math) ||
                          (token == HK_REF_WFM && muxKnobMode == eMuxKnobMode::reference);
    if (!isChosen) PressKey(token);
}

// `unit` counts from 0: a channel, or for the shared knobs digital channels, math and references.
void UsePanelInput(tPanelInputRow input, int unit) {
    constexpr eToken sharing[] = {HK_DIGMODE, HK_MATH, HK_REF_WFM};
    if (input.token == TOK_INVALID) return;
    if (input.turn == noTurn) return PressIfNotChosen(input.token);
    if (input.token == HKNB_CH1VOLT || input.token == HKNB_CH1POS) {
        if (unit >= 4) return;
        // Relies on the tokens of the channels following one another: unit 2 turns the knob of the
        // third channel.
        input.token = input.token + unit;
    } else if (input.token == HKNB_MUX_SCALE || input.token == HKNB_MUX_POS) {
        if (unit >= 3) return;
        // Posted ahead of the turn, so that the shared knob already works on the wanted unit when
        // the turn is handled. Unit 1 chooses math.
        PressIfNotChosen(sharing[unit]);
    }
    PostFpMsg(input.token, eFpMsg::knobTurn, input.turn);
}

// On the user-interface thread, where nobody else changes settings.
void SetSetting(int group, int index, double value) {
    // Where probe modules aren't numbered, the sender's numbers from chanSystem on are one lower
    // than those of ctrl::Group.
    if (!BuildVariant().numbersProbeModules && group >= int(ctrl::Group::chanSystem)) ++group;
    // Checked after the shift, which can push the last number over the end. NaN and infinity are
    // refused for every kind of setting.
    if (group >= ctrl::groupCount || !std::isfinite(value)) return;
    ctrl::cCtrl* control = ctrl::cCtrlEngineOperator::Get().GetControl(ctrl::Group{group}, index);
    if (!control) return;
    const bool isNumber = control->Kind() == ctrl::eKind::numeric;
    if (!isNumber && control->Kind() != ctrl::eKind::enumerated) {
        DebugPrintf("Unsupported setting type %d\n", static_cast<int>(control->Kind()));
        return ShowStatus(eMessage::notSetRemotely);
    }
    // For enumerated settings a value of a million or more, of either sign, is dropped without a
    // message. Numeric ones have no such limit here.
    if (isNumber || std::abs(value) < 1e6) PostCtrlMsg(*control, value);
}

enum ePanelCommand : std::uint8_t {
    pressKey,
    useInput,
    // The numbers 2 to 5 all set a setting and differ in the 256 indices that they cover.
    // HandlePanelCommand compares by order, so the sequence matters as much as the values.
    setFirst,
    setLast = 5,
    keyDown,
    keyUp,
    keyHeld,
    keyUpAfterHold,
    turnKnob,
    turnWheel,
};

// Of a mouse, over the screen or the entry knob.
void TurnWheel(bool up) {
    // EntryTurn is asked inside the call, when the notch is handled, not when the event arrives.
    PostLocalCall([up] { PostWheelNotch(HKNB_ENTRY, EntryTurn(up)); }, {.resolve = false});
}

// In an open list it chooses; elsewhere the screen can't be touched.
void ClickOnScreen(tPoint at) {
    const auto click = [x = static_cast<int>(at.x), y = static_cast<int>(at.y)] {
        if (!Views().chooseInList(x, y)) ShowStatus(eMessage::useSoftkeys);
    };
    PostLocalCall(click, {.resolve = false});
}

// These look at settings or change them: on the user-interface thread.
void HandleHighCommand(const tEvent::tPanelCommand& panel) {
    // A first argument of 0 wraps round to the largest size_t, so the single comparison with the
    // size of the table refuses it too.
    const std::size_t row = panel.first - std::size_t{1};  // the tables count from 1
    if (panel.command == pressKey) {
        if (row < std::size(panelKeys)) PressIfNotChosen(panelKeys[row]);
    } else if (panel.command == useInput) {
        if (row < std::size(panelInputs)) UsePanelInput(panelInputs[row], panel.second);
    } else {
        const auto bits = std::uint64_t{panel.value[1]} << 32 | panel.value[0];
        // One byte is too small for all indices, so the command supplies the upper part: command 3
        // with second argument 10 means index 266. The bits are those of the double itself; 1.0
        // arrives as the words 0 and 0x3FF00000.
        SetSetting(panel.first, 256 * (panel.command - setFirst) + panel.second, std::bit_cast<double>(bits));
    }
}

void HandlePanelCommand(const tEvent::tPanelCommand& panel) {
    const eToken token{panel.first};
    // Checked before the byte is turned into an eTurn, so a knob never gets another value from
    // here.
    const bool isTurn = panel.second == clockwise || panel.second == counterClockwise;
    if (panel.command <= setLast) {
        // The command is captured by copy, because the call runs later than this function.
        PostLocalCall([panel] { HandleHighCommand(panel); }, {.resolve = false});
    } else if (panel.command == turnKnob) {
        if (IsKnobTurn(token) && isTurn) PostFpMsg(token, eFpMsg::knobTurn, eTurn{panel.second});
    } else if (panel.command == turnWheel) {
        TurnWheel(panel.second == clockwise);
    } else if (panel.command < turnKnob && IsPanelToken(token) && !IsKnobTurn(token)) {
        constexpr eFpMsg phases[] = {eFpMsg::keyDown, eFpMsg::keyPress, eFpMsg::keyHeld, eFpMsg::releaseAfterHold};
        // The phase follows from the distance to keyDown: keyUp is 7 - 6 = 1, which is keyPress.
        // The test against turnKnob keeps the index within the four phases.
        panel.command == keyDown ? PostKeyPress(token) : void(PostFpMsg(token, phases[panel.command - keyDown]));
    }
}

}  // namespace

void cVncScopeEvents::Handle(const tEvent& event) {
    // Only the press of a key types; its release is ignored. The type is tested before the union
    // is read, and events of other types do nothing here.
    if (event.type == tEvent::keyChanged && event.key.pressed) TypeCharacter(CharacterOf(event.key.symbol));
    if (event.type == tEvent::pointerChanged) HandlePointer(event.pointer);
    if (event.type == tEvent::panelCommand) HandlePanelCommand(event.panel);
}

void cVncScopeEvents::HandlePointer(const tEvent::tPointer& pointer) {
    // An event tells which buttons are down now, not what changed. From 1 to 9 the difference is
    // 8: the wheel has moved up while the left button stays down. A mere movement gives 0 and has
    // no effect.
    const std::uint32_t changed = pointer.buttons ^ mButtons;
    const std::uint32_t pressed = changed & pointer.buttons, released = changed & mButtons;
    mButtons = pointer.buttons;
    if (pressed & leftButton) PressSoftkey(pointer.at);
    if (released & leftButton) ReleaseSoftkey(pointer.at);
    if (released & rightButton) {
        // The right button asks for the held key at once when it is released, without the timer.
        if (const auto key = SoftkeyAt(pointer.at)) PostFpMsg(*key, eFpMsg::keyHeld);
    }
    // Only the press counts, so a notch that is reported as press and release turns once.
    if (pressed & (wheelUp | wheelDown)) TurnWheel((pressed & wheelUp) != 0);
}

void cVncScopeEvents::PressSoftkey(tPoint at) {
    const std::scoped_lock lock(mLock);
    mPressed = SoftkeyAt(at);
    mIsHeld = false;
    // Beside the softkeys mPressed stays empty and the timer isn't started, so the later release
    // posts nothing.
    if (!mPressed) return ClickOnScreen(at);
    PostFpMsg(*mPressed, eFpMsg::keyDown);
    mHold.Restart();
}

void cVncScopeEvents::HoldSoftkey() {
    const std::scoped_lock lock(mLock);
    mHold.Stop();
    // The timer may fire just as the button is released and then wait for the lock. By now the key
    // is gone and must not be reported as held.
    if (!mPressed) return;
    mIsHeld = true;
    PostFpMsg(*mPressed, eFpMsg::keyHeld);
}

// Who lets go somewhere else has changed their mind.
void cVncScopeEvents::ReleaseSoftkey(tPoint at) {
    const std::scoped_lock lock(mLock);
    mHold.Stop();
    // A press on one softkey that ends on another, or after the timer has fired, is let go with
    // releaseAfterHold and does not act. Two places beside the softkeys also compare equal, hence
    // the test of mPressed before posting.
    const bool acts = !mIsHeld && SoftkeyAt(at) == mPressed;
    if (mPressed) PostFpMsg(*mPressed, acts ? eFpMsg::keyPress : eFpMsg::releaseAfterHold);
    mPressed.reset();
}

}  // namespace orvista
