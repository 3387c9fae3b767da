#pragma once

// A state machine that events drive: states hold their transitions, the machine the current state. It doesn't lock;
// its owner hands in one event at a time, and keeps the states.

#include <cstdint>
#include <vector>

namespace orvista {

class cFsmState {
public:
    virtual ~cFsmState() = default;
    virtual void OnEnter(std::uint32_t /*event*/) {}
    virtual void OnExit(std::uint32_t /*event*/) {}

    // Without a next state the event is known and changes nothing. Of two for the same event the later one counts.
    void AddTransition(std::uint32_t event, cFsmState* next) { mTransitions.push_back({event, next}); }
    bool FindTransition(std::uint32_t event, cFsmState** next = nullptr) const;

private:
    struct tTransition {
        std::uint32_t event;
        cFsmState* next;
    };
    std::vector<tTransition> mTransitions;
};

class cFsm {
public:
    virtual ~cFsm() = default;

    void SetInitialState(cFsmState* state);  // only once
    bool HandleEvent(std::uint32_t event);   // false: the current state doesn't know it
    cFsmState* Current() const { return mCurrent; }

private:
    cFsmState* mCurrent = nullptr;
};

}  // namespace orvista
