#pragma once

// Everything that the user-interface thread acts on comes as one message through one queue: keys, knobs, typed
// characters, events of the instrument, and what other threads ask it to do. Any thread may post.

#include <cstdint>
#include <functional>
#include <string>
#include <variant>

#include "registers/front_panel.h"
#include "runtime/hooks/messages.h"
#include "runtime/message_queue.h"
#include "runtime/os_sync.h"

namespace orvista {

namespace ctrl {
class cCtrl;
}
struct View;

enum class eFpMsg : std::uint8_t {
    keyDown,           // first contact
    keyPress,          // released after a short press: this one acts
    keyHeld,           // for a second
    releaseAfterHold,  //
    keyRepeat,         // of a held key
    knobTurn,
    probeEvent,
    instrumentEvent,
    character,
    interruptEvent,
    otherEvent,
    control,    // sets a control
    call,       // runs a function, then resolves what it changed
    callAlone,  // runs a function, nothing more
};

// What a kind of message means for the panel.
struct tFpKeyAttr {
    bool isUserActivity;  // remote clients hear of it
    bool passesSaver;     // still acts when it ended the screen saver; isn't thrown away by a new lock
    bool isInput;         // ends the screen saver, goes through the input hook
    bool changesSetup;    // a change by the user: the setup is saved once they are done
};
const tFpKeyAttr& FpKeyAttr(eFpMsg type);
eFpMsg TypeOfToken(eToken token);

using tCtrlValue = std::variant<std::monostate, double, std::string>;  // nothing presses an action

struct FpInputMsg {
    eToken token = TOK_INVALID;
    eFpMsg type = eFpMsg::keyDown;
    eTurn value = noTurn;            // of a knob, by one detent
    bool isNotch = false;            // of a mouse's wheel: one step, however quick
    bool hasEndedOperation = false;  // of the Run/Stop key: already when it went down
    std::int64_t timeMs = 0;         // when it was posted
    ctrl::cCtrl* control = nullptr;
    tCtrlValue ctrlValue{};
    std::function<void()> callFn{};
    View* view = nullptr;
    int character = 0;  // or minus the code of a key that has none
};

cMessageQueue<FpInputMsg>& QLocalMsg();

struct tPostOptions {
    bool skipLock = false;  // arrives although the panel is locked
    bool urgent = false;    // before all that waits
    bool resolve = true;    // of a call: settle what it changed
};

// All answer whether the message waits now; a lock or a full queue keeps it out.
bool PostFpKeyMsg(eToken token);  // a press or an event, as it comes from the board
bool PostFpMsg(eToken token, eFpMsg type, eTurn turn = noTurn, bool urgent = false);
bool PostUrgentPress(eToken token);  // down and up at once, before all that waits
bool PostWheelNotch(eToken knob, eTurn turn);
bool PostCtrlMsg(ctrl::cCtrl& control, tCtrlValue value = {}, tPostOptions options = {});
bool PostLocalCall(std::function<void()> call, tPostOptions options = {});
bool PostStatusCall(eMessage message, MessageType type, bool skipLock = false);
bool PostCharInput(int character);

void SetControl(ctrl::cCtrl& control, const tCtrlValue& value);

}  // namespace orvista
