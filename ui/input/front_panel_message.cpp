/*
 * Turns keys, knob turns, control settings, calls and characters into messages for one queue. The
 * posting functions ask the input locks first, unless told to skip them, so what is locked is
 * refused on the thread that posts it; then Send stamps the time and queues the rest. Keys take a
 * longer way through IsKeyKeptOut, which judges a release together with its keyDown. SetControl is
 * the other end, where a value reaches its control.
 */
#include "ui/input/front_panel_message.h"

#include <algorithm>
#include <array>

#include "controls/action_control.h"
#include "controls/enumerated_control.h"
#include "controls/numeric_control.h"
#include "controls/text_control.h"
#include "runtime/clocks.h"
#include "runtime/hooks/hooks.h"
#include "ui/input/input_locks.h"
#include "ui/input/key_scan.h"
#include "ui/input/knob_turns.h"

namespace orvista {
namespace {

// User activity, passes the saver, input, changes the setup; by kind of message.
constexpr tFpKeyAttr attributes[] = {
    {true, false, true, false},   // keyDown
    {true, false, true, true},    // keyPress
    {true, false, true, false},   // keyHeld
    {true, false, true, false},   // releaseAfterHold
    {true, false, true, false},   // keyRepeat
    {true, false, true, true},    // knobTurn
    {true, true, true, true},     // probeEvent
    {false, true, true, false},   // instrumentEvent
    {true, false, true, true},    // character
    {false, true, true, false},   // interruptEvent
    {false, true, false, false},  // otherEvent
    {false, true, false, false},  // control
    {false, true, false, false},  // call
    {false, true, false, false},  // callAlone
};

bool Send(FpInputMsg message, bool urgent = false) {
    message.timeMs = GetTimeMs();
    return urgent ? QLocalMsg().SendUrgent(std::move(message)) : QLocalMsg().Send(std::move(message));
}

bool KeptOut(eToken token, bool skipLock) {
    // With skipLock FpLockFilter isn't called at all, so its effects don't happen either. It posts
    // a notice that comes through here itself; without skipLock that notice could ask the lock
    // again and post without end.
    return !skipLock && FpLockFilter(token);
}

// Only what ends a press counts as one for the lock.
bool IsKeyKeptOut(eToken token, eFpMsg type) {
    // A tap on a locked panel is told and counted once: keyDown just records the state, holding
    // and repeating just look, and the release calls FpLockFilter.
    switch (type) {
        case eFpMsg::keyDown:
            return !BeginPress(token);
        case eFpMsg::keyHeld:
        case eFpMsg::keyRepeat:
            return !IsPressBegun(token) && GetFpInDeviceLockParam(token) != eLockAction::none;
        case eFpMsg::keyPress:
        case eFpMsg::releaseAfterHold:
            // EndPress comes first because it also clears the mark. A press begun on a free panel
            // passes even if a lock came since, unless that lock cleared the mark.
            return !EndPress(token) && FpLockFilter(token);
        default:
            return FpLockFilter(token);
    }
}

}  // namespace

const tFpKeyAttr& FpKeyAttr(eFpMsg type) {
    // Indexed by kind, so the rows must stay in the order of eFpMsg.
    return attributes[static_cast<int>(type)];
}

eFpMsg TypeOfToken(eToken token) {
    if (token <= PK_MUX_POS) return eFpMsg::keyPress;
    if (IsKnobTurn(token)) return eFpMsg::knobTurn;
    if (token <= EVT_PLL) return eFpMsg::interruptEvent;
    if (token == EVT_INSTRUMENT) return eFpMsg::instrumentEvent;
    if (token < 88) return eFpMsg::probeEvent;
    if (token < EVT_CH1OVERLOAD) return eFpMsg::otherEvent;
    if (token < TOK_CONTROL) return eFpMsg::interruptEvent;
    constexpr std::array requests{eFpMsg::control, eFpMsg::call, eFpMsg::character};
    // TOK_CONTROL gives control, the next token call, and all beyond are held at index 2,
    // character.
    return requests[std::min<std::size_t>(token - TOK_CONTROL, requests.size() - 1)];
}

cMessageQueue<FpInputMsg>& QLocalMsg() {
    static cMessageQueue<FpInputMsg> queue("qLocalMsg", 4096);
    return queue;
}

bool PostFpKeyMsg(eToken token) {
    return PostFpMsg(token, TypeOfToken(token));
}

bool PostFpMsg(eToken token, eFpMsg type, eTurn turn, bool urgent) {
    const bool isKeptOut = IsKeyKeptOut(token, type);
    const bool isEnd = type == eFpMsg::keyPress || type == eFpMsg::releaseAfterHold;
    // Worked out before the refusal below, so TakeOperationEnded is also called for the end of a
    // Run/Stop press that the lock keeps out.
    const bool hasEndedOperation = token == HK_RUN_STOP && isEnd && TakeOperationEnded();
    if (isKeptOut) return false;
    if (type == eFpMsg::knobTurn && IsKnobResting(token)) return false;
    return Send({.token = token, .type = type, .value = turn, .hasEndedOperation = hasEndedOperation}, urgent);
}

// Of two urgent ones the last one comes first.
bool PostUrgentPress(eToken token) {
    // The press alone asks the lock; if it is refused, no keyDown is sent.
    return PostFpMsg(token, eFpMsg::keyPress, noTurn, true) && Send({.token = token, .type = eFpMsg::keyDown}, true);
}

bool PostWheelNotch(eToken knob, eTurn turn) {
    if (FpLockFilter(knob) || IsKnobResting(knob)) return false;
    return Send({.token = knob, .type = eFpMsg::knobTurn, .value = turn, .isNotch = true});
}

bool PostCtrlMsg(ctrl::cCtrl& control, tCtrlValue value, tPostOptions options) {
    if (KeptOut(TOK_CONTROL, options.skipLock)) return false;
    // The message carries a pointer, so the control must exist until it is handled.
    return Send({.token = TOK_CONTROL, .type = eFpMsg::control, .control = &control, .ctrlValue = std::move(value)},
                options.urgent);
}

bool PostLocalCall(std::function<void()> call, tPostOptions options) {
    if (KeptOut(TOK_CALL, options.skipLock)) return false;
    const eFpMsg type = options.resolve ? eFpMsg::call : eFpMsg::callAlone;
    return Send({.token = TOK_CALL, .type = type, .callFn = std::move(call)}, options.urgent);
}

bool PostStatusCall(eMessage message, MessageType type, bool skipLock) {
    // Captures by value, as it runs after PostStatusCall has returned.
    const auto show = [=] {
        hooks::showMessage({.id = message, .type = type});
        hooks::resolveViews();
    };
    return PostLocalCall(show, {.skipLock = skipLock, .resolve = false});
}

bool PostCharInput(int character) {
    return !KeptOut(TOK_CHARACTER, false) &&
           Send({.token = TOK_CHARACTER, .type = eFpMsg::character, .character = character});
}

// The first class that matches decides; a control of another class stays as it is. A missing
// number counts as 0 and a missing text as empty. A choice cuts off the fraction, so 2.9 sets 2,
// and an action ignores the value.
void SetControl(ctrl::cCtrl& control, const tCtrlValue& value) {
    const double* given = std::get_if<double>(&value);
    const double number = given ? *given : 0;
    if (auto* action = dynamic_cast<ctrl::cMntCtrl*>(&control)) {
        action->Set();
    } else if (auto* choice = dynamic_cast<ctrl::cEnumBaseCtrl*>(&control)) {
        choice->SetValue(static_cast<int>(number));
    } else if (auto* quantity = dynamic_cast<ctrl::cContCtrl*>(&control)) {
        quantity->SetNumber(number);
    } else if (auto* text = dynamic_cast<ctrl::cStringCtrl*>(&control)) {
        text->Set(std::holds_alternative<std::string>(value) ? std::get<std::string>(value) : "");
    }
}

}  // namespace orvista
