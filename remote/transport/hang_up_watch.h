#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <mutex>

#include "runtime/os_threads.h"

namespace orvista {

// Notices clients that leave while nobody reads from them, since one of their commands runs.
class cHangUpWatch {
public:
    // The callback runs on the watch's thread and must not wait.
    cHangUpWatch();
    ~cHangUpWatch();

    // Clients of raw sockets may send all they have to say, end their side, and still read the answers. That looks like
    // leaving; they get some time for it.
    void Add(int socket, std::chrono::milliseconds timeToRead, std::function<void()> hasLeft);
    void Remove(int socket);  // before it is closed

private:
    using tTime = std::chrono::steady_clock::time_point;
    struct tClient {
        std::chrono::milliseconds timeToRead;
        std::function<void()> hasLeft;
        tTime until = tTime::max();
    };

    void Run();
    void Look(int socket);
    int GiveUp();

    const int mEvents;
    std::mutex mLock;
    std::map<int, tClient> mClients;  // by socket
    Os::cThread mThread{"tRemWatch"};
};

}  // namespace orvista
