#pragma once

// While a dialog is open or a long operation runs, some or all input of the front panel is ignored. Locks nest; only
// the last one counts. Setting one also throws away the keys that still wait.

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <vector>

#include "registers/front_panel.h"
#include "runtime/hooks/hooks.h"

namespace orvista {

// The softkeys and the entry knob, which do what the menu says.
constexpr bool IsEntry(int token) {
    return token <= SOFTKEY6 || token == PK_ENTRY || token == HKNB_ENTRY;
}

// Which input a lock is about.
enum class eLockScope : std::uint8_t {
    everything = 0,  // with events and requests of other threads
    panel = 1,
    panelWithoutEntry = 2,  // softkeys and entry knob go on working
    entryOnly = 3,
    panelWithoutSoftkey1 = 4,
    panelWithoutRunStop = 5,
    listed = 6,
    panelWithoutListed = 7,
};

inline constexpr int maxFpInDeviceLocks = 12;

// False, and nothing changed, when too many are set.
bool SetFpInDeviceLock(eLockAction action, eLockScope scope, std::initializer_list<eToken> tokens = {},
                       bool indicator = false);
int PopFpInDeviceLock();  // how often Run/Stop was pressed under it
void ResetFpInDeviceLocks();
bool LockFrontPanel(bool indicator, eLockAction action);

// The remote program's lock holds as long as the program wants, below all others.
void SetRemoteLock(bool on);
bool IsRemoteLockSet();

// A dialog's lock leaves just its own keys. It comes and goes whatever else is locked meanwhile. What was pressed
// before it still acts, but for the keys that mean something else now.
void SetDialogLock(const std::vector<eToken>& usable);
void ClearDialogLock();

eLockAction GetFpInDeviceLockParam(eToken token);
// A press that began on a free panel isn't kept out at its end, unless a lock has thrown it away.
bool BeginPress(eToken token);  // false: a lock keeps it out
bool IsPressBegun(eToken token);
bool EndPress(eToken token);  // whether it had begun
// Whether the last lock keeps a message out; if so, does what that lock asks for.
bool FpLockFilter(eToken token);

// Shows or hides the lock sign: +1 for each lock that wants it, -1 when that one goes. Filled by the status area.
extern std::function<void(int change)> updateFpLockIndicator;

}  // namespace orvista
