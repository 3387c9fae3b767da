#pragma once

// Calls from lower folders to upper ones. The owner above fills its slots once at start, before threads run;
// until then a slot does nothing.
//
//     hooks::showMessage({eMessage::notCalibrated});

#include <chrono>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "runtime/hooks/messages.h"

namespace orvista {

namespace ctrl {
class cCtrl;
}
using ctrl::cCtrl;

struct tMessage {
    eMessage id = eMessage::none;
    MessageType type = MessageType::line;
    std::vector<std::string> texts{};  // for the message's variables, in their order
    std::chrono::milliseconds duration{0};
};

// Events that a remote client can wait for, by their status numbers.
enum class eRemoteEvent : int {
    triggered = 301,
    armed = 302,
    userActivity = 306,
    maskNewFailures = 310,
    maskTestEnded = 311,
    maskNoNewFailures = 312,
    maskTestStarted = 313,
    automaskDone = 314,
    overload = 320,  // of channel 1; those of the others follow
    running = 352,
    stopped = 353,
    clockLocked = 354,
    clockUnlocked = 355,
    powerSetupDone = 370,
    powerApplyDone = 371,
    powerDeskewDone = 372,
};

struct tCallOptions {
    bool resolve = false;  // settle the changed settings after the call
    bool urgent = false;   // before all that waits
};

namespace hooks {

// Shows a message on the panel; while a remote command runs, it becomes that command's error.
extern std::function<void(const tMessage&)> showMessage;
// Takes a message away; none: whichever stands there.
extern std::function<void(MessageType, eMessage)> clearMessage;

// The progress display of a long operation: its message, percent, and the message that ends it, or none.
extern std::function<void(const tMessage&)> startProgress;
extern std::function<void(int percent)> setProgress;
extern std::function<void(const tMessage&)> endProgress;

// While a file is saved or a print runs: the panel has one softkey, which presses `printCancel`. With the action lock.
extern std::function<void(bool on)> showCancelMenu;

// Ignores the panel's keys and knobs. Locks nest; hold one with cLockFrontPanel.
extern std::function<void(bool indicator, int action)> lockPanel;
extern std::function<int()> unlockPanel;  // how often Run/Stop was pressed meanwhile

// Opens or closes a pop-up dialog. Asks with one and waits for the answer: 0 when the user declines or can't be asked,
// else the number of the choice, 1 for OK.
extern std::function<void(eDialog)> openDialog;
extern std::function<void(eDialog)> closeDialog;
extern std::function<int(eDialog, const tMessage&)> askUser;
// During a long operation: serves the open dialog's keys and draws what waits, where the panel's own thread does it.
// What others want of the instrument goes on waiting.
extern std::function<void()> serveDialog;

// Lets the user-interface thread set a control, or press it when there is no value.
extern std::function<void(cCtrl&, std::optional<double> value)> postControl;
// Lets the user-interface thread run a call.
extern std::function<void(std::function<void()>, tCallOptions)> postCall;
// Gives the user-interface thread a key press or a hardware event, by its token.
extern std::function<void(int token)> postKey;
// ... and one step of a knob: 1 clockwise, 2 counter-clockwise.
extern std::function<void(int token, int direction)> postKnob;

// A control's value or limits have changed: the panel redraws what shows it.
extern std::function<void(cCtrl&)> controlChanged;
// Tells remote clients that something happened.
extern std::function<void(eRemoteEvent)> remoteEvent;
// Remote control follows its settings: the language, the GPIB address, whether commands are logged.
extern std::function<void()> remoteSettingsChanged;
// Last step of ResolveChanges: applies the change records, restarts the signal path, redraws. The signal path fills it.
extern std::function<void()> ApplyResolvedSettings;
// Runs an action that may wait: at once, or on a thread of its own where it would keep the panel waiting.
extern std::function<void(std::function<void()>)> actAfterChanges;
// Redraws what the changes left to be redrawn on the panel.
extern std::function<void()> resolveViews;
// A picture of the screen is about to be taken for a program or a file.
extern std::function<void()> beforePicture;
// The instrument's settings in words and values as the user sees them, for files and prints.
extern std::function<std::string()> describeSettings;
// The files in which reference waveforms outlive the instrument's end, by the memory's number from 0. False: there is
// no sound one, or it couldn't be written; then the user has been told.
extern std::function<bool(int memory)> loadReference, saveReference;
// An acquisition is about to be armed.
extern std::function<void()> beforeAcquisition;

}  // namespace hooks

// Ignores the panel's keys and knobs for a scope.
class cLockFrontPanel {
public:
    explicit cLockFrontPanel(bool indicator = true, int action = 1) { hooks::lockPanel(indicator, action); }
    ~cLockFrontPanel() { hooks::unlockPanel(); }
    cLockFrontPanel(const cLockFrontPanel&) = delete;
    cLockFrontPanel& operator=(const cLockFrontPanel&) = delete;
};

}  // namespace orvista
