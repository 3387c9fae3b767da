#pragma once

// Long jobs, one after another, on a thread of their own.

#include <deque>
#include <functional>
#include <string>

#include "runtime/os_threads.h"

namespace orvista {

class cWorkQueue {
public:
    using Work = std::function<void()>;

    explicit cWorkQueue(std::string name);
    ~cWorkQueue();  // aborts, and waits for the running item

    bool Start();  // the worker; items may be added before

    // False when 64 items wait already. With abortFirst all earlier work is given up first.
    // An empty item ends the worker after the items before it.
    bool Add(Work work, bool abortFirst = false);

    // Drops the waiting items and asks the running one to end; with `wait`, returns after its end, or false when the
    // calling thread is told to stop before.
    bool Abort(bool wait);
    void Stop();  // ... whatever it waits for; nothing runs afterwards
    bool AbortRequested() const;  // for the running item, which ends at its next look at it
    static bool IsUnwanted();     // the same for what it calls: whether this thread works in vain
    bool InProgress() const;

private:
    void Run();

    mutable Os::cMonitor mState;  // guards what follows
    std::deque<Work> mItems;
    bool mInProgress = false;
    bool mAbortRequested = false;
    unsigned mItemsDone = 0;
    Os::cThread mWorker;
};

}  // namespace orvista
