#pragma once

// Whoever waits for the hardware registers what ends the wait; whoever wants it to end (Run/Stop key, device clear, a
// stop of the acquisition) runs all that is registered.

#include <atomic>
#include <functional>

namespace orvista {

using tAbortHandler = void (*)();

// Registers a handler; runs it at once when an abort is pending. False when 16 wait already: then it isn't stored.
bool AtAbort(tAbortHandler handler);
// Runs and forgets all handlers, the last registered first. The abort stays pending until ClearAbort.
void DoAbort();
// Ends a pending abort, and takes the handler back (the last registration of it). Those of others stay.
void ClearAbort(tAbortHandler handler = nullptr);
bool IsAbortPending();

// For a scope an abort sets this flag, which begins as false.
class cAbortable {
public:
    explicit cAbortable(std::atomic<bool>& isAborted);
    ~cAbortable();
    cAbortable(const cAbortable&) = delete;
    cAbortable& operator=(const cAbortable&) = delete;

private:
    std::atomic<bool>& mIsAborted;
};

// While handlers are registered, the Run/Stop key must abort before its ordinary message is queued. The front panel
// says here how it is told so.
void SetAbortKeyWatch(std::function<void(bool on)> watch);

}  // namespace orvista
