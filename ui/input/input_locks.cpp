/*
 * Holds the locks on input in a stack and decides whether a token gets through; just the top lock
 * is asked. Nested locks are pushed and popped, the dialog lock exists at most once, and that of a
 * remote program stays at the bottom. The marks in begun let a release be judged by the state at
 * its keyDown. The functions call each other while they hold the mutex, so it has to be
 * re-entrant.
 */
#include "ui/input/input_locks.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <mutex>
#include <utility>
#include <vector>

#include "runtime/hooks/hooks.h"
#include "runtime/os_sync.h"
#include "settings/system/system_controls.h"
#include "ui/input/front_panel_message.h"

namespace orvista {

// Gets 1 when a lock with an indicator is set and -1 when it is popped or the remote lock ends,
// both after the mutex is released.
std::function<void(int)> updateFpLockIndicator = [](int) {};

namespace {

// Tells who removes a lock: PopFpInDeviceLock takes nested ones, SetRemoteLock and ClearDialogLock
// just their own.
enum class eLockOwner : std::uint8_t { nested, remoteProgram, dialog };

struct tFpInDeviceLock {
    eLockAction action;
    bool indicator;
    eLockOwner owner = eLockOwner::nested;
    int runStopCount = 0;
    std::array<bool, tokenCount> locked{};
};

struct tLocks {
    Os::cLock lock{"FpInDeviceLock"};
    std::vector<tFpInDeviceLock> stack;
    std::array<bool, 256> begun{};  // by token: went down on a free panel, and is down yet
};

tLocks& Locks() {
    static tLocks locks;
    return locks;
}

// The list matters to the last two scopes alone: with SOFTKEY1 in it, listed locks that key and
// panelWithoutListed the rest of the panel.
bool IsLocked(int token, eLockScope scope, bool listed) {
    switch (scope) {
        case eLockScope::everything:
            return true;
        case eLockScope::panel:
            return IsPanelToken(token);
        case eLockScope::panelWithoutEntry:
            return IsPanelToken(token) && !IsEntry(token);
        case eLockScope::entryOnly:
            return IsEntry(token);
        case eLockScope::panelWithoutSoftkey1:
            return IsPanelToken(token) && token != SOFTKEY1;
        case eLockScope::panelWithoutRunStop:
            return IsPanelToken(token) && token != HK_RUN_STOP;
        case eLockScope::listed:
            return listed;
        case eLockScope::panelWithoutListed:
            return IsPanelToken(token) && !listed;
    }
    return false;
}

// Waiting keys, turns and characters go whatever their token, even under entryOnly; kinds that
// pass the saver go just when the new lock covers their token. With the marks cleared, a key held
// now is judged by the lock when it is released.
void Purge(const tFpInDeviceLock& lock) {
    Locks().begun.fill(false);
    QLocalMsg().RemoveIf(
        [&](const FpInputMsg& message) { return !FpKeyAttr(message.type).passesSaver || lock.locked[message.token]; });
}

// Keys that mean something else while a dialog is open.
bool IsOfDialog(int token, const tFpInDeviceLock& lock) {
    return IsEntry(token) || !lock.locked[token];
}
void ForgetPresses(const tFpInDeviceLock& dialog) {
    // A key the dialog doesn't use keeps its mark, so a press begun before can still end normally:
    // Run/Stop, for instance, when it isn't among the usable keys.
    for (int token = 0; token < tokenCount; ++token) Locks().begun[token] &= !IsOfDialog(token, dialog);
}

}  // namespace

bool SetFpInDeviceLock(eLockAction action, eLockScope scope, std::initializer_list<eToken> tokens, bool indicator) {
    {
        const std::scoped_lock guard(Locks().lock);
        // The limit counts locks of all owners. After false nothing was pushed, so a pop would
        // take somebody else's lock.
        if (Locks().stack.size() >= maxFpInDeviceLocks) return false;
        tFpInDeviceLock& lock = Locks().stack.emplace_back(tFpInDeviceLock{action, indicator});
        for (int token = 0; token < tokenCount; ++token) {
            lock.locked[token] = IsLocked(token, scope, std::find(tokens.begin(), tokens.end(), token) != tokens.end());
        }
        Purge(lock);
    }
    if (indicator) updateFpLockIndicator(1);
    return true;
}

int PopFpInDeviceLock() {
    bool indicator = false;
    int runStopCount = 0;
    {
        const std::scoped_lock guard(Locks().lock);
        auto& stack = Locks().stack;
        // The topmost nested lock, though a dialog's may lie above it: of remote, nested and
        // dialog, index 1 goes.
        const auto last = std::find_if(stack.rbegin(), stack.rend(),
                                       [](const auto& lock) { return lock.owner == eLockOwner::nested; });
        if (last == stack.rend()) return 0;
        indicator = last->indicator;
        runStopCount = last->runStopCount;
        stack.erase(std::next(last).base());
    }
    if (indicator) updateFpLockIndicator(-1);
    return runStopCount;
}

void ResetFpInDeviceLocks() {
    const std::scoped_lock guard(Locks().lock);
    Locks().stack.clear();
}

void SetRemoteLock(bool on) {
    {
        const std::scoped_lock guard(Locks().lock);
        if (on == IsRemoteLockSet()) return;
        auto& stack = Locks().stack;
        if (on) {
            tFpInDeviceLock lock{eLockAction::tellLocked, true, eLockOwner::remoteProgram};
            std::fill_n(lock.locked.begin(), HKNB_CURSORS + 1, true);
            // Above this one an existing lock still decides, so waiting input is dropped just when
            // the stack was empty. The place at the front is what IsRemoteLockSet and the erase
            // below count on.
            if (stack.empty()) Purge(lock);
            stack.insert(stack.begin(), lock);
        } else {
            stack.erase(stack.begin());
        }
    }
    updateFpLockIndicator(on ? 1 : -1);
}

bool IsRemoteLockSet() {
    const std::scoped_lock guard(Locks().lock);
    return !Locks().stack.empty() && Locks().stack.front().owner == eLockOwner::remoteProgram;
}

void SetDialogLock(const std::vector<eToken>& usable) {
    const std::scoped_lock guard(Locks().lock);
    ClearDialogLock();
    tFpInDeviceLock& lock =
        Locks().stack.emplace_back(tFpInDeviceLock{eLockAction::swallow, false, eLockOwner::dialog});
    std::fill_n(lock.locked.begin(), HKNB_CURSORS + 1, true);
    for (const eToken token : usable) lock.locked[token] = false;
    ForgetPresses(lock);
    // Unlike Purge, this keeps waiting presses of keys that the dialog doesn't use.
    QLocalMsg().RemoveIf([&](const FpInputMsg& message) {
        return !FpKeyAttr(message.type).passesSaver && IsOfDialog(message.token, lock);
    });
}

void ClearDialogLock() {
    const std::scoped_lock guard(Locks().lock);
    std::erase_if(Locks().stack, [](const auto& lock) {
        if (lock.owner != eLockOwner::dialog) return false;
        ForgetPresses(lock);
        return true;
    });
}

bool LockFrontPanel(bool indicator, eLockAction action) {
    return SetFpInDeviceLock(action, eLockScope::panel, {}, indicator);
}

eLockAction GetFpInDeviceLockParam(eToken token) {
    const std::scoped_lock guard(Locks().lock);
    const auto& stack = Locks().stack;
    // A key usable in a dialog gets through although a lock below covers it. Tokens from
    // tokenCount on are free.
    return token < tokenCount && !stack.empty() && stack.back().locked[token] ? stack.back().action : eLockAction::none;
}

bool BeginPress(eToken token) {
    const std::scoped_lock guard(Locks().lock);
    return Locks().begun[token] = GetFpInDeviceLockParam(token) == eLockAction::none;
}
bool IsPressBegun(eToken token) {
    const std::scoped_lock guard(Locks().lock);
    return Locks().begun[token];
}
bool EndPress(eToken token) {
    const std::scoped_lock guard(Locks().lock);
    // Clears the mark while reading it, so one keyDown vouches for one release.
    return std::exchange(Locks().begun[token], false);
}

bool FpLockFilter(eToken token) {
    eLockAction action;
    {
        const std::scoped_lock guard(Locks().lock);
        action = GetFpInDeviceLockParam(token);
        // Relies on the order of eLockAction: countRunStop and whatever follows it count. The
        // number goes to the top lock, and PopFpInDeviceLock returns it for a nested one.
        if (token == HK_RUN_STOP && action >= eLockAction::countRunStop) ++Locks().stack.back().runStopCount;
    }
    if (action == eLockAction::tellLocked) PostStatusCall(eMessage::panelLocked, MessageType::line, true);
    if (action == eLockAction::runStopAborts && token == HK_RUN_STOP) {
        // The key itself stays out; the abort is posted in its place, past the lock.
        PostCtrlMsg(ctrl::AbortSigPath, {}, {.skipLock = true});
    }
    return action != eLockAction::none;
}

}  // namespace orvista
