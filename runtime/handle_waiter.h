#pragma once

// Waiting on the system's handles: sockets, pipes, event handles.

#include <poll.h>

#include <chrono>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "runtime/os_threads.h"

namespace orvista {

namespace Os {

// As poll(), but ends also when the calling thread is told to stop: 0 then, and when the time is over.
int Poll(std::span<pollfd> handles, std::chrono::nanoseconds limit = forever);
bool WaitReadable(int handle, std::chrono::nanoseconds limit = forever);

}  // namespace Os

// For who has nothing else to do than to wait on handles. Calls back, on a thread of its own, for each handle that has
// something to read, or has ended or failed. Of several the first in the list is served first. The callback reads the
// handle empty; its result false: this handle is done with. The thread ends with its last handle.
class cHandleWaitThread {
public:
    using Callback = std::function<bool(int handle)>;

    cHandleWaitThread(const std::string& name, std::vector<int> handles, Callback callback);
    void Resume();  // starts the waiting
    void Stop();
    bool IsRunning() const { return mThread.IsRunning(); }

private:
    void Run();

    std::vector<int> mHandles;
    Callback mCallback;
    Os::cThread mThread;
};

}  // namespace orvista
