#include "runtime/action_turn.h"

#include <utility>

#include "runtime/os_sync.h"
#include "runtime/os_threads.h"

namespace orvista::Os {
namespace {

thread_local cActionTurn* turn = nullptr;

}  // namespace

cActionTurn::cActionTurn() : mOuter(std::exchange(turn, this)) {}

cActionTurn::~cActionTurn() {
    turn = mOuter;
}

cLetOthersAct::cLetOthersAct() : mTurn(std::exchange(turn, nullptr)) {
    if (!mTurn) return;
    mTurn->Interrupt();
    ActionSem().Release();
}

cLetOthersAct::~cLetOthersAct() {
    if (!mTurn) return;
    ActionSem().WaitThroughStop();
    turn = mTurn;
    mTurn->GoOn();
}

bool cLetOthersAct::IsInVain() const {
    return StopRequested() || (mTurn && mTurn->IsInVain());
}

cKeepActing::cKeepActing() : mTurn(std::exchange(turn, nullptr)) {}

cKeepActing::~cKeepActing() {
    turn = mTurn;
}

}  // namespace orvista::Os
