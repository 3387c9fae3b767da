/*
 * Takes one message at a time and offers it to one receiver after another until one consumes it:
 * the input taker, the mark for a swallowed release, the screen saver, the views, and last the
 * binding of its token. DispatchFpMsg does the first two, Handle the rest. What acted is then
 * settled by ResolveChanges, or the views are just resolved. The state in dispatcher carries over
 * from one message to the next.
 */
#include "ui/input/dispatcher.h"

#include <optional>

#include "controls/engine.h"
#include "hardware/panel/panel_keys.h"
#include "runtime/hooks/hooks.h"
#include "settings/ui/ui_controls.h"
#include "ui/input/input_locks.h"
#include "ui/input/keyboard_input.h"
#include "ui/input/knob_turns.h"
#include "ui/input/press_handlers.h"
#include "ui/input/view_feedback.h"

namespace orvista {
namespace {

struct tDispatcher {
    std::optional<eFpMsg> swallowed;  // the rest of a press that did its work when the key went down
    bool hasEndedOperation = false;
    tInputTaker taker;
};
tDispatcher dispatcher;

// A key that finds the screen saver only ends it, and so does its release.
bool EndsScreenSaver(const FpInputMsg& message) {
    const ScreenSaverState state = ctrl::screenSaverState;
    Views().endScreenSaver();
    if (state == ScreenSaverState::off) return false;
    ctrl::screenSaverState.Set(ScreenSaverState::off, ctrl::quiet);
    // A state that is neither off nor shown has been set to off as well, but then the message goes
    // on as usual.
    if (state != ScreenSaverState::shown) return false;
    if (message.type == eFpMsg::keyDown) dispatcher.swallowed = eFpMsg::keyPress;
    return true;
}

bool IsTaken(const FpInputMsg& message) {
    if (!FpKeyAttr(message.type).isInput) return false;
    if (!Views().takenByMessage(message)) return false;
    if (message.type == eFpMsg::keyDown) dispatcher.swallowed = eFpMsg::keyPress;
    return true;
}

bool GoesToTaker(const FpInputMsg& message) {
    if (!dispatcher.taker || !(IsPanelToken(message.token) || message.type == eFpMsg::character)) return false;
    Views().endScreenSaver();
    const tInputTaker taker = dispatcher.taker;  // which may end itself
    taker(message);
    hooks::resolveViews();
    return true;
}

void Press(const Binding& binding) {
    if (!binding.press) return;
    if (binding.control && !binding.control->IsPresent()) return hooks::showMessage({eMessage::notOnThisModel});
    if (!binding.IsAvailable()) return hooks::showMessage({eMessage::notAvailable});
    binding.press(binding);
    if (binding.tell) binding.tell(binding);
}

// Whether it may have changed settings.
bool Act(const FpInputMsg& message, const Binding& binding) {
    switch (message.type) {
        case eFpMsg::keyPress:
        case eFpMsg::knobTurn:
        case eFpMsg::probeEvent:
        case eFpMsg::instrumentEvent:
        case eFpMsg::interruptEvent:
        case eFpMsg::otherEvent:
            Press(binding);
            return binding.press != nullptr;
        case eFpMsg::keyRepeat:
            return false;
        case eFpMsg::keyHeld:
            Views().showHelp(message.token);
            return false;
        case eFpMsg::character:
            return HandleCharInput(message.character);
        case eFpMsg::control:
            SetControl(*message.control, message.ctrlValue);
            return true;
        case eFpMsg::call:
        case eFpMsg::callAlone:
            message.callFn();
            // After callAlone Handle doesn't settle changes on its account, so a function that
            // changes settings has to come as call.
            return message.type == eFpMsg::call;
        case eFpMsg::keyDown:
        case eFpMsg::releaseAfterHold:
            return false;
    }
    return false;
}

bool IsUserChange(const FpInputMsg& message, const Binding& binding) {
    // A character counts whatever its token is bound to; for the other kinds a binding that
    // navigates is no change.
    return FpKeyAttr(message.type).changesSetup && (message.type == eFpMsg::character || !IsNavigation(binding.press));
}

bool Handle(const FpInputMsg& message) {
    const Binding& binding = BindingOf(message.token);
    const bool wakesPanel = FpKeyAttr(message.type).isInput && EndsScreenSaver(message);
    // A key or knob that woke the panel ends here; a kind that passes the saver, such as
    // probeEvent, goes on and acts.
    if (wakesPanel && !FpKeyAttr(message.type).passesSaver) return ctrl::ResolveChanges(false), false;
    if (IsTaken(message)) return hooks::resolveViews(), false;
    // The key that closes a list of choices does no more than that.
    if (message.type == eFpMsg::keyDown && message.token == HK_MENU_OFF && Views().menuOverlay() != eOverlay::none) {
        dispatcher.swallowed = eFpMsg::keyPress;
    }
    if (!Views().show(binding, message)) return hooks::resolveViews(), false;
    const bool resolves = Act(message, binding);
    const bool isUserChange = resolves && IsUserChange(message, binding);
    // wakesPanel counts as well, since ending the saver changed a control even if the message
    // itself did nothing.
    resolves || wakesPanel ? ctrl::ResolveChanges(isUserChange) : hooks::resolveViews();
    if (message.type == eFpMsg::knobTurn) EndTurnAtLimit(binding);
    return isUserChange;
}

}  // namespace

bool DispatchFpMsg(const FpInputMsg& message) {
    BeginMessage(message);
    if (FpKeyAttr(message.type).isUserActivity) hooks::remoteEvent(Happening::userActivity);
    dispatcher.hasEndedOperation = message.hasEndedOperation;
    // The taker comes first, so it also gets releases that the mark below would swallow.
    if (GoesToTaker(message)) return false;
    // A long press ends as releaseAfterHold and can leave a mark for keyPress behind. Cleared
    // here, it can't eat the release of the next key.
    if (message.type == eFpMsg::keyDown) dispatcher.swallowed.reset();
    if (dispatcher.swallowed == message.type) return dispatcher.swallowed.reset(), false;
    return Handle(message);
}

bool HasEndedOperation() {
    return dispatcher.hasEndedOperation;
}

void IgnoreKeyThatIsDown() {
    // A press that a new dialog lock has forgotten gets its release swallowed. One that is still
    // marked as begun, of a key the dialog doesn't use, keeps its effect.
    if (IsAnyKeyDown() && !IsPressBegun(DecodeKey())) dispatcher.swallowed = eFpMsg::keyPress;
}

void TakeAllInput(tInputTaker taker) {
    dispatcher.taker = std::move(taker);
}

void ResetFpInput() {
    // Ends an input taker too, as it is part of this state.
    dispatcher = {};
    ResetFpInDeviceLocks();
    ResetKnobTurns();
}

}  // namespace orvista
