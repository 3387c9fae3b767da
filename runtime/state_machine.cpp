#include "runtime/state_machine.h"

namespace orvista {

bool cFsmState::FindTransition(std::uint32_t event, cFsmState** next) const {
    const auto found = std::find_if(mTransitions.rbegin(), mTransitions.rend(),
                                    [event](const tTransition& transition) { return transition.event == event; });
    const bool known = found != mTransitions.rend();
    if (next) *next = known ? found->next : nullptr;
    return known;
}

void cFsm::SetInitialState(cFsmState* state) {
    if (!mCurrent) mCurrent = state;
}

bool cFsm::HandleEvent(std::uint32_t event) {
    cFsmState* next = nullptr;
    if (!mCurrent || !mCurrent->FindTransition(event, &next)) return false;
    if (next) {
        mCurrent->OnExit(event);
        mCurrent = next;
        mCurrent->OnEnter(event);
    }
    return true;
}

}  // namespace orvista
