#pragma once

// Calls from lower folders to upper ones. The owner above fills its slots once at start, before threads run;
// until then a slot does nothing.
//
//     hooks::showMessage({eMessage::notCalibrated});

#include <chrono>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "runtime/hooks/happenings.h"
#include "runtime/hooks/messages.h"

namespace orvista {

namespace ctrl {
class cCtrl;
}
using ctrl::cCtrl;
struct tReferenceRecord;

struct tMessage {
    eMessage id = eMessage::none;
    MessageType type = MessageType::line;
    std::vector<std::string> texts{};  // for the message's variables, in their order
    std::chrono::milliseconds duration{0};
};

// What happens to a key that a lock of the panel keeps out.
enum class eLockAction : std::uint8_t {
    none = 0,
    swallow = 1,
    tellLocked = 2,     // and say that the panel is locked
    countRunStop = 3,   // and count the presses of Run/Stop
    runStopAborts = 4,  // likewise, and the first of them ends the acquisition that is waited for
};

// Keys, events and turns of a knob: registers/front_panel.h has their names.
enum eToken : std::uint8_t;
enum eTurn : std::uint8_t;

struct tCallOptions {
    bool resolve = false;  // settle the changed settings after the call
    bool urgent = false;   // before all that waits
};

namespace hooks {

// Shows a message on the panel; while a remote command runs, it becomes that command's error.
extern std::function<void(const tMessage&)> showMessage;
// For who begins what goes on by itself: with the function that he gets he can tell later what has become of it. The
// panel shows it, and the program whose command runs now gets it as an error.
extern std::function<std::function<void(const tMessage&)>()> messageLater;
// Takes a message away; none: whichever stands there.
extern std::function<void(MessageType, eMessage)> clearMessage;

// The progress display of a long operation: its message, percent, and the message that ends it, or none.
extern std::function<void(const tMessage&)> startProgress;
extern std::function<void(int percent)> setProgress;
extern std::function<void(const tMessage&)> endProgress;

// While a file is saved or a print runs: the panel has one softkey, which presses `printCancel`. With the action lock.
extern std::function<void(bool on)> showCancelMenu;

// Ignores the panel's keys and knobs. Locks nest; hold one with cLockFrontPanel.
extern std::function<void(bool indicator, eLockAction)> lockPanel;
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
// Gives the user-interface thread a key press, a hardware event, or one step of a knob.
extern std::function<void(eToken)> postKey;
extern std::function<void(eToken, eTurn)> postKnob;

// A control's value or limits have changed: the panel redraws what shows it.
extern std::function<void(cCtrl&)> controlChanged;
// Tells remote clients that something happened; called where it happens, on any thread.
extern std::function<void(Happening)> remoteEvent;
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
extern std::function<bool(int memory)> loadReference;
extern std::function<bool(int memory, const tReferenceRecord& record, double scale, double offset)> saveReference;
// An acquisition is about to be armed.
extern std::function<void()> beforeAcquisition;
// There may be a trigger or an arming that programs haven't heard of. Of many one is told, unless it is the last one.
extern std::function<void(bool isLast)> tellTriggers;
// A record was analysed as a whole.
extern std::function<void()> afterAnalysis;

}  // namespace hooks

// Ignores the panel's keys and knobs for a scope.
class cLockFrontPanel {
public:
    explicit cLockFrontPanel(bool indicator = true, eLockAction action = eLockAction::swallow) {
        hooks::lockPanel(indicator, action);
    }
    ~cLockFrontPanel() { hooks::unlockPanel(); }
    cLockFrontPanel(const cLockFrontPanel&) = delete;
    cLockFrontPanel& operator=(const cLockFrontPanel&) = delete;
};

}  // namespace orvista
