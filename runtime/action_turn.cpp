#include "runtime/action_turn.h"

#include <cassert>
#include <utility>

#include "runtime/debug_output.h"
#include "runtime/os_sync.h"
#include "runtime/os_threads.h"

namespace orvista::Os {
namespace {

thread_local cActionTurn* turn = nullptr;
thread_local bool mustNotWait = false;  // this thread holds the lock
thread_local const cWantedWhile* wanted = nullptr;

}  // namespace

cActionTurn::cActionTurn() : mOuter(std::exchange(turn, this)) {
    mustNotWait = true;
}

cActionTurn::~cActionTurn() {
    turn = mOuter;
    mustNotWait = false;
}

cLetOthersAct::cLetOthersAct() : mTurn(std::exchange(turn, nullptr)) {
    if (!mTurn) return;
    mTurn->Interrupt();
    mustNotWait = false;
    ActionSem().Release();
}

cLetOthersAct::~cLetOthersAct() {
    if (!mTurn) return;
    ActionSem().WaitThroughStop();
    turn = mTurn;
    mustNotWait = true;
    mTurn->GoOn();
}

bool cLetOthersAct::IsInVain() const {
    return StopRequested() || !IsStillWanted() || (mTurn && mTurn->IsInVain());
}

cWantedWhile::cWantedWhile(std::function<bool()> isWanted)
    : mIsWanted(std::move(isWanted)), mOuter(std::exchange(wanted, this)) {}

cWantedWhile::~cWantedWhile() {
    wanted = mOuter;
}

bool IsStillWanted() {
    return !wanted || wanted->mIsWanted();
}

cKeepActing::cKeepActing() : mTurn(std::exchange(turn, nullptr)) {}

cKeepActing::~cKeepActing() {
    turn = mTurn;
}

cOutOfUse::cOutOfUse() : mMustNotWait(std::exchange(mustNotWait, false)) {}

cOutOfUse::~cOutOfUse() {
    mustNotWait = mMustNotWait;
}

void BeginWait(const char* what) {
    if (!mustNotWait) return;
    DebugPrintf("ERROR: Waits for %s with the action lock.\n", what);
    assert(!mustNotWait);
}

}  // namespace orvista::Os
